#include "client/media/display/model/cells.h"

#include "platform/geometry.h"

namespace zn {
namespace {

// Cells are cut from a square grid. The large ones are two squares wide and high, and stand side by
// side at the top left; the others follow row by row.
struct Division {
    int positions, side, large;
};
constexpr Division kDivisions[] = {
    {1, 1, 0},  {4, 2, 0},  {6, 3, 1},  {9, 3, 0},  {10, 4, 2}, {13, 4, 1},
    {16, 4, 0}, {25, 5, 0}, {33, 6, 1}, {36, 6, 0}, {49, 7, 0}, {64, 8, 0},
};

// [side][line]: how many pixels to the right a vertical line of a small grid is moved.
constexpr int kLineShifts[5][5] = {{}, {}, {0, 1}, {0, 0, -1}, {0, 1, 1, 2}};

const Division* find_division(int positions) {
    for (const Division& division : kDivisions) {
        if (division.positions == positions) return &division;
    }
    return nullptr;
}

// The cell of a position, counted in squares of the grid.
RECT squares_of(const Division& division, int position) {
    if (position < division.large) return {2 * position, 0, 2 * position + 2, 2};
    const int taken = 2 * division.large, beside = division.side - taken;
    const int small = position - division.large, below = small - 2 * beside;
    const int column = below < 0 ? taken + small % beside : below % division.side;
    const int row = below < 0 ? small / beside : 2 + below / division.side;
    return {column, row, column + 1, row + 1};
}

}  // namespace

bool is_division(int division) { return find_division(division); }

std::optional<RECT> cell_rect(const RECT& display, int positions, int position) {
    const Division* division = find_division(positions);
    if (!division || position < 0 || position >= positions) return {};
    const int side = division->side;
    const double width = static_cast<float>(platform::width_of(display)) / side;
    const double height = static_cast<double>(platform::height_of(display)) / side;
    // Adds a tenth of a pixel, because a product that should be whole may come out a little less.
    const auto x = [&](int line) {
        return display.left + static_cast<int>(line * width + 0.1f) +
               (side < 5 ? kLineShifts[side][line] : 0);
    };
    const auto y = [&](int line) { return display.top + static_cast<int>(line * height + 0.1f); };
    const RECT squares = squares_of(*division, position);
    return RECT{x(squares.left), y(squares.top), x(squares.right), y(squares.bottom)};
}

RECT centred_rect(const RECT& display, SIZE size) {
    const int left = display.left + (platform::width_of(display) - size.cx) / 2;
    const int top = display.top + (platform::height_of(display) - size.cy) / 2;
    return platform::intersection({left, top, left + size.cx, top + size.cy}, display);
}

}  // namespace zn
