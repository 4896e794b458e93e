// Fills, lines and outlines. An opacity of 0 to 255 lets what is below shine through; any other
// value is opaque.
#pragma once

#include "platform/drawing/objects.h"

namespace platform {

void FillRect(HDC dc, const RECT* rect, HBRUSH brush);
void fill_rect(HDC dc, const RECT& rect, COLORREF colour, int opacity = -1);
// The colours are those at the two points, and change evenly along the line between them.
void fill_gradient(HDC dc, const RECT& rect, POINT from, COLORREF first, POINT to, COLORREF second,
                   int opacity = -1);

void SetPixel(HDC dc, int x, int y, COLORREF colour);

// LineTo draws with the selected pen. A line one pixel wide leaves its end point out.
void MoveToEx(HDC dc, int x, int y, POINT* before = nullptr);
void LineTo(HDC dc, int x, int y);

// The pen runs along the rectangle's outermost pixels, the brush fills the inside. With the null
// pen, the last column and the last row stay unpainted.
void Rectangle(HDC dc, int left, int top, int right, int bottom);

// One pixel thick, inside the rectangle.
void Draw3dRect(HDC dc, const RECT& rect, COLORREF top_left, COLORREF bottom_right);

// These invert pixels, so that drawing the same a second time removes it.
void DrawFocusRect(HDC dc, const RECT* rect);
void invert_frame(HDC dc, const RECT& rect, SIZE thickness);

// The shapes below have smooth edges.

// A `line` above 0 draws only an outline that thick, inside the rectangle.
void fill_round_rect(HDC dc, const RECT& rect, int radius, COLORREF colour, int line = 0);

// A slice of the ellipse in the rectangle, in degrees clockwise from the top; 360 is all of it. A
// `ring` above 0 leaves only a rim that thick.
void fill_pie(HDC dc, const RECT& rect, double start, double sweep, COLORREF colour, int ring = 0);

}  // namespace platform
