// A set of pixels as rectangles that do not overlap: what may be drawn on, what must be painted.
#pragma once

#include <vector>

#include "platform/geometry.h"

namespace platform {

class Area {
 public:
    Area() = default;
    Area(const RECT& rect) { add(rect); }

    void add(const RECT& rect);
    void add(const Area& other);
    void subtract(const RECT& rect);
    void intersect(const RECT& rect);
    void intersect(const Area& other);
    void move(POINT by);
    void clear() { rects_.clear(); }

    bool empty() const { return rects_.empty(); }
    bool touches(const RECT& rect) const;
    RECT bounds() const;  // all zero when empty
    const std::vector<RECT>& rects() const { return rects_; }

 private:
    std::vector<RECT> rects_;
};

}  // namespace platform
