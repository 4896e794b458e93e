// Text with a shadow or an outline, and the fonts that a skin brings along.
#pragma once

#include "common/types.h"
#include "platform/drawing/text/text.h"

namespace zn {

using platform::HDC;

// Flags of DrawString beside those of DrawText.
//
// The text is one block without a background: it keeps its line breaks, wraps at the rectangle's
// width unless it is a single line, and is centred as a whole. Measuring gives the block's place
// and one pixel to spare.
constexpr unsigned kStringBlock = 0x10000000;
constexpr unsigned kStringShadow = 0x20000000;  // one pixel to the right and down

// In the context's font and text colour, up to the terminating zero; nothing for a negative length.
// Outside a block, DT_VCENTER makes it a single line.
void DrawString(HDC dc, const char16_t* text, int length, RECT* rect, unsigned format,
                COLORREF shadow = 0);

// One line with an outline of one pixel, legible on any picture.
void DrawEdgeText(HDC dc, const char16_t* text, int length, const RECT* rect, COLORREF edge,
                  COLORREF colour);

// A font that was added stays until the program ends.
void AddPrivateFont(const char16_t* path);
void RemovePrivateFont(const char16_t* path);

}  // namespace zn
