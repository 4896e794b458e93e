#include "programs/setup/recording/holiday_set_panel.h"

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "common/time/utime.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/spin_ctrl.h"
#include "gui/controls/lists/columns.h"
#include "gui/controls/lists/list_ctrl.h"
#include "gui/controls/masked/date_picker.h"
#include "programs/setup/page/entry_list.h"
#include "programs/setup/recording/holidays.h"

namespace zn {
namespace {

constexpr char16_t kList[] = u"IDC_HOLIDAY_LIST", kFirst[] = u"IDC_HOLIDAY_FIRST",
                   kRepeats[] = u"IDC_HOLIDAY_REPEATS", kEvery[] = u"IDC_HOLIDAY_EVERY",
                   kEnds[] = u"IDC_HOLIDAY_ENDS", kTimes[] = u"IDC_HOLIDAY_TIMES",
                   kLast[] = u"IDC_HOLIDAY_LAST", kEverySpin[] = u"IDC_HOLIDAY_EVERY_SPIN",
                   kTimesSpin[] = u"IDC_HOLIDAY_TIMES_SPIN";
constexpr int kMostHolidays = 100, kMostTimes = 999;
constexpr uint32_t kMsgRowChosen = WM_USER + 2001;

constexpr Choice kRepeatChoices[] = {{u"IDS_HOLIDAY_ONCE", kOnce},
                                     {u"IDS_HOLIDAY_DAILY", kEveryDays},
                                     {u"IDS_HOLIDAY_WEEKLY", kEveryWeeks},
                                     {u"IDS_HOLIDAY_MONTHLY", kEveryMonths},
                                     {u"IDS_HOLIDAY_YEARLY", kEveryYears}};
constexpr Choice kEndChoices[] = {{u"IDS_HOLIDAY_NEVER", kNeverEnds},
                                  {u"IDS_HOLIDAY_AFTER_COUNT", kEndsAfterCount},
                                  {u"IDS_HOLIDAY_ON_DATE", kEndsOnDate}};
constexpr const char16_t* kUnits[] = {u"", u"IDS_HOLIDAY_DAYS", u"IDS_HOLIDAY_WEEKS",
                                      u"IDS_HOLIDAY_MONTHS", u"IDS_HOLIDAY_YEARS"};
constexpr ListColumn kColumns[] = {
    {u"IDS_HOLIDAY_FIRST", 110}, {u"IDS_HOLIDAY_REPEATS", 140}, {u"IDS_HOLIDAY_ENDS", 130}};

cfgSET_HOLIDAY_ITEM new_holiday() {
    const uint64_t today = CalnDay::today().midnight();
    return {.utStart = today, .utEnd = today, .uRotateInterval = 1};
}

// Its noon, which is on the same day in other time zones, too.
uint64_t date_in(const SkinEngine& panel, ControlId id, uint64_t otherwise) {
    auto* const picker = panel.GetCtrl<DatePicker>(id);
    if (!picker) return otherwise;
    int year = 0, month = 0, day = 0;
    picker->GetDate(year, month, day);
    return CalnDay{day, month, year}.midnight() + 12 * kHour;
}

int number_in(const SkinEngine& panel, ControlId id, int most) {
    int number = 0;
    panel.GetChildWndText(id, number);
    return std::clamp(number, 1, most);
}

}  // namespace

const MessageMap* HolidaySetPanel::GetMessageMap() const {
    using P = HolidaySetPanel;
    static const MessageMap map{OkCancelPanel::GetMessageMap(),
                                {
                                    on_notify(LVN_ITEMCHANGED, kList, &P::OnRow),
                                    on_message(kMsgRowChosen, &P::OnRowChosen),
                                    on_command(u"IDC_HOLIDAY_ADD", &P::OnAdd),
                                    on_command(u"IDC_HOLIDAY_CHANGE", &P::OnChange),
                                    on_command(u"IDC_HOLIDAY_DELETE", &P::OnDelete),
                                }};
    return &map;
}

void HolidaySetPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    add_columns(*this, kList, kColumns);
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
            picker->SetDateFormat(date_format_.c_str());
    }
    refill();
    show(new_holiday());
}

void HolidaySetPanel::refill() {
    auto* const list = GetCtrl<ListCtrl>(kList);
    if (!list) return;
    refilling_ = true;
    list->DeleteAllItems();
    for (const cfgSET_HOLIDAY_ITEM& holiday : holidays_.items) {
        const int row = list->InsertItem(list->GetItemCount(),
                                         date_text(holiday.utStart, date_format_.c_str()).c_str());
        list->SetItemText(row, 1, repeats_text(holiday).c_str());
        list->SetItemText(row, 2, end_text(holiday, date_format_.c_str()).c_str());
    }
    constexpr uint32_t kChosen = LVIS_SELECTED | LVIS_FOCUSED;
    if (selected_ >= 0) {
        list->SetItemState(selected_, kChosen, kChosen);
        list->EnsureVisible(selected_);
    }
    refilling_ = false;
    enable_fields();
}

