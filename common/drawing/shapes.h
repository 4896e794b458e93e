// Draws rectangles, lines, fills and gradients with one call each, which leaves the device
// context's pen and brush as they were. Nothing is drawn when a rectangle or point is null. An
// opacity outside 0 to 255 is opaque.
#pragma once

#include "common/types.h"
#include "platform/drawing/objects.h"

namespace zn {

using platform::HBRUSH;
using platform::HDC;
using platform::HPEN;

// Draw a rectangle: the first with the context's pen and brush, the others only an outline.
void DrawRectLine(HDC dc, const RECT* rect);
void DrawRectLine(HDC dc, const RECT* rect, HPEN pen);
void DrawRectLine(HDC dc, const RECT* rect, COLORREF colour, int width);

// Fill a rectangle. The first uses the context's brush and leaves out the last column and row.
void DrawRect(HDC dc, const RECT* rect);
void DrawRect(HDC dc, const RECT* rect, HBRUSH brush);
void DrawRect(HDC dc, const RECT* rect, COLORREF colour);

// The end point is not drawn.
void DrawLine(HDC dc, const POINT* from, const POINT* to);
void DrawLine(HDC dc, const POINT* from, const POINT* to, HPEN pen);
void DrawLine(HDC dc, const POINT* from, const POINT* to, COLORREF colour, int width);

// Draw a filled rectangle with an outline. `mode` says where the outline lies: outside, inside, or
// for any other value on the edge.
constexpr int kBoundOutside = 0;
constexpr int kBoundInside = 2;
void DrawBoundRect(HDC dc, const RECT* rect, HBRUSH brush, HPEN pen, int mode);
void DrawBoundRect(HDC dc, const RECT* rect, COLORREF fill, COLORREF line, int width, int mode);

// Alpha 255 gives the first colour, 0 the second.
COLORREF CalcAlphaColor(COLORREF first, COLORREF second, int alpha);
void DrawAlphaBlend(HDC dc, const RECT* rect, COLORREF colour, int opacity);

// The direction of a gradient. Any other mode runs from the top left corner to the bottom right.
constexpr unsigned kGradationRightward = 1;
constexpr unsigned kGradationDownward = 2;
void DrawGradation(HDC dc, const RECT* rect, COLORREF first, COLORREF second, unsigned mode,
                   int unused, int opacity);

// Moves an outline over the screen, from one rectangle towards the other, which it never reaches.
// The outline inverts what is below it. Returns when the movement is over.
void DrawWireRects(const RECT* from, const RECT* to, unsigned ms_per_step, int steps,
                   COLORREF colour, int width);

// The screen on which the point lies, or the nearest.
void GetDesktopRect(POINT point, RECT* rect);
void GetDesktopRect(int x, int y, RECT* rect);

}  // namespace zn
