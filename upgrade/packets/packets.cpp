#include "upgrade/packets/packets.h"

#include <string.h>

#include <algorithm>

namespace zn {
namespace {

void add(std::vector<uint8_t>& bytes, const void* data, size_t size) {
    const auto* const first = static_cast<const uint8_t*>(data);
    bytes.insert(bytes.end(), first, first + size);
}

void add_text(std::vector<uint8_t>& bytes, std::u16string_view text) {
    constexpr char16_t kEnd = 0;
    add(bytes, text.data(), text.size() * sizeof(char16_t));
    add(bytes, &kEnd, sizeof kEnd);
}

}  // namespace

UptpPacket uptp_packet(UptpCommand command, uint32_t result, std::span<const uint8_t> body) {
    auto packet = std::make_shared<std::vector<uint8_t>>();
    const PK_HDR header{
        kControlMagic, 0, sizeof(PK_HDR), static_cast<uint32_t>(body.size()), command, result, 0};
    packet->reserve(sizeof header + body.size());
    add(*packet, &header, sizeof header);
    add(*packet, body.data(), body.size());
    return packet;
}

std::vector<uint8_t> version_block(const std::u16string& oem, const std::u16string& model,
                                   const std::u16string& version) {
    std::vector<uint8_t> block;
    for (const std::u16string* text : {&oem, &model, &version}) {
        const uint16_t count = (text->size() + 1) * sizeof(char16_t);
        add(block, &count, sizeof count);
        add_text(block, *text);
    }
    return block;
}

std::optional<tagUptpSysInfo> read_version_block(std::span<const uint8_t> block) {
    tagUptpSysInfo info;
    for (char16_t* field : {info.oem, info.model, info.version}) {
        uint16_t count;
        if (block.size() < sizeof count) return {};
        memcpy(&count, block.data(), sizeof count);
        block = block.subspan(sizeof count);
        if (block.size() < count) return {};
        memcpy(field, block.data(),
               std::min<size_t>(count, sizeof info.oem - sizeof(char16_t)) & ~size_t{1});
        block = block.subspan(count);
    }
    return info;
}

std::vector<uint8_t> package_head(std::u16string_view name, uint32_t size) {
    std::vector<uint8_t> head;
    const uint16_t length = name.size() * sizeof(char16_t);
    add(head, &size, sizeof size);
    add(head, &length, sizeof length);
    add_text(head, name);
    return head;
}

bool is_plain_name(std::u16string_view name) {
    const auto is_forbidden = [](char16_t c) {
        return c < u' ' || c == u'\\' || c == u'/' || c == u':';
    };
    return !name.empty() && name != u"." && name != u".." &&
           std::ranges::none_of(name, is_forbidden);
}

}  // namespace zn