void HolidaySetPanel::show(const cfgSET_HOLIDAY_ITEM& holiday) {
    if (auto* const first = GetCtrl<DatePicker>(kFirst))
        first->SetDate(static_cast<utime>(holiday.utStart));
    if (auto* const last = GetCtrl<DatePicker>(kLast))
        last->SetDate(static_cast<utime>(holiday.utEnd ? holiday.utEnd : holiday.utStart));
    choose(*this, kRepeats, holiday.uRotateType);
    choose(*this, kEnds, holiday.uRangeType);
    SetChildWndText(kEvery, std::max<int>(holiday.uRotateInterval, 1));
    SetChildWndText(kTimes, holiday.uCount + 1);
    enable_fields();
    shown_ = read();
}

void HolidaySetPanel::show_selected() {
    show(selected_ < 0 ? new_holiday() : holidays_.items[selected_]);
}

bool HolidaySetPanel::take_over() {
    const cfgSET_HOLIDAY_ITEM typed = read();
    if (typed == shown_) return true;
    if (typed.uRangeType == kEndsOnDate && typed.utEnd < typed.utStart)
        return warn(u"IDS_HOLIDAY_BACKWARD"), false;
    if (selected_ >= 0) {
        holidays_.items[selected_] = typed;
    } else if (holidays_.items.size() < kMostHolidays) {
        holidays_.items.push_back(typed);
    }
    shown_ = typed;
    return true;
}

cfgSET_HOLIDAY_ITEM HolidaySetPanel::read() const {
    cfgSET_HOLIDAY_ITEM holiday;
    holiday.utDate = holiday.utStart = date_in(*this, kFirst, 0);
    holiday.uRotateType = static_cast<uint16_t>(chosen(*this, kRepeats, kOnce));
    if (holiday.uRotateType == kOnce) return holiday;
    holiday.uRotateInterval = static_cast<uint16_t>(number_in(*this, kEvery, kMostTimes));
    holiday.uRangeType = static_cast<uint16_t>(chosen(*this, kEnds, kNeverEnds));
    // The first day is no repetition.
    if (holiday.uRangeType == kEndsAfterCount)
        holiday.uCount = static_cast<uint16_t>(number_in(*this, kTimes, kMostTimes) - 1);
    if (holiday.uRangeType == kEndsOnDate) holiday.utEnd = date_in(*this, kLast, holiday.utStart);
    return holiday;
}

void HolidaySetPanel::enable_fields() {
    const int repeats = chosen(*this, kRepeats, kOnce), ends = chosen(*this, kEnds, kNeverEnds);
    for (const char16_t* const id : {kEvery, kEverySpin, kEnds})
        enable_ctrl(*this, id, repeats != kOnce);
    for (const char16_t* const id : {kTimes, kTimesSpin})
        enable_ctrl(*this, id, repeats != kOnce && ends == kEndsAfterCount);
    enable_ctrl(*this, kLast, repeats != kOnce && ends == kEndsOnDate);
    SetChildWndText(u"IDC_HOLIDAY_UNIT", repeats == kOnce ? u"" : LoadStringW(kUnits[repeats]));
    for (const char16_t* const button : {u"IDC_HOLIDAY_CHANGE", u"IDC_HOLIDAY_DELETE"})
        enable_ctrl(*this, button, selected_ >= 0);
}

int HolidaySetPanel::OnCommand(CmdEvent* event) {
    if (event->code == BN_CLICKED && event->id == Id(u"IDC_OK") && !take_over()) return 1;
    if (event->code == CBN_SELCHANGE) enable_fields();
    return OkCancelPanel::OnCommand(event);
}

void HolidaySetPanel::OnRow(NMHDR* change, Param*) {
    // The list is still at it, and no box may open amid this.
    if (!refilling_ && newly_selected(change, selected_)) PostMessage(kMsgRowChosen);
}

void HolidaySetPanel::OnRowChosen() {
    const auto* const list = GetCtrl<ListCtrl>(kList);
    const int row = list ? list->GetNextItem(-1, LVIS_SELECTED) : -1;
    if (row == selected_) return;
    if (take_over()) selected_ = row;
    refill();
    if (selected_ == row) show_selected();
}

void HolidaySetPanel::OnAdd() {
    if (holidays_.items.size() >= kMostHolidays) return;
    selected_ = -1;
    shown_ = {};
    if (!take_over()) return;
    selected_ = holidays_.items.size() - 1;
    refill();
}

void HolidaySetPanel::OnChange() {
    if (selected_ >= 0 && take_over()) refill();
}

void HolidaySetPanel::OnDelete() {
    if (selected_ < 0) return;
    holidays_.items.erase(selected_);
    selected_ = std::min(selected_, holidays_.items.size() - 1);
    refill();
    show_selected();
}

}  // namespace zn
