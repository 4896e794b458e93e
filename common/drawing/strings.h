// Text with a shadow or an outline, and the fonts that a skin brings along.
#pragma once

#include "common/types.h"
#include "platform/drawing/text/text.h"

namespace zn {

using platform::HDC;

// Flags of DrawString, in addition to those of DrawText.
//
// With kStringBlock, the text gets no background, and DT_VCENTER centres all its lines together. It
// keeps its line breaks, and wraps at the rectangle's width unless DT_SINGLELINE is set. When it is
// drawn, not only measured, it wraps only if there is room for a second line. With DT_CALCRECT, the
// rectangle becomes that of the text, one pixel wider and higher.
constexpr unsigned kStringBlock = 0x10000000;
constexpr unsigned kStringShadow = 0x20000000;  // one pixel to the right and down

// Draws the whole `text`, up to its terminating zero, in the context's font and text colour.
// `length` must be its full length; with -1, nothing is drawn. Without kStringBlock, DT_VCENTER
// makes the text a single line.
void DrawString(HDC dc, const char16_t* text, int length, RECT* rect, unsigned format,
                COLORREF shadow = 0);

// One line with an outline of one pixel, legible on any picture.
void DrawEdgeText(HDC dc, const char16_t* text, int length, const RECT* rect, COLORREF edge,
                  COLORREF colour);

// An added font stays until the program ends: RemovePrivateFont does nothing.
void AddPrivateFont(const char16_t* path);
void RemovePrivateFont(const char16_t* path);

}  // namespace zn
