#include "services/packets/fields.h"

#include <algorithm>
#include <cstring>

namespace zn {
namespace {

constexpr size_t kUnit = sizeof(char16_t);

// The units before the first terminator, or all of them.
std::u16string text_in(PacketView bytes) {
    size_t length = 0;
    while (length < bytes.size() / kUnit && (bytes[length * kUnit] || bytes[length * kUnit + 1])) {
        ++length;
    }
    std::u16string text(length, 0);
    if (length) std::memcpy(text.data(), bytes.data(), length * kUnit);
    return text;
}

// The length up to the first terminator: one inside the text would shift all that follows on the
// wire.
size_t length_of(const std::u16string& text) { return std::min(text.find(u'\0'), text.size()); }

}  // namespace

PacketView Fields::take(size_t size) {
    require(size <= rest_.size());
    if (!ok_) return {};
    const PacketView taken = rest_.first(size);
    rest_ = rest_.subspan(size);
    return taken;
}

void Fields::bytes(void* field, size_t size) {
    auto* first = static_cast<uint8_t*>(field);
    if (reading()) {
        std::ranges::copy(take(size), first);
    } else {
        out_->insert(out_->end(), first, first + size);
    }
}

void Fields::walk(std::u16string& text) {
    if (!reading()) return this->text(text, length_of(text) + 1);
    if (!ok_) return;
    text = text_in(rest_);
    take((text.size() + 1) * kUnit);
}

void Fields::text(std::u16string& text, size_t units) {
    if (units == 0) return;
    if (reading()) {
        text = text_in(take(units * kUnit));
        if (text.size() == units) text.pop_back();
        return;
    }
    const size_t length = std::min(length_of(text), units - 1);
    bytes(text.data(), length * kUnit);
    unused((units - length) * kUnit);
}

void Fields::last_text(std::u16string& text, size_t units) {
    if (more(units * kUnit)) return this->text(text, units);
    text = text_in(take(rest_.size()));
}

uint32_t Fields::text_length(const std::u16string& text) {
    uint32_t units = static_cast<uint32_t>(length_of(text) + 1);
    walk(units);
    return units;
}

void Fields::unused(size_t bytes) {
    if (reading()) {
        take(bytes);
    } else {
        filler(bytes);
    }
}

void Fields::filler(size_t bytes) {
    if (!reading()) out_->resize(out_->size() + bytes);
}

}  // namespace zn
