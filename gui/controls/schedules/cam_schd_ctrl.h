// A plan of the day in a few named rows, each a sequence of coloured spans. The user drags across
// some hours of one row, and the owner then stamps a type on them. The arrow keys choose an hour,
// with Shift several, and the space bar has them stamped. The functions of DayPlan add and remove
// spans. They treat two times in the same pixel as equal, unless a pixel holds more than an hour.
#pragma once

#include <map>

#include "gui/controls/hours/hour_ctrl.h"
#include "gui/controls/schedules/day_plan.h"
#include "gui/controls/shared/cell_span.h"

namespace zn {

struct tagNMCamSchd {
    NMHDR hdr{};
    int row = 0;
    SYSTEMTIME start{}, end{};  // after a drag to the left the start is the later
};

class CamSchdCtrl : public HourCtrl, public DayPlan {
 public:
    static constexpr int32_t kSelected = -98;
    static constexpr uint32_t kThumbRangeStyle = 0x2;

    CamSchdCtrl();  // with three rows

    void SetRowCount(uint32_t count, int /*redraw*/ = 1);  // removes all spans and names
    // 0 for no such row, or for more than 100 characters.
    int SetRowName(int row, const char16_t* name);

    // Adds the selection as a span.
    int SetSelRecSchd(uint32_t type);

    // The colours of the types; at first the skin's colours.
    int AddClr(uint32_t type, COLORREF colour, int /*redraw*/ = 1);  // 0 when the type has one
    int SetClr(uint32_t type, COLORREF colour, int /*redraw*/ = 1);
    int GetClr(uint32_t type, COLORREF& colour) const;
    void RemAllClr() { colours_.clear(), repaint(); }

    // In pixels.
    void SetRowWidth(uint32_t width) { grid_.name_width = width, lay_out(), repaint(); }
    // A selection snaps to the shortest step of 30, 15, 10 or 5 minutes that is wider than this
    // number of pixels. When none is, it snaps to whole hours.
    void SetTimeSubMark(uint32_t width) { least_step_ = width; }

    void OnInit(InitEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    // For each row "<name> <type of each hour>", with "-" for none.
    std::u16string Describe() const override;

    // ---- Only for programs outside the suite
    uint32_t GetRowCount() const { return grid_.rows; }
    std::u16string GetRowName(int row) const { return element_at(names_, row) ? names_[row] : u""; }
    int RemClr(uint32_t type, int /*redraw*/ = 1) { return repaint(), colours_.erase(type); }
    int GetClrCount() const { return count_of(colours_); }
    float GetRowHeight() const { return grid_.row_height; }
    uint32_t GetRowWidth() const { return grid_.name_width; }
    uint32_t GetTimeHeight() const { return grid_.ruler_height; }
    void SetTimeHeight(uint32_t height) { grid_.ruler_height = height, lay_out(), repaint(); }
    uint32_t GetHourMaxIntval() const { return widest_hour_; }
    void SetHourMaxIntval(uint32_t width) { widest_hour_ = width, lay_out(), repaint(); }
    uint32_t GetTimeSubMark() const { return least_step_; }
    // Both answer 0 without kThumbRangeStyle.
    int GetThumbRange(SYSTEMTIME& start, SYSTEMTIME& end) const;
    int SetThumbRange(const SYSTEMTIME& start, const SYSTEMTIME& end);
    // The date that the times of a selection get.
    void SetTime(const SYSTEMTIME& date) { date_ = date; }
    void GetTime(SYSTEMTIME& date) const { date = date_; }

 protected:
    void SetHours(uint32_t count) { grid_.hours = count, lay_out(), repaint(); }  // 23 to 25

 private:
    void on_change() override { repaint(); }
    int position(const SYSTEMTIME& time) const override;
    void lay_out() override;
    void paint_body(HDC dc, const Drawing& drawing) override;
    void paint_name(HDC dc, const Drawing& drawing, int row) override;
    SYSTEMTIME snapped(int x, bool up) const;
    void select_to(int x);
    void select_hours();
    void tell_selection();

    std::map<uint32_t, COLORREF> colours_;
    tagNMCamSchd selection_;
    SYSTEMTIME date_{};
    int widest_hour_ = 720, least_step_ = 50;
    int pressed_x_ = 0;
    CellSpan hours_;  // the arrow keys go on from here; a drag sets it, too
};

}  // namespace zn
