#include "programs/setup/recording/holiday_set_panel.h"

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "common/time/utime.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/spin_ctrl.h"
#include "gui/controls/masked/date_picker.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/recording/holidays.h"

namespace zn {
namespace {

constexpr char16_t kFirst[] = u"IDC_HOLIDAY_FIRST", kRepeats[] = u"IDC_HOLIDAY_REPEATS",
                   kEvery[] = u"IDC_HOLIDAY_EVERY", kEnds[] = u"IDC_HOLIDAY_ENDS",
                   kTimes[] = u"IDC_HOLIDAY_TIMES", kLast[] = u"IDC_HOLIDAY_LAST",
                   kEverySpin[] = u"IDC_HOLIDAY_EVERY_SPIN",
                   kTimesSpin[] = u"IDC_HOLIDAY_TIMES_SPIN";
constexpr int kMostHolidays = 100, kMostTimes = 999, kMostDigits = 3, kNone = -1;

constexpr Choice kRepeatChoices[] = {{u"IDS_HOLIDAY_ONCE", kOnceOnly},
                                     {u"IDS_HOLIDAY_DAILY", kEveryDays},
                                     {u"IDS_HOLIDAY_WEEKLY", kEveryWeeks},
                                     {u"IDS_HOLIDAY_MONTHLY", kEveryMonths},
                                     {u"IDS_HOLIDAY_YEARLY", kEveryYears}};
constexpr Choice kEndChoices[] = {{u"IDS_HOLIDAY_NEVER", kNeverEnds},
                                  {u"IDS_HOLIDAY_AFTER_COUNT", kEndsAfterCount},
                                  {u"IDS_HOLIDAY_ON_DATE", kEndsOnDate}};
constexpr const char16_t* kUnits[] = {u"", u"IDS_HOLIDAY_DAYS", u"IDS_HOLIDAY_WEEKS",
                                      u"IDS_HOLIDAY_MONTHS", u"IDS_HOLIDAY_YEARS"};
// The noon of the date in a field, which is on the same day in other time zones, too.
uint64_t date_in(const SkinEngine& panel, ControlId id, uint64_t otherwise) {
    auto* const picker = panel.GetCtrl<DatePicker>(id);
    if (!picker) return otherwise;
    int year = 0, month = 0, day = 0;
    picker->GetDate(year, month, day);
    // Exactly 12 o'clock, even on a day on which the clocks change: the recorder compares the time
    // of each repetition with that of the last day.
    SYSTEMTIME noon{};
    noon.wYear = year;
    noon.wMonth = month;
    noon.wDay = day;
    noon.wHour = 12;
    utime time = 0;
    localstm_to_utime(noon, time, 1);
    return time;
}

int number_in(const SkinEngine& panel, ControlId id, int most) {
    int number = 0;
    panel.GetChildWndText(id, number);
    return std::clamp(number, 1, most);
}

}  // namespace

HolidaySetPanel::HolidaySetPanel(const cfgSET_HOLIDAY& holidays, const char16_t* date_format)
    : OkCancelPanel(u"IDP_HOLIDAY_SET"),
      holidays_(holidays),
      times_{.date = date_format},
      list_(
          *this, *this, holidays_.items,
          {u"IDC_HOLIDAY_LIST",
           u"IDC_HOLIDAY_ADD",
           u"IDC_HOLIDAY_CHANGE",
           u"IDC_HOLIDAY_DELETE",
           {{u"IDS_HOLIDAY_FIRST", 110}, {u"IDS_HOLIDAY_REPEATS", 140}, {u"IDS_HOLIDAY_ENDS", 130}},
           kMostHolidays},
          kNone) {}

void HolidaySetPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    list_.prepare();
    fill_choices(*this, kRepeats, kRepeatChoices);
    fill_choices(*this, kEnds, kEndChoices);
    for (const auto& [edit, spin_id] : {std::pair(kEvery, kEverySpin), {kTimes, kTimesSpin}}) {
        auto* const spin = GetCtrl<SpinCtrl>(spin_id);
        if (!spin || !GetWndItem(edit)) continue;
        spin->SetRange(1, kMostTimes);
        spin->SetBuddyWnd(GetWndItem(edit)->m_hWnd);
    }
    for (const char16_t* const id : {kFirst, kLast}) {
        if (auto* const picker = GetCtrl<DatePicker>(id))
            picker->SetDateFormat(times_.date.c_str());
    }
    list_.show();
}

