#include "server/engine/devices/tills/till_text.h"

#include <algorithm>
#include <cstdint>

#include "platform/text/trim.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

// The characters from 0x80 on. Newer printers have the euro in place of a dotless i.
constexpr std::u16string_view kPage850 =
    u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈ€ÍÎÏ┘┌█▄"
    u"¦Ì▀"
    u"ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00AD±‗¾¶§÷¸°¨·¹³²■\u00A0";
constexpr uint8_t kSharpS850 = 0xE1, kEuroOfWindows = 0x80;

}  // namespace

std::u16string TillText::Read(std::string_view line) {
    std::string plain;
    for (const char byte : line) {
        if (byte == '\t') plain += ' ';
        plain += byte == '\t' ? ' ' : byte;
    }
    std::u16string text = platform::to_utf16(plain);
    if (text.find(u'\uFFFD') == text.npos) return std::u16string(platform::trimmed(text, u" "));

    text.clear();
    for (const uint8_t byte : plain) text += byte;
    const auto has = [&](char16_t first, char16_t last) {
        return std::ranges::any_of(text, [=](char16_t c) { return c >= first && c <= last; });
    };
    const bool has_umlauts_of_850 = has(0x81, 0x9F);
    if (has_umlauts_of_850 || has(kSharpS850 + 1, 0xFF)) is_850_ = has_umlauts_of_850;
    const bool in_850 = has_umlauts_of_850 || (is_850_ && !has(0x80, kSharpS850 - 1));
    for (char16_t& c : text) {
        if (c >= 0x80 && in_850) c = kPage850[c - 0x80];
        if (c == kEuroOfWindows) c = u'€';
    }
    return std::u16string(platform::trimmed(text, u" "));
}

char16_t capital(char16_t letter) {
    constexpr struct {
        char16_t first, last;
        int distance;  // from the capitals; 1 where each capital is followed by its small letter
    } kSmall[] = {{u'a', u'z', 32}, {u'à', u'ö', 32}, {u'ø', u'þ', 32}, {u'ā', u'ķ', 1},
                  {u'ĺ', u'ň', 1},  {u'ŋ', u'ŷ', 1},  {u'ź', u'ž', 1},  {u'α', u'ω', 32},
                  {u'а', u'я', 32}, {u'ѐ', u'џ', 80}};
    for (const auto& [first, last, distance] : kSmall) {
        if (letter < first || letter > last) continue;
        return distance == 1 && (letter - first) % 2 ? letter : letter - distance;
    }
    return letter;
}

std::u16string capitals(std::u16string_view text) {
    std::u16string result(text);
    std::ranges::transform(result, result.begin(), capital);
    return result;
}

}  // namespace zn
