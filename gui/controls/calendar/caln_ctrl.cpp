#include "gui/controls/calendar/caln_ctrl.h"

#include <utility>

#include "common/time/utime.h"
#include "gui/controls/buttons/button.h"
#include "gui/engine/drawings/fonts.h"
#include "platform/text/format.h"

namespace zn {
namespace {

using namespace calendar_style;

constexpr int kTitleHeight = 25, kFootHeight = 20;
constexpr Months::Bands kCompactBands{{2, 2, 2, 2}, 15, 0, true};
constexpr SIZE kStepButton{30, 20}, kTodayButton{100, 20};
constexpr uint32_t kTodayId = 14;

struct Stepper {
    uint32_t id, drawing;
    int place;  // 0 is the first from the left, -1 the first from the right
    void (Months::*step)();
    int32_t code;
};
constexpr Stepper kSteppers[] = {
    {12, IDCDR_CALN_PREVYEAR_BTN, 0, &Months::SetPrevYear, CalnCtrl::kYearStepped},
    {10, IDCDR_CALN_PREVMONTH_BTN, 1, &Months::SetPrevMonth, CalnCtrl::kMonthStepped},
    {11, IDCDR_CALN_NEXTMONTH_BTN, -2, &Months::SetNextMonth, CalnCtrl::kMonthStepped},
    {13, IDCDR_CALN_NEXTYEAR_BTN, -1, &Months::SetNextYear, CalnCtrl::kYearStepped},
};

constexpr const char16_t* kWeekTextIds[] = {
    u"IDS_CALN_SUNDAY", u"IDS_CALN_MONDAY", u"IDS_CALN_TUEDAY", u"IDS_CALN_WEDDAY",
    u"IDS_CALN_THUDAY", u"IDS_CALN_FRIDAY", u"IDS_CALN_SATDAY"};

uint32_t day_colour(int weekday) {
    return weekday == kSunday     ? IDDRI_CALN_SUNDAY_TCOLOR
           : weekday == kSaturday ? IDDRI_CALN_SATDAY_TCOLOR
                                  : IDDRI_CALN_WEEKDAY_TCOLOR;
}

uint32_t heading_colour(const Drawing& drawing, int weekday) {
    const uint32_t own = weekday == kSunday     ? IDDRI_CALN_WEEK_SUNDAY_TCOLOR
                         : weekday == kSaturday ? IDDRI_CALN_WEEK_SATDAY_TCOLOR
                                                : IDDRI_CALN_WEEK_WEEKDAY_TCOLOR;
    return drawing.IsExist(own, 0) ? own : day_colour(weekday);
}

}  // namespace

void CalnCtrl::OnInit(InitEvent* event) {
    ChartCtrl::OnInit(event);
    if (IsStyle(kNoMargin)) margin_ = {};
    if (IsStyle(kHeader) && !IsStyle(kMultiCal)) {
        for (const Stepper& stepper : kSteppers) add_button(stepper.id, stepper.drawing, u"");
    }
    if (IsStyle(kToday) && !IsStyle(kMultiCal)) {
        add_button(kTodayId, IDCDR_CALN_TODAY_BTN,
                   today_text_.empty() ? LoadStringW(u"IDS_CALN_TODAY") : today_text_.c_str());
    }
    lay_out();
    SetToday();
}

void CalnCtrl::add_button(uint32_t id, uint32_t drawing, const char16_t* text) {
    auto* const button = new Button;
    button->Create(text, WS_VISIBLE | button_style::kCenter | button_style::kAntiAliasing, {}, this,
                   id);
    button->SetDrawing(GetDrawing(kDrawOwn, drawing));
    button->SetWndFont(DuplicateFont(GetFontFromId(IDFTI_CLN_TODAY_BTN)));
    button->EnableWindow(IsEnableWnd());
    AddWnd(button);
}

void CalnCtrl::lay_out() {
    const RECT all = client();
    const auto place = [&](uint32_t id, POINT at, SIZE size) {
        if (CWnd* const button = GetWndItem(id)) button->MoveWindow(CRect(at, size));
    };
    for (const Stepper& stepper : kSteppers) {
        const int edge = stepper.place < 0 ? all.right - margin_.right : margin_.left;
        place(stepper.id, {edge + stepper.place * kStepButton.cx, margin_.top + 2}, kStepButton);
    }
    place(kTodayId,
          {(all.right - kTodayButton.cx) / 2, all.bottom - kFootHeight - (margin_.bottom + 1) / 2},
          kTodayButton);
}

int CalnCtrl::SetWeekText(int weekday, const char16_t* text) {
    if (!text || !*text || !element_at(week_texts_, weekday)) return 0;
    week_texts_[weekday] = text;
    return repaint(), 1;
}

int CalnCtrl::SetTodayText(const char16_t* text) {
    if (!text || !*text) return 0;
    today_text_ = text;
    SetChildWndText(kTodayId, text);
    return 1;
}

void CalnCtrl::SetMargin(const RECT& margin) {
    margin_ = margin;
    lay_out();
    repaint();
}

HWND CalnCtrl::SetBuddyWnd(HWND buddy, int) { return is_window(buddy) ? buddy_ = buddy : nullptr; }

std::vector<CalnMonth> CalnCtrl::shown_months() const {
    return months_in(
        {client().right, client().bottom},
        IsStyle(kMultiCal) ? kCompactBands : Bands{margin_, kTitleHeight, kFootHeight, false});
}

void CalnCtrl::tell(int32_t code, CalnDay day) {
    tagNMCaln record{{nullptr, 0, code}, day.year, day.month, day.day};
    if (!IsStyle(WS_POPUP)) return void(SendNotify(&record.hdr, 1));
    // Tells only the buddy: a popup's owner is the whole frame or dialog, which would take this for
    // a notification from one of its own controls.
    record.hdr.hwndFrom = m_hWnd;
    zn::SendMsg(buddy_, kMsgBuddyNotify, 0, as_param(&record));
}

int CalnCtrl::OnMousePress(MouseEvent* event) {
    bool alone = !(event->keys & MK_CONTROL);
    for (const CalnMonth& month : shown_months()) {
        if (const auto day = month.day_at(event->point)) {
            if (*day != first_selected()) return pick(*day, alone), 1;
            if (IsStyle(WS_POPUP)) return PostDestroyDropWnd(), 1;  // it is chosen already
        }
        if (!IsStyle(kMultiSel | kWeekSel, 1)) continue;
        for (const CalnDay& day : month.weekdays_at(event->point)) {
            SetSelDay(day.year, day.month, day.day, std::exchange(alone, false));
            tell(kDayPicked, first_selected());
        }
    }
    return 0;
}

void CalnCtrl::pick(CalnDay day, bool alone) {
    keys_ = day;
    SetSelDay(day.year, day.month, day.day, alone);
    tell(kDayPicked, day);
}

bool CalnCtrl::shows(CalnDay day) const {
    for (int index = 0, year, month; GetDate(index, &year, &month); ++index) {
        if (day.year == year && day.month == month) return true;
    }
    return false;
}

CalnDay CalnCtrl::day_of_keys() const {
    if (shows(keys_)) return keys_;
    return shows(first_selected()) ? first_selected() : CalnDay{1, GetMonth(), GetYear()};
}

// Goes into another month only where the user could get there by a button.
void CalnCtrl::go_to(CalnDay day) {
    if (!shows(day)) {
        if (!IsStyle(kHeader) || IsStyle(kMultiCal)) return;
        SetDate(day.year, day.month);
        tell(kMonthStepped, {0, GetMonth(), GetYear()});
    }
    keys_ = day;
    repaint();
}

int CalnCtrl::OnKeyPress(KeyEvent* event) {
    const bool drops_down = IsStyle(WS_POPUP);
    if (event->key == VK_ESCAPE && drops_down) return PostDestroyDropWnd(), 1;
    if (event->key == VK_SPACE || (event->key == VK_RETURN && drops_down))
        return pick(day_of_keys(), !is_key_down(VK_CONTROL)), 1;
    const int days = event->key == VK_LEFT    ? -1
                     : event->key == VK_RIGHT ? 1
                     : event->key == VK_UP    ? -kDaysOfWeek
                     : event->key == VK_DOWN  ? kDaysOfWeek
                                              : 0;
    if (!days) return ChartCtrl::OnKeyPress(event);
    // Counts from noon, because a day may have 23 hours.
    return go_to(CalnDay::of(day_of_keys().midnight() + kDay / 2 + days * kDay)), 1;
}

void CalnCtrl::OnActivate(ActivateEvent* event) {
    if (event->state == WA_INACTIVE) PostDestroyDropWnd();
}

int CalnCtrl::OnCommand(CmdEvent* event) {
    if (event->code != BN_CLICKED) return 0;
    if (event->id == kTodayId) {
        SetToday();
        tell(kDayPicked, first_selected());
    }
    for (const Stepper& stepper : kSteppers) {
        if (stepper.id != event->id) continue;
        (this->*stepper.step)();
        tell(stepper.code, {0, GetMonth(), GetYear()});
    }
    return 1;
}

void CalnCtrl::paint(HDC dc, const Drawing& drawing) {
    for (const CalnMonth& month : shown_months()) {
        if (!RectVisible(dc, &month.cell)) continue;
        drawing.Draw(IDDRI_CALN_HDR, dc, month.title);
        draw_text(dc, format(u"%d / %d", month.first.year, month.first.month), month.title,
                  IDDRI_CALN_HDR_TCOLOR, IDFTI_CLN_HDR);
        paint_grid(dc, drawing, month);
        paint_days(dc, drawing, month);
        drawing.Draw(IDDRI_CALN_BORDER, dc, month.cell);
    }
}

void CalnCtrl::paint_grid(HDC dc, const Drawing& drawing, const CalnMonth& month) const {
    const RECT& grid = month.grid;
    if (drawing.IsExist(IDDRI_CALN_GRIDLINE)) {
        const COLORREF colour = GetColorFromId(IDDRI_CALN_GRIDLINE);
        DrawRectLine(dc, &month.cell, colour, 1);
        DrawRectLine(dc, &grid, colour, 1);
        for (int i = 1; i < kDaysOfWeek; ++i) {
            const RECT cell = month.grid_cell(i, i);
            fill_rect(dc, {grid.left, cell.top, grid.right, cell.top + 1}, colour);
            fill_rect(dc, {cell.left, grid.top, cell.left + 1, grid.bottom}, colour);
        }
    }
    drawing.Draw(IDDRI_CALN_WEEK, dc,
                 {grid.left, grid.top, grid.right, month.grid_cell(0, 0).bottom});
    for (int weekday = 0; weekday < kDaysOfWeek; ++weekday) {
        const std::u16string& text = week_texts_[weekday];
        draw_text(dc, text.empty() ? LoadStringW(kWeekTextIds[weekday]) : text,
                  month.grid_cell(weekday, 0), heading_colour(drawing, weekday),
                  IDFTI_CLN_DAYOFWEEK);
    }
}

void CalnCtrl::paint_days(HDC dc, const Drawing& drawing, const CalnMonth& month) const {
    const CalnDay today = CalnDay::today();
    for (CalnDay day = month.first; day.day <= month.day_count(); ++day.day) {
        RECT cell = month.rect_of(day.day);
        ++cell.left, ++cell.top;
        const uint32_t plain = day_colour(month.weekday_of(day.day));
        uint32_t ink = plain;
        const auto mark = [&](bool applies, uint32_t face, uint32_t its_ink) {
            if (!applies) return;
            drawing.Draw(face, dc, cell);
            ink = drawing.IsExist(its_ink) ? its_ink : plain;
        };
        mark(IsHighlightDay(day.year, day.month, day.day), IDDRI_CALN_HIDAY,
             IDDRI_CALN_HIDAY_TCOLOR);
        mark(day == today, IDDRI_CALN_TODAY, IDDRI_CALN_TODAY_TCOLOR);
        const bool is_holiday = IsHoliday(day.year, day.month, day.day);
        if (is_holiday) ink = IDDRI_CALN_SUNDAY_TCOLOR;
        const bool is_selected = GetSelDays().contains(day);
        mark(is_selected, IDDRI_CALN_SELDAY, IDDRI_CALN_SELDAY_TCOLOR);
        // A selected holiday has the holidays' colour as its background. On the background of other
        // selected days, a number in that colour could not be read.
        if (is_selected && is_holiday)
            fill_rect(dc, cell, GetColorFromId(IDDRI_CALN_SUNDAY_TCOLOR));
        if (day == day_of_keys()) paint_focus(dc, cell);
        draw_text(dc, format(u"%d", day.day), cell, ink, IDFTI_CLN_DAY,
                  DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOCLIP);
    }
}

std::u16string CalnCtrl::Describe() const {
    std::u16string selected, highlighted, holidays;
    for (const CalnDay& day : GetSelDays())
        selected += format(u" %d/%d/%d", day.year, day.month, day.day);
    for (int day = 1; day <= 31; ++day) {
        if (IsHighlightDay(GetYear(), GetMonth(), day)) highlighted += format(u" %d", day);
        if (IsHoliday(GetYear(), GetMonth(), day)) holidays += format(u" %d", day);
    }
    return format(u"%d/%d\nselected%s\nhighlighted%s\nholidays%s", GetYear(), GetMonth(), selected,
                  highlighted, holidays);
}

}  // namespace zn
