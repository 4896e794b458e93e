#include "platform/drawing/paint/blits.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/drawing/inside/blend.h"
#include "platform/drawing/inside/context.h"

namespace platform {
namespace {

// A place between two neighbouring pixels of a row or column.
struct Tap {
    // `place` counts in pixels, whose middles lie at the halves. Nothing outside first..end is
    // used.
    Tap(double place, int first, int end) {
        const double inside = std::clamp<double>(place - 0.5, first, end - 1);
        near = static_cast<int>(inside);
        far = std::min(near + 1, end - 1);
        weight = static_cast<uint32_t>((inside - near) * 256 + 0.5);
    }
    int near, far;
    uint32_t weight;
};

Pixel sample(const Picture& picture, const Tap& x, const Tap& y) {
    const Pixel *upper = picture.row(y.near), *lower = picture.row(y.far);
    return between(between(upper[x.near], upper[x.far], x.weight),
                   between(lower[x.near], lower[x.far], x.weight), y.weight);
}

// The part at half its size. A picture that shrinks to less than half is halved first, because
// sampling alone would skip pixels.
std::shared_ptr<Picture> halved(const Picture& picture, const RECT& part, bool across, bool down) {
    const int step_x = across ? 2 : 1, step_y = down ? 2 : 1;
    auto half = std::make_shared<Picture>((width_of(part) + step_x - 1) / step_x,
                                          (height_of(part) + step_y - 1) / step_y);
    for (int y = 0; y < half->height(); ++y) {
        const Tap row(part.top + (y + 0.5) * step_y, part.top, part.bottom);
        for (int x = 0; x < half->width(); ++x) {
            half->row(y)[x] =
                sample(picture, {part.left + (x + 0.5) * step_x, part.left, part.right}, row);
        }
    }
    return half;
}

void stretch(const Context& context, const RECT& target, const Picture& picture, const RECT& part,
             uint32_t share) {
    const double step_x = 1.0 * width_of(part) / width_of(target);
    const double step_y = 1.0 * height_of(part) / height_of(target);
    if (step_x > 2 || step_y > 2) {
        const auto half = halved(picture, part, step_x > 2, step_y > 2);
        return stretch(context, target, *half, half->bounds(), share);
    }
    const RECT seen = intersection(target, context.clip_box());
    std::vector<Tap> columns;
    for (int x = seen.left; x < seen.right; ++x) {
        columns.emplace_back(part.left + (x - target.left + 0.5) * step_x, part.left, part.right);
    }
    // Each row of the picture is brought to the target's width once, and then serves all rows of
    // the target that lie near it.
    struct Widened {
        int y = -1;
        std::vector<Pixel> pixels;
    } rows[2];
    const auto widened = [&](int y) {
        Widened& kept = rows[y % 2];
        if (std::exchange(kept.y, y) != y) {
            kept.pixels.resize(columns.size());
            std::ranges::transform(columns, kept.pixels.begin(),
                                   [from = picture.row(y)](const Tap& x) {
                                       return between(from[x.near], from[x.far], x.weight);
                                   });
        }
        return kept.pixels.data();
    };
    context.paint_rows(seen, [&](Pixel* row, int x, int y, int count) {
        const Tap line(part.top + (y - target.top + 0.5) * step_y, part.top, part.bottom);
        const Pixel *upper = widened(line.near) + (x - seen.left),
                    *lower = widened(line.far) + (x - seen.left);
        for (int i = 0; i < count; ++i) {
            blend(row[i],
                  upper[i] == lower[i] ? upper[i] : between(upper[i], lower[i], line.weight),
                  share);
        }
    });
}

void tile(const Context& context, const RECT& target, const Picture& picture, const RECT& part,
          uint32_t share) {
    const int width = width_of(part);
    context.paint_rows(target, [&](Pixel* row, int x, int y, int count) {
        const Pixel* from = picture.row(part.top + (y - target.top) % height_of(part)) + part.left;
        for (int i = 0, column = (x - target.left) % width; i < count; ++i) {
            blend(row[i], from[column], share);
            if (++column == width) column = 0;
        }
    });
}

// `offset` leads from the target's logical coordinates to the source picture's.
void copy(const Context& context, const RECT& target, const Picture& source, POINT offset) {
    const RECT there = intersection(target, moved(source.bounds(), -offset));
    context.paint_rows(there, [&](Pixel* row, int x, int y, int count) {
        std::copy_n(source.row(y + offset.y) + x + offset.x, count, row);
    });
}

// Whether the context's picture has all of the rectangle.
bool has_all_of(HDC dc, const RECT& rect) {
    const auto context = find_context(dc);
    const Picture* const picture = context ? context->picture() : nullptr;
    if (!picture || is_empty(rect)) return false;
    const std::lock_guard guard(picture->lock());
    return intersection(rect, moved(picture->bounds(), -context->shift())) == rect;
}

}  // namespace

bool BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int source_x, int source_y,
            RasterOperation) {
    const auto to = find_context(dc), from = find_context(source);
    if (!to || !from || !to->picture() || !from->picture()) return false;
    const RECT target = intersection({x, y, x + width, y + height}, to->clip_box());
    const POINT offset = POINT{source_x - x, source_y - y} + from->shift();
    if (to->picture() != from->picture()) {
        const std::scoped_lock both(to->picture()->lock(), from->picture()->lock());
        copy(*to, target, *from->picture(), offset);
        return true;
    }
    const std::lock_guard guard(to->picture()->lock());
    const RECT part = intersection(moved(target, offset), from->picture()->bounds());
    copy(*to, target, *from->picture()->copy(part), offset - POINT{part.left, part.top});
    return true;
}

