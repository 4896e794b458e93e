#include "platform/text/utf.h"

#include <cstdint>

namespace platform {
namespace {

constexpr char32_t kBroken = 0xFFFD;

void append_utf8(std::string& out, char32_t c) {
    if (c < 0x80) {
        out.push_back(static_cast<char>(c));
    } else if (c < 0x800) {
        out.push_back(static_cast<char>(0xC0 | (c >> 6)));
        out.push_back(static_cast<char>(0x80 | (c & 0x3F)));
    } else if (c < 0x10000) {
        out.push_back(static_cast<char>(0xE0 | (c >> 12)));
        out.push_back(static_cast<char>(0x80 | ((c >> 6) & 0x3F)));
        out.push_back(static_cast<char>(0x80 | (c & 0x3F)));
    } else {
        out.push_back(static_cast<char>(0xF0 | (c >> 18)));
        out.push_back(static_cast<char>(0x80 | ((c >> 12) & 0x3F)));
        out.push_back(static_cast<char>(0x80 | ((c >> 6) & 0x3F)));
        out.push_back(static_cast<char>(0x80 | (c & 0x3F)));
    }
}

bool is_tail(char c) { return (static_cast<uint8_t>(c) & 0xC0) == 0x80; }

// The character at the start of `text`. `length` becomes the number of its bytes, 1 for a broken
// one.
char32_t decode(std::string_view text, size_t& length) {
    static constexpr char32_t kLeast[] = {0, 0, 0x80, 0x800, 0x10000};
    const auto first = static_cast<uint8_t>(text[0]);
    length = first < 0x80         ? 1
             : (first >> 5) == 6  ? 2
             : (first >> 4) == 14 ? 3
             : (first >> 3) == 30 ? 4
                                  : 0;
    if (length == 1) return first;
    if (length == 0 || text.size() < length) {
        length = 1;
        return kBroken;
    }
    char32_t c = first & (0x7F >> length);
    for (size_t i = 1; i < length; ++i) {
        if (!is_tail(text[i])) {
            length = 1;
            return kBroken;
        }
        c = (c << 6) | (text[i] & 0x3F);
    }
    if (c < kLeast[length] || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) {
        length = 1;
        return kBroken;
    }
    return c;
}

}  // namespace

std::string to_utf8(std::u16string_view text) {
    std::string out;
    out.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        if (c >= 0xD800 && c < 0xE000) {
            const bool pair =
                c < 0xDC00 && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000;
            c = pair ? 0x10000 + ((c - 0xD800) << 10) + (text[++i] - 0xDC00) : kBroken;
        }
        append_utf8(out, c);
    }
    return out;
}

std::u16string to_utf16(std::string_view text) {
    std::u16string out;
    out.reserve(text.size());
    while (!text.empty()) {
        size_t length;
        const char32_t c = decode(text, length);
        text.remove_prefix(length);
        if (c < 0x10000) {
            out.push_back(static_cast<char16_t>(c));
        } else {
            out.push_back(static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10)));
            out.push_back(static_cast<char16_t>(0xDC00 + ((c - 0x10000) & 0x3FF)));
        }
    }
    return out;
}

std::string_view cut_utf8(std::string_view text, size_t bytes) {
    if (text.size() <= bytes) return text;
    while (bytes > 0 && is_tail(text[bytes])) --bytes;
    return text.substr(0, bytes);
}

}  // namespace platform
