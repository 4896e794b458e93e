// One of the two directions, so that the docks' arithmetic is written once for both.
#pragma once

#include "gui/engine/docking/dock_layout.h"

namespace zn {

struct Axis {
    bool height;

    int32_t& of(SIZE& size) const { return height ? size.cy : size.cx; }
    int of(const SIZE& size) const { return height ? size.cy : size.cx; }
    int of(const POINT& point) const { return height ? point.y : point.x; }
    Rule& of(SzRule& size) const { return height ? size.cy : size.cx; }
    Rule of(const SzRule& size) const { return height ? size.cy : size.cx; }

    int begin(const RECT& rect) const { return height ? rect.top : rect.left; }
    int end(const RECT& rect) const { return height ? rect.bottom : rect.right; }
    int length(const RECT& rect) const { return end(rect) - begin(rect); }
    // `rect` with `from` and `to` in place of its two edges in this direction.
    RECT strip(const RECT& rect, int from, int to) const {
        return height ? RECT{rect.left, from, rect.right, to}
                      : RECT{from, rect.top, to, rect.bottom};
    }
};

// The direction in which the item's slots follow each other.
inline Axis axis_of(const DockItem& item) { return {item.stacked}; }
// Whether the dock lies at the right or the bottom. Its bar then lies left of it or above it.
inline bool at_far_side(const DockItem& item) {
    return item.side == kDockRight || item.side == kDockBottom;
}
inline bool at_a_side(const DockItem& item) {
    return item.side == kDockLeft || item.side == kDockTop || at_far_side(item);
}

}  // namespace zn
