// Shapes without smooth edges: each pixel lies either inside or outside.

#include "platform/drawing/paint/shapes.h"

#include <algorithm>
#include <array>

#include "platform/drawing/inside/blend.h"
#include "platform/drawing/inside/context.h"

namespace platform {
namespace {

constexpr Pixel kColourBits = ~kOpaque;

// With `dotted`, changes only every second pixel, like the fields of one colour on a chessboard.
void mix_rect(const Context& context, const RECT& rect, COLORREF colour, int mix,
              bool dotted = false) {
    const Pixel pixel = pixel_of(colour);
    context.paint_rows(rect, [&](Pixel* row, int x, int y, int count) {
        if (mix != R2_NOT && mix != R2_MASKPEN && !dotted) {
            std::fill_n(row, count, pixel);
            return;
        }
        for (int i = dotted ? (x + y) & 1 : 0; i < count; i += dotted ? 2 : 1) {
            row[i] = mix == R2_NOT       ? row[i] ^ kColourBits
                     : mix == R2_MASKPEN ? row[i] & pixel
                                         : pixel;
        }
    });
}

// The four sides inside the rectangle, none of which overlaps another.
std::array<RECT, 4> sides_of(const RECT& r, SIZE thickness) {
    const RECT in = inflated(r, -thickness.cx, -thickness.cy);
    if (is_empty(in)) return {r};
    return {RECT{r.left, r.top, r.right, in.top}, RECT{r.left, in.top, in.left, in.bottom},
            RECT{in.right, in.top, r.right, in.bottom}, RECT{r.left, in.bottom, r.right, r.bottom}};
}

void stroke(const Context& context, const RECT& rect) {
    const LOGPEN& pen = context.state.pen->description;
    if (pen.style == PS_NULL) return;
    mix_rect(context, rect, pen.colour, context.state.mix);
}

// Takes one step at a time along the line's longer axis, and draws a stroke across at each.
void draw_line(const Context& context, POINT from, POINT to) {
    const int width = context.state.pen->description.width;
    const bool flat = std::abs(to.x - from.x) >= std::abs(to.y - from.y);
    const auto turned = [flat](const RECT& r) {
        return flat ? r : RECT{r.top, r.left, r.bottom, r.right};
    };
    const RECT line = turned({from.x, from.y, to.x, to.y});
    const int length = width_of(line), rise = height_of(line);
    const int first = length >= 0 ? line.left : line.right + 1, end = first + std::abs(length);
    const int top = line.top - width / 2;
    if (length == 0) return;
    if (rise == 0) {
        // A wide line reaches beyond its ends, so that two lines make a full corner.
        return stroke(context,
                      turned({first - width / 2, top, end + (width - 1) / 2, top + width}));
    }
    const RECT seen = turned(context.clip_box());
    for (int along = std::max(first, seen.left); along < std::min(end, seen.right); ++along) {
        const int across = top + MulDiv(along - line.left, rise, length);
        stroke(context, turned({along, across, along + 1, across + width}));
    }
}

}  // namespace

void FillRect(HDC dc, const RECT* rect, HBRUSH brush) {
    const COLORREF colour = brush_colour(brush);
    if (rect && colour != CLR_INVALID) fill_rect(dc, *rect, colour);
}

void fill_rect(HDC dc, const RECT& rect, COLORREF colour, int opacity) {
    const auto context = find_context(dc);
    if (!context) return;
    const uint32_t share = share_of_opacity(opacity);
    if (share == kFullShare) return mix_rect(*context, rect, colour, R2_COPYPEN);
    const Pixel pixel = scaled(pixel_of(colour), share);
    context->paint_rows(rect, [&](Pixel* row, int, int, int count) {
        for (int i = 0; i < count; ++i) blend(row[i], pixel);
    });
}

void fill_gradient(HDC dc, const RECT& rect, POINT from, COLORREF first, POINT to, COLORREF second,
                   int opacity) {
    const auto context = find_context(dc);
    if (!context || from == to) return;
    const double dx = to.x - from.x, dy = to.y - from.y, per_step = 256 / (dx * dx + dy * dy);
    const uint32_t share = share_of_opacity(opacity);
    context->paint_rows(rect, [&](Pixel* row, int x, int y, int count) {
        for (int i = 0; i < count; ++i) {
            const double way = ((x + i - from.x) * dx + (y - from.y) * dy) * per_step;
            const auto weight = static_cast<uint32_t>(std::clamp(way + 0.5, 0.0, 256.0));
            blend(row[i], between(pixel_of(first), pixel_of(second), weight), share);
        }
    });
}

void SetPixel(HDC dc, int x, int y, COLORREF colour) {
    fill_rect(dc, {x, y, x + 1, y + 1}, colour);
}

void MoveToEx(HDC dc, int x, int y, POINT* before) {
    const auto context = find_context(dc);
    if (!context) return;
    if (before) *before = context->state.position;
    context->state.position = {x, y};
}

void LineTo(HDC dc, int x, int y) {
    const auto context = find_context(dc);
    if (!context) return;
    draw_line(*context, context->state.position, {x, y});
    context->state.position = {x, y};
}

void Rectangle(HDC dc, int left, int top, int right, int bottom) {
    const auto context = find_context(dc);
    CRect rect(left, top, right, bottom);
    rect.NormalizeRect();
    if (!context || rect.IsRectEmpty()) return;
    const LOGPEN& pen = context->state.pen->description;
    RECT inside{rect.left, rect.top, rect.right - 1, rect.bottom - 1};
    if (pen.style != PS_NULL) {
        const int before = pen.width / 2, after = (pen.width - 1) / 2;
        const RECT outer{rect.left - before, rect.top - before, rect.right + after,
                         rect.bottom + after};
        for (const RECT& side : sides_of(outer, {pen.width, pen.width})) stroke(*context, side);
        inside = inflated(outer, -pen.width, -pen.width);
    }
    const COLORREF fill = context->state.brush->colour;
    if (fill != CLR_INVALID) mix_rect(*context, inside, fill, context->state.mix);
}

void Draw3dRect(HDC dc, const RECT& r, COLORREF top_left, COLORREF bottom_right) {
    if (is_empty(r)) return;
    fill_rect(dc, {r.left, r.top, r.right - 1, r.top + 1}, top_left);
    fill_rect(dc, {r.left, r.top, r.left + 1, r.bottom - 1}, top_left);
    fill_rect(dc, {r.right - 1, r.top, r.right, r.bottom}, bottom_right);
    fill_rect(dc, {r.left, r.bottom - 1, r.right, r.bottom}, bottom_right);
}

void DrawFocusRect(HDC dc, const RECT* rect) { invert_frame(dc, *rect, {1, 1}); }

void invert_frame(HDC dc, const RECT& rect, SIZE thickness) {
    const auto context = find_context(dc);
    if (!context) return;
    for (const RECT& side : sides_of(rect, thickness)) mix_rect(*context, side, 0, R2_NOT, true);
}

}  // namespace platform
