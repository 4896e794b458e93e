// The cells that a drag or the arrow keys have spanned. An arrow key moves the end of the span
// by a cell. Without Shift, the start moves to that cell, too.
#pragma once

#include <cstdint>

#include "platform/geometry.h"

namespace zn {

struct CellSpan {
    platform::POINT start{}, end{};  // column and row

    platform::RECT cells() const;
    // The span within a grid of `size` columns and rows, which may have become smaller.
    CellSpan within(platform::POINT size) const;
    // The arrow keys go one cell on, Home and End to the ends of the row, and the two page keys to
    // the ends of the column. False for other keys.
    bool follow(uint32_t key, bool extends, platform::POINT size);
};

}  // namespace zn
