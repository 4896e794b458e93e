#include "platform/desktop/exchange/clipboard.h"

#include <mutex>

#include "platform/desktop/host/host.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

struct Formats {
    std::mutex lock;  // guards the names
    std::map<uint16_t, std::string> names;
};

Formats& formats() {
    static Formats& the = *new Formats;
    return the;
}

}  // namespace

uint16_t register_clipboard_format(const std::u16string& name) {
    const uint16_t number = register_message(name);
    std::lock_guard hold(formats().lock);
    if (number) formats().names[number] = desktop::kOwnFormats + to_utf8(name);
    return number;
}

std::string format_name(uint16_t format) {
    std::lock_guard hold(formats().lock);
    const auto found = formats().names.find(format);
    return found == formats().names.end() ? "" : found->second;
}

void set_clipboard(const Offer& offer) { desktop::host().set_clipboard(offer); }

Offer clipboard() { return desktop::host().clipboard(); }

void set_clipboard_text(const std::u16string& text) {
    set_clipboard({{desktop::kTextFormat, to_utf8(text)}});
}

std::u16string clipboard_text() { return to_utf16(clipboard()[desktop::kTextFormat]); }

}  // namespace platform
