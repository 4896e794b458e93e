// One or more months in which the user picks days. It begins on today. The arrow keys go from day
// to day, and the space bar picks one. Its operations are those of Months and MarkedDays. It
// notifies its parent and its buddy by tagNMCaln; a calendar that has dropped down notifies only
// its buddy.
#pragma once

#include <array>

#include "gui/controls/calendar/months.h"
#include "gui/controls/chart/chart_ctrl.h"

namespace zn {

// The notifications of calendars and date pickers.
struct tagNMCaln {
    NMHDR hdr{};
    // The day that was picked. For kMonthStepped and kYearStepped, the first month that is shown
    // now, and day 0.
    int year = 0, month = 0, day = 0;
};

class CalnCtrl : public ChartCtrl, public Months {
 public:
    static constexpr int32_t kDayPicked = -98, kYearStepped = -96, kMonthStepped = -95;

    CalnCtrl() : ChartCtrl(kCtrlCalendar, u"CalnCtrl") {}

    // Both answer 0 for an empty text. Until they are called, the texts are the skin's.
    int SetWeekText(int weekday, const char16_t* text);  // a CalnWeek
    int SetTodayText(const char16_t* text);
    void SetMargin(const RECT& margin);
    void GetMargin(RECT& margin) const { margin = margin_; }

    HWND GetBuddyWnd() const override { return buddy_; }
    HWND SetBuddyWnd(HWND buddy, int flag) override;
    void OnInit(InitEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    // A calendar that has dropped down closes at Escape, and when the user turns to another window.
    int OnKeyPress(KeyEvent* event) override;
    void OnActivate(ActivateEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    // Four lines: "2026/3", "selected 2026/3/13 ...", and for the first month "highlighted 2 3 ..."
    // and "holidays ...".
    std::u16string Describe() const override;

 private:
    void on_change() override { repaint(); }
    bool allows_several() const override { return IsStyle(calendar_style::kMultiSel); }
    void lay_out() override;
    void paint(HDC dc, const Drawing& drawing) override;
    void paint_grid(HDC dc, const Drawing& drawing, const CalnMonth& month) const;
    void paint_days(HDC dc, const Drawing& drawing, const CalnMonth& month) const;
    std::vector<CalnMonth> shown_months() const;
    void add_button(uint32_t id, uint32_t drawing, const char16_t* text);
    void tell(int32_t code, CalnDay day);
    void pick(CalnDay day, bool alone);
    bool shows(CalnDay day) const;
    CalnDay day_of_keys() const;
    void go_to(CalnDay day);

    std::array<std::u16string, kDaysOfWeek> week_texts_;
    std::u16string today_text_;
    RECT margin_{5, 5, 5, 5};
    HWND buddy_ = nullptr;
    CalnDay keys_;  // the day that the arrow keys have reached
};

}  // namespace zn
