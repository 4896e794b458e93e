// Reckoning with points, sizes and rectangles. A rectangle's right and bottom edges lie outside it.
#pragma once

#include <cstdint>

#include "platform/types.h"

namespace platform {

struct CSize : SIZE {
    constexpr CSize(int width = 0, int height = 0) : SIZE{width, height} {}
    constexpr CSize(SIZE size) : SIZE(size) {}
};

struct CPoint : POINT {
    constexpr CPoint() : POINT{} {}
    constexpr CPoint(int at_x, int at_y) : POINT{at_x, at_y} {}
    constexpr CPoint(POINT point) : POINT(point) {}
};

constexpr POINT operator+(POINT a, POINT b) { return {a.x + b.x, a.y + b.y}; }
constexpr POINT operator-(POINT a, POINT b) { return {a.x - b.x, a.y - b.y}; }
constexpr POINT operator-(POINT a) { return {-a.x, -a.y}; }

constexpr int width_of(const RECT& r) { return r.right - r.left; }
constexpr int height_of(const RECT& r) { return r.bottom - r.top; }
constexpr bool is_empty(const RECT& r) { return r.right <= r.left || r.bottom <= r.top; }
constexpr bool contains(const RECT& r, POINT p) {
    return p.x >= r.left && p.x < r.right && p.y >= r.top && p.y < r.bottom;
}
constexpr RECT moved(const RECT& r, POINT by) {
    return {r.left + by.x, r.top + by.y, r.right + by.x, r.bottom + by.y};
}
constexpr RECT inflated(const RECT& r, int dx, int dy) {
    return {r.left - dx, r.top - dy, r.right + dx, r.bottom + dy};
}
// All zero when they share nothing.
constexpr RECT intersection(const RECT& a, const RECT& b) {
    const RECT r{a.left > b.left ? a.left : b.left, a.top > b.top ? a.top : b.top,
                 a.right < b.right ? a.right : b.right, a.bottom < b.bottom ? a.bottom : b.bottom};
    return is_empty(r) ? RECT{} : r;
}
// The smallest rectangle around both; an empty one does not count.
constexpr RECT around(const RECT& a, const RECT& b) {
    if (is_empty(a) || is_empty(b)) return !is_empty(a) ? a : !is_empty(b) ? b : RECT{};
    return {a.left < b.left ? a.left : b.left, a.top < b.top ? a.top : b.top,
            a.right > b.right ? a.right : b.right, a.bottom > b.bottom ? a.bottom : b.bottom};
}

constexpr bool IsRectEmpty(const RECT* r) { return !r || is_empty(*r); }
constexpr bool PtInRect(const RECT* r, POINT p) { return r && contains(*r, p); }
constexpr void InflateRect(RECT* r, int dx, int dy) { *r = inflated(*r, dx, dy); }
constexpr bool IntersectRect(RECT* out, const RECT* a, const RECT* b) {
    return !is_empty(*out = intersection(*a, *b));
}
constexpr bool UnionRect(RECT* out, const RECT* a, const RECT* b) {
    return !is_empty(*out = around(*a, *b));
}

// Converts to a pointer to itself, because most operations take a rectangle by pointer.
struct CRect : RECT {
    constexpr CRect() : RECT{} {}
    constexpr CRect(int l, int t, int r, int b) : RECT{l, t, r, b} {}
    constexpr CRect(const RECT& r) : RECT(r) {}
    constexpr CRect(POINT at, SIZE size) : RECT{at.x, at.y, at.x + size.cx, at.y + size.cy} {}
    constexpr operator RECT*() { return this; }
    constexpr operator const RECT*() const { return this; }

    constexpr int Width() const { return right - left; }
    constexpr int Height() const { return bottom - top; }
    constexpr CSize Size() const { return {Width(), Height()}; }
    constexpr CPoint TopLeft() const { return {left, top}; }
    constexpr CPoint CenterPoint() const { return {(left + right) / 2, (top + bottom) / 2}; }
    constexpr bool IsRectEmpty() const { return is_empty(*this); }
    constexpr bool PtInRect(POINT p) const { return contains(*this, p); }

    constexpr void SetRect(int l, int t, int r, int b) { *this = {l, t, r, b}; }
    constexpr void InflateRect(int dx, int dy) { *this = inflated(*this, dx, dy); }
    constexpr void DeflateRect(int dx, int dy) { *this = inflated(*this, -dx, -dy); }
    constexpr void DeflateRect(int l, int t, int r, int b) {
        *this = {left + l, top + t, right - r, bottom - b};
    }
    constexpr bool IntersectRect(const RECT* a, const RECT* b) {
        return platform::IntersectRect(this, a, b);
    }
    constexpr bool UnionRect(const RECT* a, const RECT* b) {
        return platform::UnionRect(this, a, b);
    }
    constexpr void NormalizeRect() {
        if (left > right) *this = {right, top, left, bottom};
        if (top > bottom) *this = {left, bottom, right, top};
    }
};

// a * b / c, rounded to the nearest; -1 for a c of 0.
constexpr int MulDiv(int a, int b, int c) {
    if (c == 0) return -1;
    const int64_t product = int64_t{a} * b;
    return static_cast<int>((product + ((product < 0) != (c < 0) ? -c : c) / 2) / c);
}

}  // namespace platform
