#include "common/text/address_text.h"

#include <algorithm>

#include "platform/text/format.h"

namespace zn {
namespace {

int put(char16_t* text, int size, const std::u16string& made) {
    if (!text) return 0;
    if (size > 0) text[made.copy(text, size - 1)] = 0;
    return 1;
}

// The digits that a text begins with; `largest` + 1 when the number is larger.
uint64_t leading_number(std::u16string_view text, uint64_t largest) {
    uint64_t value = 0;
    for (const char16_t c : text) {
        if (c < '0' || c > '9') break;
        value = std::min(value * 10 + (c - '0'), largest + 1);
    }
    return value;
}

uint64_t port_of(std::u16string_view text, uint64_t largest) {
    const size_t colon = text.rfind(':');
    return colon == text.npos ? 0 : leading_number(text.substr(colon + 1), largest);
}

}  // namespace

int ipv4toaddr(char16_t* text, int size, uint32_t address) {
    return put(text, size,
               platform::format(u"%u.%u.%u.%u", address >> 24, address >> 16 & 0xFF,
                                address >> 8 & 0xFF, address & 0xFF));
}

int ipv4toaddrport(char16_t* text, int size, uint32_t address, uint16_t port) {
    char16_t host[16];
    ipv4toaddr(host, 16, address);
    return put(text, size, platform::format(u"%s:%u", host, port));
}

int addrtoipv4(const char16_t* text, uint32_t& address) {
    std::u16string_view rest = text;
    uint32_t read = 0;
    for (int shift = 24; shift >= 0; shift -= 8) {
        rest.remove_prefix(std::min(rest.find_first_not_of('.'), rest.size()));
        if (rest.empty()) break;
        const uint32_t part = leading_number(rest, 255);
        if (rest[0] < '0' || rest[0] > '9' || part > 255) return 0;
        read |= part << shift;
        rest.remove_prefix(std::min(rest.find('.'), rest.size()));
    }
    address = read;
    return 1;
}

int addrtoipv4port(const char16_t* text, uint32_t& address, uint16_t& port) {
    if (!addrtoipv4(text, address)) return 0;
    port = port_of(text, 0xFFFF);
    return 1;
}

int addrtoipv4port(const char16_t* text, uint32_t& address, uint32_t& port) {
    if (!addrtoipv4(text, address)) return 0;
    port = port_of(text, 0xFFFFFFFF);
    return 1;
}

}  // namespace zn
