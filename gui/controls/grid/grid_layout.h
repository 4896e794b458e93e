// Where the titles and cells of a grid of controls lie. Plain arithmetic.
#pragma once

#include <string>
#include <vector>

#include "common/types.h"

namespace zn {

enum GridFormat : uint32_t { kGridLeft = 0, kGridCenter = 1, kGridRight = 2, kGridVCenter = 4 };

struct GridColumn {
    int width = 0;
    std::u16string title{};
    uint32_t type = 0;  // a GridCellType
    uint32_t format = kGridLeft;
    bool merges = false;  // its title also covers the next column; no gap lies between the two
};

struct GridLayout {
    std::vector<GridColumn> columns{};
    int row_height = 25;              // also of the titles
    int horz_gap = 10, vert_gap = 0;  // right of and below each cell

    // Empty for a column whose left neighbour's title covers it.
    RECT title_rect(int column) const;
    RECT cell_rect(int row, int column) const;

 private:
    int left_of(int column) const;
};

}  // namespace zn