bool StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int source_x, int source_y,
                int source_width, int source_height, RasterOperation) {
    if (width == source_width && height == source_height) {
        return BitBlt(dc, x, y, width, height, source, source_x, source_y);
    }
    if (!find_context(dc) || !find_context(source)) return false;
    const auto part =
        read_pixels(source, CRect({source_x, source_y}, {source_width, source_height}));
    draw_picture(dc, CRect({x, y}, {width, height}), *part, part->bounds());
    return true;
}

bool TransparentBlt(HDC dc, int x, int y, int width, int height, HDC source, int source_x,
                    int source_y, int source_width, int source_height, COLORREF key) {
    const CRect wanted({source_x, source_y}, {source_width, source_height});
    if (!find_context(dc) || !has_all_of(source, wanted)) return false;
    const auto part = read_pixels(source, wanted);
    std::replace(part->row(0), part->row(part->height()), pixel_of(key), Pixel{0});
    draw_picture(dc, CRect({x, y}, {width, height}), *part, part->bounds());
    return true;
}

bool StretchDIBits(HDC dc, const RECT& target, const void* bits, const BITMAPINFO* info) {
    CBitmap bitmap;
    if (!find_context(dc) || !bitmap.Attach(CreateDIBitmap(info, bits))) return false;
    const auto picture = bitmap_picture(bitmap);
    draw_picture(dc, target, *picture, picture->bounds());
    return true;
}

void draw_picture(HDC dc, const RECT& target, const Picture& picture, const RECT& part,
                  int opacity) {
    const auto context = find_context(dc);
    const RECT inside = intersection(part, picture.bounds());
    if (!context || is_empty(target) || is_empty(inside)) return;
    // Where `part` reaches beyond the picture, nothing is drawn.
    const auto x_of = [&](int x) {
        return target.left + MulDiv(x - part.left, width_of(target), width_of(part));
    };
    const auto y_of = [&](int y) {
        return target.top + MulDiv(y - part.top, height_of(target), height_of(part));
    };
    const CRect place(x_of(inside.left), y_of(inside.top), x_of(inside.right), y_of(inside.bottom));
    if (place.IsRectEmpty()) return;
    const bool unscaled = place.Size() == CRect(inside).Size();
    (unscaled ? tile : stretch)(*context, place, picture, inside, share_of_opacity(opacity));
}

void draw_plate(HDC dc, const RECT& cell, const Picture& plate) {
    constexpr int kEdge = 2;
    const int width = plate.width(), height = plate.height();
    draw_picture(dc, cell, plate, plate.bounds());
    const RECT inside = inflated(cell, -kEdge, -kEdge);
    if (is_empty(inside)) return;
    const SIZE middle{std::min(width, MulDiv(height, width_of(inside), height_of(inside))),
                      std::min(height, MulDiv(width, height_of(inside), width_of(inside)))};
    const CRect part({(width - middle.cx) / 2, (height - middle.cy) / 2}, middle);
    draw_picture(dc, inside, plate, inflated(part, -kEdge, -kEdge));
}

void tile_picture(HDC dc, const RECT& target, const Picture& picture, const RECT& part,
                  int opacity) {
    const auto context = find_context(dc);
    const RECT inside = intersection(part, picture.bounds());
    if (context && !is_empty(inside))
        tile(*context, target, picture, inside, share_of_opacity(opacity));
}

void draw_turned_picture(HDC dc, const Parallelogram& target, const Picture& picture,
                         const RECT& part, int opacity) {
    const auto context = find_context(dc);
    const auto [a, b, c] = target;
    const double ux = b.x - a.x, uy = b.y - a.y, vx = c.x - a.x, vy = c.y - a.y;
    const double area = ux * vy - uy * vx;
    const RECT inside = intersection(part, picture.bounds());
    if (!context || area == 0 || is_empty(inside)) return;
    const auto [left, right] = std::minmax({a.x, b.x, c.x, b.x + c.x - a.x});
    const auto [top, bottom] = std::minmax({a.y, b.y, c.y, b.y + c.y - a.y});
    const auto within = [](double place, int first, int end) {
        return std::clamp(std::min(place - first, end - place) + 0.5, 0.0, 1.0);
    };
    const uint32_t share = share_of_opacity(opacity);
    const CRect box(std::floor(left), std::floor(top), std::ceil(right), std::ceil(bottom));
    context->paint_rows(box, [&](Pixel* row, int x, int y, int count) {
        for (int i = 0; i < count; ++i) {
            const double dx = x + i + 0.5 - a.x, dy = y + 0.5 - a.y;
            const double u = part.left + (dx * vy - dy * vx) / area * width_of(part);
            const double v = part.top + (dy * ux - dx * uy) / area * height_of(part);
            const double covered =
                within(u, inside.left, inside.right) * within(v, inside.top, inside.bottom);
            blend(row[i],
                  sample(picture, {u, inside.left, inside.right}, {v, inside.top, inside.bottom}),
                  static_cast<uint32_t>(covered * share + 0.5));
        }
    });
}

}  // namespace platform
