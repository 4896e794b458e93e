#include "app/panels/timeline/time_panel.h"

#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/shown_day.h"
#include "app/panels/timeline/tmln_panel.h"
#include "common/time/utime.h"
#include "gui/controls/masked/date_picker.h"
#include "gui/controls/masked/time_picker.h"

namespace zn {
namespace {

constexpr char16_t kDate[] = u"IDC_TMLN_DATE", kTime[] = u"IDC_TMLN_TIME";

// Whether the user has left the date picker with another day than the timeline's.
bool has_new_date(const SkinEngine& panel) {
    auto* const date = panel.GetCtrl<DatePicker>(kDate);
    if (!date || !shown_day() || date->IsChild(CWnd::GetFocus())) return false;
    utime typed = 0;
    date->GetDate(typed);
    return !same_day(typed, shown_day());
}

}  // namespace

TimePanel* GetTimePanel() { return find_panel<TimePanel>(u"IDP_TIME"); }

void TimePanel::SetDateFormat(const char16_t* pattern) {
    auto* const picker = GetCtrl<DatePicker>(kDate);
    if (!picker) return;
    utime shown = 0;
    picker->GetDate(shown);
    picker->SetDateFormat(pattern);
    picker->SetDate(shown);
}

void TimePanel::SetCurDate(utime time) {
    if (auto* const picker = GetCtrl<DatePicker>(kDate)) picker->SetDate(time);
}

void TimePanel::SetCurTime(utime time) {
    typed_ = false;
    if (auto* const picker = GetCtrl<TimePicker>(kTime)) picker->SetTime(time);
}

void TimePanel::SetRecDay(const PKB_REC_DAY_RSP& days) {
    if (auto* const picker = GetCtrl<DatePicker>(kDate)) mark_recorded_days(*picker, days);
}

void TimePanel::RemAllRecDay() {
    if (auto* const picker = GetCtrl<DatePicker>(kDate)) picker->RemAllHighlightDays();
}

void TimePanel::onIdleUpdUI() {
    for (const char16_t* picker : {kDate, kTime}) enable_ctrl(*this, picker, may_move());
    const bool new_date = has_new_date(*this);
    if (!(typed_ || new_date) || GetCtrl<TimePicker>(kTime)->IsChild(GetFocus())) return;
    // The user may have ended his typing by pressing a button on the screen. This waits until he
    // releases it: going to the time now would disable that button, and his click would be lost.
    // But with a new date it does not wait, because a lost click is better than to play or export
    // the wrong day.
    if (GetCapture() && !new_date) return;
    if (GetAppSts()->is_idle()) {
        go();
    } else if (new_date) {
        SetCurDate(shown_day());
    }
    typed_ = false;
}

const MessageMap* TimePanel::GetMessageMap() const {
    static const MessageMap map{
        Panel::GetMessageMap(),
        {
            on_notify(DatePicker::kChanged, kDate, &TimePanel::OnDateChanged),
            on_notify(DatePicker::kMonthStepped, kDate, &TimePanel::OnMonthStepped),
            on_notify(DatePicker::kYearStepped, kDate, &TimePanel::OnMonthStepped),
            on_notify(TimePicker::kChanged, kTime, &TimePanel::OnTimeChanged),
        }};
    return &map;
}

void TimePanel::OnDateChanged(NMHDR* notice, Param*) {
    const auto& typed = *reinterpret_cast<const tagNMCaln*>(notice);
    if (may_move()) choose_day(CalnDay{typed.day, typed.month, typed.year}.midnight());
}

void TimePanel::OnMonthStepped(NMHDR* notice, Param*) {
    const auto& shown = *reinterpret_cast<const tagNMCaln*>(notice);
    SendCmd(kCmdRefreshMonth, shown.year, shown.month);
}

// When the user goes on to the next field, this moves the timeline's cursor, but doesn't ask for
// pictures yet: a go-to for the hour alone would end at the next recording, whose time would then
// replace what is being typed.
void TimePanel::OnTimeChanged(NMHDR* notice, Param*) {
    const auto& change = *reinterpret_cast<const tagNMTime*>(notice);
    if (!change.left_field) return go(change.back);
    TmlnPanel* const timeline = GetTmlnPanel();
    if (!timeline || !may_move()) return;
    utime time = shown_day();
    GetCtrl<TimePicker>(kTime)->GetTime(time);
    timeline->SetCurTime(time);
    typed_ = true;
}

// Goes to the typed time on the date that stands beside it. That date may have been typed, too, and
// not confirmed.
void TimePanel::go(bool back) {
    typed_ = false;
    TmlnPanel* const timeline = GetTmlnPanel();
    if (!timeline) return;
    utime time = shown_day();
    if (auto* const date = GetCtrl<DatePicker>(kDate)) date->GetDate(time);
    GetCtrl<TimePicker>(kTime)->GetTime(time);
    // With `back`, the last picture up to that time is looked for, so the whole second must count.
    timeline->Jump(back ? time + kSecond - 1 : time, back);
}

}  // namespace zn
