// Polygons as regions, for hit tests.

#include "platform/drawing/inside/context.h"

namespace platform {
namespace {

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

}  // namespace platform
