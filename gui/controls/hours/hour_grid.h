// Where things lie in a control with a ruler of hours on top and named rows below.
//
//     corner | ruler
//     -------+----------------   a line of one pixel lies above each row
//     name   | body
#pragma once

#include "platform/geometry.h"

namespace zn {

struct HourGrid {
    enum class Area { kNone, kCorner, kRuler, kName, kBody };
    struct Hit {
        Area area = Area::kNone;
        int row = -1;  // set only for kName
        bool operator==(const Hit&) const = default;
    };

    int name_width = 100, ruler_height = 25;
    int rows = 0;
    float row_height = 20;
    int hours = 24;
    double hour_width = 0;  // 0 until there is a layout
    int scroll = 0;

    // The hours share the width that the names leave, and the rows share the height that the ruler
    // leaves.
    void fit(platform::SIZE client, float least_row, float most_row);

    int x_of(double hour) const;
    int hour_at(int x) const;  // the column that holds x, or the nearest one
    int top_of(int row) const;
    int row_at(int y) const;  // the row that holds y, or the nearest one; -1 without rows
    int rows_height() const { return top_of(rows) - top_of(0); }

    platform::RECT corner() const { return {0, 0, name_width, ruler_height}; }
    platform::RECT ruler() const { return {name_width, 0, x_of(hours), ruler_height}; }
    platform::RECT body() const { return {name_width, ruler_height, x_of(hours), top_of(rows)}; }
    platform::RECT name(int row) const { return {0, top_of(row), name_width, top_of(row + 1) - 1}; }
    platform::RECT strip(int row) const {
        return {name_width, top_of(row), x_of(hours), top_of(row + 1) - 1};
    }
    platform::RECT cell(int hour, int row) const {
        return {x_of(hour), top_of(row), x_of(hour + 1), top_of(row + 1) - 1};
    }
    Hit hit(platform::POINT point) const;
};

// The hour that the clock shows in a column of a day. A day of 23 hours has no hour 2, and one of
// 25 hours has it twice.
int clock_hour(int column, int hours);

}  // namespace zn
