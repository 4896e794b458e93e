// Text, in the context's font and colours, always with smooth edges. A length of -1 means up to the
// terminating zero.
#pragma once

#include <string_view>
#include <vector>

#include "platform/drawing/objects.h"

namespace platform {

constexpr uint32_t DT_LEFT = 0;
constexpr uint32_t DT_TOP = 0;
constexpr uint32_t DT_CENTER = 0x1;
constexpr uint32_t DT_RIGHT = 0x2;
constexpr uint32_t DT_VCENTER = 0x4;  // works only with DT_SINGLELINE, like DT_BOTTOM
constexpr uint32_t DT_BOTTOM = 0x8;
constexpr uint32_t DT_WORDBREAK = 0x10;
constexpr uint32_t DT_SINGLELINE = 0x20;
constexpr uint32_t DT_EXPANDTABS = 0x40;
constexpr uint32_t DT_NOCLIP = 0x100;
constexpr uint32_t DT_CALCRECT = 0x400;  // draws nothing, and moves right and bottom to fit
constexpr uint32_t DT_NOPREFIX = 0x800;  // otherwise "&a" is an underlined a, and "&&" is "&"
constexpr uint32_t DT_PATH_ELLIPSIS = 0x4000;
constexpr uint32_t DT_END_ELLIPSIS = 0x8000;
constexpr uint32_t DT_WORD_ELLIPSIS = 0x40000;
constexpr uint32_t DT_HIDEPREFIX = 0x100000;

// Returns the height of the text.
int DrawText(HDC dc, const char16_t* text, int length, RECT* rect, uint32_t format);
int DrawText(HDC dc, std::u16string_view text, const RECT& rect, uint32_t format);

// Like DrawText, for a text that is laid out as one block: DT_VCENTER and DT_BOTTOM hold for
// several lines too, tabs stop every `tab_width` pixels, and the answer is the box that the text
// takes.
RECT draw_text_block(HDC dc, std::u16string_view text, const RECT& rect, uint32_t format,
                     int tab_width);

// One line as it stands, with its top left corner at the point.
void TextOut(HDC dc, int x, int y, std::u16string_view text);
SIZE GetTextExtent(HDC dc, std::u16string_view text);

struct TEXTMETRICW {
    int32_t tmHeight, tmAscent, tmDescent, tmInternalLeading, tmExternalLeading, tmAveCharWidth;
};
bool GetTextMetrics(HDC dc, TEXTMETRICW* metrics);

// Measures that need no context; a null font is the default one.
TEXTMETRICW font_metrics(HFONT font);
int text_width(HFONT font, std::u16string_view text);

// Where a caret can stand in one line, from its start to its end: never inside a character.
struct CaretStop {
    int index, x;
};
std::vector<CaretStop> caret_stops(HFONT font, std::u16string_view text);

// How much of a line without breaks fits a width: whole words with the blanks after them, or else
// characters, and at least one.
size_t fitting_length(HFONT font, std::u16string_view text, int width);

}  // namespace platform
