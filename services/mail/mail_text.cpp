#include "services/mail/mail_text.h"

#include <nettle/base64.h>

#include <algorithm>

#include "platform/text/utf.h"

namespace zn {

std::string base64(std::string_view bytes) {
    std::string text(BASE64_ENCODE_RAW_LENGTH(bytes.size()), 0);
    base64_encode_raw(text.data(), bytes.size(), reinterpret_cast<const uint8_t*>(bytes.data()));
    return text;
}

std::string base64_lines(std::string_view bytes) {
    constexpr size_t kBytesALine = 54;
    std::string text;
    for (size_t at = 0; at <= bytes.size(); at += kBytesALine) {
        text += base64(bytes.substr(at, kBytesALine)) + kLineEnd;
    }
    return text;
}

bool is_ascii(std::string_view text) {
    return std::ranges::all_of(text, [](unsigned char c) { return c < 0x80; });
}

std::string one_line(std::u16string_view text) {
    std::string line = platform::to_utf8(text);
    std::erase_if(line, [](unsigned char c) { return c < ' ' || c == 0x7F; });
    return line;
}

std::string header_words(std::u16string_view text) {
    constexpr size_t kBytesAWord = 39, kLongestPlain = 900;
    const std::string line = one_line(text);
    if (is_ascii(line) && line.size() <= kLongestPlain) return line;
    std::string words;
    for (std::string_view rest = line; !rest.empty();) {
        const std::string_view word = platform::cut_utf8(rest, kBytesAWord);
        words += (words.empty() ? "=?utf-8?B?" : "\r\n =?utf-8?B?") + base64(word) + "?=";
        rest.remove_prefix(word.size());
    }
    return words;
}

std::string mail_lines(std::u16string_view text) {
    std::string lines;
    char before = 0;
    for (const char c : platform::to_utf8(text)) {
        if (c == '\r' || (c == '\n' && before != '\r')) lines += kLineEnd;
        if (c != '\r' && c != '\n' && c != 0) lines += c;
        before = c;
    }
    return lines;
}

std::string wrap_lines(std::string_view lines, size_t width) {
    std::string wrapped;
    size_t line = 0, blank = 0;  // in `wrapped`: where the line begins, and its last blank
    for (const char c : lines) {
        if (c == ' ') blank = wrapped.size();
        wrapped += c;
        if (c == '\n') line = wrapped.size();
        if (c != '\r' && wrapped.size() - line > width && blank > line) {
            wrapped.replace(blank, 1, kLineEnd);
            line = blank + 2;
        }
    }
    return wrapped;
}

void end_line(std::string& text) {
    if (!text.ends_with(kLineEnd)) text += kLineEnd;
}

}  // namespace zn
