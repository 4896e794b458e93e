#include "common/xml/text/references.h"

#include <algorithm>

namespace zn {
namespace {

constexpr size_t kLength = 5;  // &#34;
constexpr std::u16string_view kBlanks = u" \t\n\r";
constexpr std::u16string_view kCharacters = u"\"&'< \t\n\r";

// The character that the reference at the start of `text` stands for; 0 when there is none.
char16_t referred(std::u16string_view text) {
    if (text.size() < kLength || !text.starts_with(u"&#") || text[4] != ';') return 0;
    const int code = (text[2] - '0') * 10 + text[3] - '0';
    for (char16_t c : kCharacters) {
        if (c == code) return c;
    }
    return 0;
}

}  // namespace

size_t decode_references(char16_t* text, size_t size) {
    const std::u16string_view source(text, size);
    size_t from = source.find('&');
    if (from == source.npos) return size;
    size_t to = from;
    while (from < size) {
        const char16_t c = referred(source.substr(from));
        text[to++] = c ? c : source[from];
        from += c ? kLength : 1;
    }
    text[to] = 0;
    return to;
}

void append_encoded(std::u16string& out, std::u16string_view text, std::u16string_view special) {
    const size_t first = std::min(text.find_first_not_of(kBlanks), text.size());
    const size_t end = text.find_last_not_of(kBlanks) + 1;
    size_t done = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        const char16_t c = text[i];
        const bool outer_blank = i < first || i >= end;
        const bool like_reference = text.substr(i).starts_with(u"&#");
        if (!outer_blank && !like_reference && special.find(c) == special.npos) continue;
        out.append(text, done, i - done);
        out += {u'&', u'#', char16_t('0' + c / 10), char16_t('0' + c % 10), u';'};
        done = i + 1;
    }
    out.append(text, done);
}

}  // namespace zn
