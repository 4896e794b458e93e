#include "gui/controls/masked/date_picker.h"

#include <algorithm>

#include "common/time/utime.h"
#include "gui/controls/buttons/button.h"
#include "gui/controls/fields/edit.h"
#include "gui/engine/drawings/fonts.h"

namespace zn {
namespace {

constexpr uint32_t kDropButtonId = 10;
constexpr SIZE kCalendarSize{200, 180};
constexpr int kFirstYear = 1900, kLastYear = 3000;

// The picker's skin holds the drawings of its calendar.
constexpr std::pair<uint32_t, uint32_t> kCalendarDrawings[] = {
    {IDCDR_DTP_CALN, 0},
    {IDCDR_DTP_CALN_PREVMONTH_BTN, IDCDR_CALN_PREVMONTH_BTN},
    {IDCDR_DTP_CALN_NEXTMONTH_BTN, IDCDR_CALN_NEXTMONTH_BTN},
    {IDCDR_DTP_CALN_PREVYEAR_BTN, IDCDR_CALN_PREVYEAR_BTN},
    {IDCDR_DTP_CALN_NEXTYEAR_BTN, IDCDR_CALN_NEXTYEAR_BTN},
    {IDCDR_DTP_CALN_TODAY_BTN, IDCDR_CALN_TODAY_BTN},
};

}  // namespace

const MessageMap* DatePicker::GetMessageMap() const {
    static const MessageMap map{NumberPicker::GetMessageMap(),
                                {on_command(kDropButtonId, &DatePicker::OnDropBtn),
                                 on_message(kMsgBuddyNotify, &DatePicker::OnBuddyNotify)}};
    return &map;
}

void DatePicker::OnInit(InitEvent* event) {
    NumberPicker::OnInit(event);
    auto* const button = new Button;
    button->Create(u"", WS_VISIBLE, {}, this, kDropButtonId);
    button->SetDrawing(GetDrawing(kDrawOwn, IDCDR_DTP_DROPBTN));
    button->EnableWindow(IsEnableWnd());
    AddWnd(button);
    SetDateFormat(u"YYYY/MM/DD");
}

void DatePicker::OnRelease(ReleaseEvent* event) {
    destroy_window(calendar_);
    NumberPicker::OnRelease(event);
}

void DatePicker::OnSize(SizeEvent* event) {
    SetOffset(0, event->height);
    NumberPicker::OnSize(event);
    if (CWnd* const button = GetWndItem(kDropButtonId))
        button->MoveWindow({event->width - event->height, 0, event->width, event->height});
}

// ---- The date

void DatePicker::SetDateFormat(const char16_t* pattern) {
    std::u16string mask = pattern ? pattern : u"";
    const size_t year = mask.find(u"YYYY"), month = mask.find(u"MM"), day = mask.find(u"DD");
    if (year == mask.npos || month == mask.npos || day == mask.npos) return;
    mask.replace(year, 4, u"####").replace(month, 2, u"##").replace(day, 2, u"##");
    if (!IsStyle(date_picker_style::kNoDayOfWeek)) mask += u" ( )";
    year_field_ = (year > month) + (year > day);
    month_field_ = (month > year) + (month > day);
    day_field_ = (day > year) + (day > month);
    SetFormat(mask.c_str(), u'#', kDigits);
    SetToday();
}

DatePicker::Limits DatePicker::limits_of(int field) const {
    if (field == year_field_) return {kFirstYear, kLastYear, 4};
    if (field == month_field_) return {1, 12, 2};
    return {1, GetDayCount(value_of(year_field_), value_of(month_field_)), 2};
}

void DatePicker::SetDate(int year, int month, int day) {
    set_value(year_field_, year);
    set_value(month_field_, month);
    set_value(day_field_, day);
}

void DatePicker::SetDate(utime time) {
    const CalnDay day = CalnDay::of(time);
    SetDate(day.year, day.month, day.day);
}

void DatePicker::SetToday() {
    const CalnDay day = CalnDay::today();
    SetDate(day.year, day.month, day.day);
}

void DatePicker::GetDate(int& year, int& month, int& day) {
    year = GetYear();
    month = GetMonth();
    day = GetDay();
}

void DatePicker::GetDate(utime& time) {
    SYSTEMTIME local{};
    if (time != 0) utime_to_localstm(time, local);
    local.wYear = GetYear(), local.wMonth = GetMonth(), local.wDay = GetDay();
    local.wDayOfWeek = GetDayOfWeek();
    localstm_to_utime(local, time, 1);
}

int DatePicker::GetDayOfWeek() {
    return zn::GetDayOfWeek(value_of(year_field_), value_of(month_field_), value_of(day_field_));
}

void DatePicker::SetWeekText(int weekday, const char16_t* text) {
    if (!text || !element_at(week_texts_, weekday)) return;
    week_texts_[weekday] = text;
    show_weekday();
}

int DatePicker::SetTodayText(const char16_t* text) {
    return text && *text && (today_text_ = text, true);
}

void DatePicker::show_weekday() {
    const std::u16string& text = week_texts_[GetDayOfWeek()];
    if (text.empty() || IsStyle(date_picker_style::kNoDayOfWeek)) return;
    SetNonFieldText(GetNonFieldCount() - 1, (u" (" + text + u")").c_str());
}

// ---- Typing

// The 31st may be typed before its month, and the 29th of February before its year.
bool DatePicker::may_still_exist(int field) const {
    const int day = field_number(field, 0);
    return field == day_field_ && field < std::max(month_field_, year_field_) && day > 0 &&
           day <= 31;
}

void DatePicker::OnEditNotify(int item, uint32_t code) {
    const int field = Index2Field(item);
    if (code == EN_UPDATE) {
        // A year passes through small numbers as it is typed.
        if (!is_setting() && !may_still_exist(field))
            check_typing(field, field == year_field_ ? 0 : 1);
        show_weekday();
    } else if (code == EN_KILLFOCUS) {
        const bool goes_on = field_of(focus_window()) >= 0;
        if (!goes_on) settle(day_field_);
        if (!goes_on || !may_still_exist(field)) settle(field);
        if (!goes_on && confirms_on_leaving_) confirm();
    }
}

void DatePicker::confirm() {
    CalnDay day;
    GetDate(day.year, day.month, day.day);
    tell(kChanged, day);
}

void DatePicker::tell(int32_t code, CalnDay day) {
    tagNMCaln record{{nullptr, 0, code}, day.year, day.month, day.day};
    SendNotify(&record.hdr);
}

// ---- The calendar

CalnCtrl* DatePicker::GetCalnCtrl() const {
    return dynamic_cast<CalnCtrl*>(FromHandlePermanent(calendar_));
}

void DatePicker::on_change() {
    if (CalnCtrl* const calendar = GetCalnCtrl()) calendar->take_marks_of(*this);
}

void DatePicker::OnDropBtn() {
    if (GetCalnCtrl()) return PostDestroyDropWnd();
    const RECT anchor = window_rect(m_hWnd);
    const CRect place({anchor.right - kCalendarSize.cx, anchor.bottom}, kCalendarSize);
    auto calendar = std::make_unique<CalnCtrl>();
    for (const auto& [own, its] : kCalendarDrawings)
        calendar->SetDrawing(GetDrawing(kDrawOwn, own), its);
    calendar->SetWndFont(DuplicateFont(GetFontFromId(IDFTI_DTP_CALNCTRL)));
    if (!calendar->Create(WS_POPUP | calendar_style::kHeader | calendar_style::kToday, place, this,
                          0))
        return;
    calendar_ = calendar->m_hWnd;
    calendar->SetBuddyWnd(m_hWnd, 0);
    for (int weekday = 0; weekday < kDaysOfWeek; ++weekday)
        calendar->SetWeekText(weekday, week_texts_[weekday].c_str());
    calendar->SetTodayText(today_text_.c_str());
    calendar->take_marks_of(*this);

    CalnDay day;
    GetDate(day.year, day.month, day.day);
    calendar->SetDate(day.year, day.month);
    calendar->SetSelDay(day.year, day.month, day.day);
    ShowDropWnd(calendar.release(), place, &anchor);
    tell(kDroppedDown, day);
}

Param DatePicker::OnBuddyNotify(Param, Param record) {
    const auto& told = record_of<tagNMCaln>(record);
    if (told.hdr.code != CalnCtrl::kDayPicked)
        return tell(told.hdr.code, {0, told.month, told.year}), 0;
    SetDate(told.year, told.month, told.day);
    PostDestroyDropWnd();
    return confirm(), 0;
}

}  // namespace zn
