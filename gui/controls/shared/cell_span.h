// The cells that a drag has spanned, or the arrows: they go from cell to cell, and with Shift the
// cell where that began stays in the span.
#pragma once

#include <cstdint>

#include "platform/geometry.h"

namespace zn {

struct CellSpan {
    platform::POINT start{}, end{};  // column and row

    platform::RECT cells() const;
    // In a grid of so many columns and rows, which may have become smaller.
    CellSpan within(platform::POINT size) const;
    // Home and End go along the row, and the two page keys along the column. False for other keys.
    bool follow(uint32_t key, bool extends, platform::POINT size);
};

}  // namespace zn