int HolidaySetPanel::OnCommand(CmdEvent* event) {
    if (list_.OnCommand(*event)) return 1;
    if (event->code == CBN_SELCHANGE) enable_fields();
    return OkCancelPanel::OnCommand(event);
}

void HolidaySetPanel::OnOK() {
    if (list_.take_over()) OkCancelPanel::OnOK();
}

int HolidaySetPanel::OnNotify(NotifyEvent* event) {
    list_.OnNotify(*event);
    return OkCancelPanel::OnNotify(event);
}

EntryRow HolidaySetPanel::row_of(int, const Holiday& holiday) const {
    return {times_.date_of(holiday.utStart), repeats_text(holiday), end_text(holiday, times_)};
}

void HolidaySetPanel::begin_entry(Holiday& holiday) const {
    holiday.utStart = holiday.utEnd = CalnDay::today().midnight();
    holiday.uRotateInterval = 1;
}

void HolidaySetPanel::show_entry(const Holiday& holiday) {
    if (auto* const first = GetCtrl<DatePicker>(kFirst))
        first->SetDate(static_cast<utime>(holiday.utStart));
    if (auto* const last = GetCtrl<DatePicker>(kLast))
        last->SetDate(static_cast<utime>(holiday.utEnd ? holiday.utEnd : holiday.utStart));
    choose(*this, kRepeats, holiday.uRotateType);
    choose(*this, kEnds, holiday.uRangeType);
    show_number(*this, kEvery, std::max<int>(holiday.uRotateInterval, 1), kMostDigits);
    show_number(*this, kTimes, holiday.uCount + 1, kMostDigits);
    enable_fields();
}

void HolidaySetPanel::read_entry(Holiday& holiday) const {
    holiday = {};
    holiday.utDate = holiday.utStart = date_in(*this, kFirst, 0);
    holiday.uRotateType = static_cast<uint16_t>(chosen(*this, kRepeats, kOnceOnly));
    if (holiday.uRotateType == kOnceOnly) return;
    holiday.uRotateInterval = static_cast<uint16_t>(number_in(*this, kEvery, kMostTimes));
    holiday.uRangeType = static_cast<uint16_t>(chosen(*this, kEnds, kNeverEnds));
    // The record counts only the repetitions, without the first day.
    if (holiday.uRangeType == kEndsAfterCount)
        holiday.uCount = static_cast<uint16_t>(number_in(*this, kTimes, kMostTimes) - 1);
    if (holiday.uRangeType == kEndsOnDate) holiday.utEnd = date_in(*this, kLast, holiday.utStart);
}

std::u16string HolidaySetPanel::refusal(const Holiday& holiday, int) const {
    const bool ends = holiday.uRangeType == kEndsOnDate;
    return ends && holiday.utEnd < holiday.utStart ? u"IDS_HOLIDAY_BACKWARD" : u"";
}

void HolidaySetPanel::enable_fields() {
    const int repeats = chosen(*this, kRepeats, kOnceOnly), ends = chosen(*this, kEnds, kNeverEnds);
    for (const char16_t* const id : {kEvery, kEverySpin, kEnds})
        enable_ctrl(*this, id, repeats != kOnceOnly);
    for (const char16_t* const id : {kTimes, kTimesSpin})
        enable_ctrl(*this, id, repeats != kOnceOnly && ends == kEndsAfterCount);
    enable_ctrl(*this, kLast, repeats != kOnceOnly && ends == kEndsOnDate);
    SetChildWndText(u"IDC_HOLIDAY_UNIT", repeats == kOnceOnly ? u"" : LoadStringW(kUnits[repeats]));
}

}  // namespace zn
