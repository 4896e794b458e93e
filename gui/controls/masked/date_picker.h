// A date in three fields, perhaps with its weekday, and a button that drops a calendar down. The
// days that are marked here show in that calendar. The picker notifies its parent with tagNMCaln.
#pragma once

#include "gui/controls/calendar/caln_ctrl.h"
#include "gui/controls/masked/number_picker.h"

namespace zn {

class DatePicker : public NumberPicker, public MarkedDays {
 public:
    // The user has confirmed a date: by Enter, in the calendar, or by leaving the picker, if
    // SetKillFocusUpdate is on.
    static constexpr int32_t kChanged = -98;
    static constexpr int32_t kDroppedDown = -97;
    static constexpr int32_t kYearStepped = -96, kMonthStepped = -95;  // in the calendar

    DatePicker() : NumberPicker(kCtrlDatePicker) {}

    // Takes a pattern such as "DD/MM/YYYY", and then shows today. A pattern that lacks one of the
    // three parts is ignored.
    void SetDateFormat(const char16_t* pattern);
    void SetWeekText(int weekday, const char16_t* text);  // a CalnWeek
    int SetTodayText(const char16_t* text);
    // With `on`, the date is confirmed when the user leaves the picker, as by Enter.
    void SetKillFocusUpdate(int on) { confirms_on_leaving_ = on; }

    void SetDate(int year, int month, int day);
    void SetDate(utime time);
    void SetToday();
    // Each getter also corrects what its field shows: in April, day 31 becomes 30. Years go from
    // 1900 to 3000.
    int GetYear() { return settle(year_field_); }
    int GetMonth() { return settle(month_field_); }
    int GetDay() { return settle(day_field_); }
    void GetDate(int& year, int& month, int& day);
    // Changes the date of `time`, and keeps its local time of day. If `time` is 0, it becomes
    // midnight of the picker's date.
    void GetDate(utime& time);
    int GetDayOfWeek();

    CalnCtrl* GetCalnCtrl() const;  // null unless it is dropped down

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnSize(SizeEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    Limits limits_of(int field) const override;
    void confirm() override;
    void on_change() override;
    bool may_still_exist(int field) const;
    void OnEditNotify(int item, uint32_t code) override;
    void OnDropBtn();
    Param OnBuddyNotify(Param, Param record);
    void show_weekday();
    void tell(int32_t code, CalnDay day);

    int year_field_ = 0, month_field_ = 1, day_field_ = 2;
    std::array<std::u16string, kDaysOfWeek> week_texts_;
    std::u16string today_text_;
    HWND calendar_ = nullptr;
    bool confirms_on_leaving_ = false;
};

}  // namespace zn
