#include "platform/drawing/area.h"

#include <algorithm>

namespace platform {

void Area::add(const RECT& rect) {
    if (is_empty(rect)) return;
    const auto covers = [&](const RECT& own) { return intersection(own, rect) == rect; };
    if (std::any_of(rects_.begin(), rects_.end(), covers)) return;
    const RECT added = rect;
    subtract(added);
    rects_.push_back(added);
}

void Area::add(const Area& other) {
    for (const RECT& rect : other.rects_) add(rect);
}

void Area::subtract(const RECT& rect) {
    if (!touches(rect)) return;
    std::vector<RECT> rest;
    for (const RECT& own : rects_) {
        const RECT hole = intersection(own, rect);
        if (is_empty(hole)) {
            rest.push_back(own);
            continue;
        }
        for (const RECT& piece : {RECT{own.left, own.top, own.right, hole.top},
                                  RECT{own.left, hole.top, hole.left, hole.bottom},
                                  RECT{hole.right, hole.top, own.right, hole.bottom},
                                  RECT{own.left, hole.bottom, own.right, own.bottom}}) {
            if (!is_empty(piece)) rest.push_back(piece);
        }
    }
    rects_ = std::move(rest);
}

void Area::intersect(const RECT& rect) {
    for (RECT& own : rects_) own = intersection(own, rect);
    std::erase_if(rects_, is_empty);
}

void Area::intersect(const Area& other) {
    std::vector<RECT> shared;
    for (const RECT& own : rects_) {
        for (const RECT& rect : other.rects_) {
            const RECT both = intersection(own, rect);
            if (!is_empty(both)) shared.push_back(both);
        }
    }
    rects_ = std::move(shared);
}

void Area::move(POINT by) {
    for (RECT& own : rects_) own = moved(own, by);
}

bool Area::touches(const RECT& rect) const {
    return std::any_of(rects_.begin(), rects_.end(),
                       [&](const RECT& own) { return !is_empty(intersection(own, rect)); });
}

RECT Area::bounds() const {
    RECT all{};
    for (const RECT& own : rects_) all = around(all, own);
    return all;
}

}  // namespace platform
