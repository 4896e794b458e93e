// What the timeline and the two schedules share: named rows under a ruler of hours.
#pragma once

#include "gui/controls/chart/chart_ctrl.h"
#include "gui/controls/hours/hour_grid.h"

namespace zn {

class HourCtrl : public ChartCtrl {
 public:
    Param WindowProc(uint32_t message, Param wParam, Param lParam) override;

 protected:
    using ChartCtrl::ChartCtrl;
    using Area = HourGrid::Area;

    // paint() calls paint_body, then paint_name for each row, paint_corner, and paint_over_ruler
    // last. paint_body can paint only below the ruler and right of the names, and paint_name only
    // in the column of names.
    void paint(HDC dc, const Drawing& drawing) override;
    virtual void paint_body(HDC dc, const Drawing& drawing) = 0;
    virtual void paint_over_ruler(HDC, const Drawing&) {}
    virtual void paint_name(HDC dc, const Drawing& drawing, int row) = 0;
    virtual void paint_corner(HDC, const Drawing&) {}
    virtual int hour_label(int column) const { return clock_hour(column, grid_.hours); }

    // For paint_body. The row lines are also for paint_name.
    void paint_hour_lines(HDC dc) const;
    void paint_row_lines(HDC dc, int left, int right) const;

    int content_height() const override { return grid_.rows_height(); }
    int view_height() const override { return client().bottom - grid_.ruler_height; }
    int line_height() const override { return static_cast<int>(grid_.row_height) + 1; }
    // Fits the rows into the window, within these limits. If they are too high then, they are
    // scrolled.
    void fit_rows(float least_row, float most_row);
    void reveal_row(int row);
    HourGrid grid() const;
    HourGrid::Hit hovered() const { return hovered_; }

    void set_row_count(int rows);
    int set_row_name(int row, const char16_t* name);  // 0 for no such row

    HourGrid grid_;
    std::vector<std::u16string> names_;

 private:
    void paint_ruler(HDC dc, const Drawing& drawing) const;
    void hover(HourGrid::Hit hit);

    HourGrid::Hit hovered_;  // a name or the corner
};

}  // namespace zn
