#include "gui/controls/grid/grid_layout.h"

namespace zn {

int GridLayout::left_of(int column) const {
    int left = 0;
    for (int before = 0; before < column; ++before) left += columns[before].width;
    return left;
}

RECT GridLayout::title_rect(int column) const {
    const int count = static_cast<int>(columns.size());
    for (int first = 0, end = 0; first <= column; first = end) {
        end = first + (columns[first].merges && first + 1 < count ? 2 : 1);
        if (first == column) return {left_of(first), 0, left_of(end) - horz_gap, row_height};
    }
    return {};
}

RECT GridLayout::cell_rect(int row, int column) const {
    const int top = (row + 1) * row_height;
    return {left_of(column), top, left_of(column + 1) - (columns[column].merges ? 0 : horz_gap),
            top + row_height - vert_gap};
}

}  // namespace zn
