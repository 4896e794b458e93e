// Polygons: as regions for hit tests, and drawn.

#include "platform/drawing/inside/blend.h"
#include "platform/drawing/inside/context.h"

namespace platform {
namespace {

constexpr int kSamples = 4;  // of a pixel, each way

struct Region : HandledObject {
    Region(const POINT* points, int count) : corners(points, points + count) {}

    bool winds_around(double x, double y) const {
        int turns = 0;
        POINT from = corners.back();
        for (const POINT to : corners) {
            if ((from.y <= y) != (to.y <= y)) {
                const double crossing =
                    from.x + (y - from.y) * (1.0 * to.x - from.x) / (1.0 * to.y - from.y);
                if (crossing <= x) turns += to.y > from.y ? 1 : -1;
            }
            from = to;
        }
        return turns != 0;
    }

    RECT box() const {
        RECT box{corners[0].x, corners[0].y, corners[0].x, corners[0].y};
        for (const POINT corner : corners) {
            box = {std::min(box.left, corner.x), std::min(box.top, corner.y),
                   std::max(box.right, corner.x), std::max(box.bottom, corner.y)};
        }
        return box;
    }

    uint32_t share_of_pixel(int x, int y) const {
        int inside = 0;
        for (int i = 0; i < kSamples * kSamples; ++i) {
            inside += winds_around(x + (i % kSamples + 0.5) / kSamples,
                                   y + (i / kSamples + 0.5) / kSamples);
        }
        return inside * kFullShare / (kSamples * kSamples);
    }

    std::vector<POINT> corners;
};

}  // namespace

HRGN CreatePolygonRgn(const POINT* points, int count) {
    if (!points || count <= 0) return nullptr;
    return static_cast<HRGN>(add_handle(std::make_shared<Region>(points, count)));
}

bool PtInRegion(HRGN handle, int x, int y) {
    const auto region = find_object<Region>(handle);
    return region && region->winds_around(x, y);
}

bool GetRgnBox(HRGN handle, RECT* box) {
    const auto region = find_object<Region>(handle);
    *box = region ? region->box() : RECT{};
    return region != nullptr;
}

void Polygon(HDC dc, const POINT* points, int count) {
    const auto context = find_context(dc);
    if (!context || !points || count < 2) return;
    const Region region(points, count);
    if (const COLORREF fill = context->state.brush->colour; fill != CLR_INVALID) {
        context->paint_rows(region.box(), [&](Pixel* row, int x, int y, int length) {
            for (int i = 0; i < length; ++i) {
                blend(row[i], pixel_of(fill), region.share_of_pixel(x + i, y));
            }
        });
    }
    const SavedDc saved(dc);
    MoveToEx(dc, points[count - 1].x, points[count - 1].y);
    for (const POINT corner : region.corners) LineTo(dc, corner.x, corner.y);
}

}  // namespace platform
