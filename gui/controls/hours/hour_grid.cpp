#include "gui/controls/hours/hour_grid.h"

#include <algorithm>

namespace zn {

void HourGrid::fit(platform::SIZE client, float least_row, float most_row) {
    const float share = static_cast<float>(client.cy - rows - ruler_height) / std::max(rows, 1);
    row_height = std::clamp(share, least_row, most_row);
    hour_width = std::max(client.cx - name_width, 0) / static_cast<double>(hours);
}

// The tiny addition keeps a product that should be whole from falling one short.
int HourGrid::x_of(double hour) const {
    return name_width + static_cast<int>(hour * hour_width + 1e-6);
}

int HourGrid::hour_at(int x) const {
    int hour = 0;
    while (hour + 1 < hours && x_of(hour + 1) <= x) ++hour;
    return hour;
}

int HourGrid::top_of(int row) const {
    return ruler_height + static_cast<int>(row * row_height) + row + 1 - scroll;
}

int HourGrid::row_at(int y) const {
    int row = rows - 1;
    while (row > 0 && top_of(row) > y) --row;
    return row;
}

HourGrid::Hit HourGrid::hit(platform::POINT point) const {
    if (point.x < 0 || point.y < 0) return {};
    if (point.y < ruler_height) return {point.x < name_width ? Area::kCorner : Area::kRuler};
    if (point.x >= name_width) return {Area::kBody};
    return rows > 0 && point.y < top_of(rows) ? Hit{Area::kName, row_at(point.y)} : Hit{};
}

int clock_hour(int column, int hours) {
    if (hours == 23 && column >= 2) return column + 1;
    if (hours == 25 && column >= 3) return column - 1;
    return column;
}

}  // namespace zn
