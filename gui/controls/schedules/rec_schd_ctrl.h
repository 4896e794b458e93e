// The recording schedule: a row for each camera, with a thin lane for each type. A drag in the body
// selects a rectangle. A drag over the names selects whole rows, and a drag over the ruler selects
// hours in all rows. A click on the corner selects everything. The arrow keys select a cell, with
// Shift a rectangle, and Ctrl+A everything. Its operations are those of HourPlan.
#pragma once

#include "gui/controls/hours/hour_ctrl.h"
#include "gui/controls/schedules/hour_plan.h"
#include "gui/controls/shared/cell_span.h"

namespace zn {

class RecSchdCtrl : public HourCtrl, public HourPlan {
 public:
    static constexpr int32_t kSelected = -98;  // sent as an NMCTRL when the user has selected cells

    RecSchdCtrl() : HourCtrl(kCtrlRecSchd, u"RecSchdCtrl") {}

    void SetCamCount(int count, int /*redraw*/ = 1);
    int SetCamName(int row, const char16_t* name) { return set_row_name(row, name); }

    int OnMousePress(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    // For each row its name and its runs, as "<type>:<first hour>-<hour after the last>".
    std::u16string Describe() const override;

 private:
    void on_change() override { repaint(); }
    void lay_out() override;
    void paint_body(HDC dc, const Drawing& drawing) override;
    void paint_name(HDC dc, const Drawing& drawing, int row) override;
    void paint_corner(HDC dc, const Drawing& drawing) override;
    POINT cell_at(POINT point) const;
    RECT shown_selection() const;

    Area pressed_ = Area::kNone;
    CellSpan span_;  // of hours and rows
};

}  // namespace zn
