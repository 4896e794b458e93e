// Shapes with smooth edges. Each shape tells how deep inside its outline the middle of a pixel
// lies. From half a pixel outside to half a pixel inside, the pixel is covered more and more.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/drawing/inside/blend.h"
#include "platform/drawing/inside/context.h"

namespace platform {
namespace {

constexpr double kFullTurn = 360;

double coverage(double depth) { return std::clamp(depth + 0.5, 0.0, 1.0); }

// With a `rim` above 0, covers only what lies that near to the outline.
double rim_coverage(double depth, int rim) {
    return coverage(depth) - (rim > 0 ? coverage(depth - rim) : 0);
}

// `covered` tells how much of a pixel the shape covers. It gets the pixel's place, counted from the
// rectangle's middle.
template <class Covered>
void fill_shape(HDC dc, const RECT& rect, COLORREF colour, const Covered& covered) {
    const auto context = find_context(dc);
    if (!context) return;
    const double middle_x = (rect.left + rect.right - 1) / 2.0;
    const double middle_y = (rect.top + rect.bottom - 1) / 2.0;
    context->paint_rows(rect, [&](Pixel* row, int x, int y, int count) {
        for (int i = 0; i < count; ++i) {
            const double share = covered(x + i - middle_x, y - middle_y) * kFullShare;
            blend(row[i], pixel_of(colour), static_cast<uint32_t>(share + 0.5));
        }
    });
}

double depth_in_ellipse(double x, double y, double a, double b) {
    const double level = std::hypot(x / a, y / b), slope = std::hypot(x / (a * a), y / (b * b));
    return slope == 0 ? std::min(a, b) : level * (1 - level) / slope;
}

// The half of the plane that lies clockwise of a ray from the middle.
struct Ray {
    Ray(double degrees, double a, double b) {
        const double angle = degrees * 2 * std::numbers::pi / kFullTurn;
        x = a * std::sin(angle), y = -b * std::cos(angle);
        const double length = std::hypot(x, y);
        x /= length, y /= length;
    }
    double depth(double at_x, double at_y) const { return x * at_y - y * at_x; }
    double x, y;
};

}  // namespace

void fill_round_rect(HDC dc, const RECT& rect, int radius, COLORREF colour, int line) {
    const double half_width = width_of(rect) / 2.0, half_height = height_of(rect) / 2.0;
    const double corner = std::min({static_cast<double>(radius), half_width, half_height});
    const SavedDc saved(dc);
    const RECT plain = inflated(rect, -std::max(radius, line), -std::max(radius, line));
    if (line <= 0) fill_rect(dc, plain, colour);
    ExcludeClipRect(dc, plain.left, plain.top, plain.right, plain.bottom);
    fill_shape(dc, rect, colour, [&](double x, double y) {
        const double dx = std::abs(x) - half_width + corner,
                     dy = std::abs(y) - half_height + corner;
        const double out = dx > 0 && dy > 0 ? std::hypot(dx, dy) : std::max(dx, dy);
        return rim_coverage(corner - out, line);
    });
}

void fill_pie(HDC dc, const RECT& rect, double start, double sweep, COLORREF colour, int ring) {
    if (is_empty(rect) || !(sweep > 0) || !std::isfinite(start)) return;
    const double a = width_of(rect) / 2.0, b = height_of(rect) / 2.0;
    const Ray first(start, a, b), last(start + std::min(sweep, kFullTurn), a, b);
    fill_shape(dc, rect, colour, [&](double x, double y) {
        const double round = rim_coverage(depth_in_ellipse(x, y, a, b), ring);
        if (sweep >= kFullTurn) return round;
        // `after` covers the half plane clockwise of the slice's first edge, and `before` the one
        // counterclockwise of its last edge. A slice of up to 180 degrees is where both overlap. A
        // larger one is all that either of them covers.
        const double after = coverage(first.depth(x, y)), before = coverage(-last.depth(x, y));
        return round * (sweep <= kFullTurn / 2 ? std::max(0.0, after + before - 1)
                                               : std::min(1.0, after + before));
    });
}

}  // namespace platform
