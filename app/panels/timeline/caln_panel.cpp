#include "app/panels/timeline/caln_panel.h"

#include <utility>

#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/shown_day.h"
#include "common/time/utime.h"
#include "gui/controls/calendar/caln_ctrl.h"

namespace zn {
namespace {

constexpr char16_t kCalendar[] = u"IDC_CALN";

}  // namespace

CalnPanel* GetCalnPanel() { return find_panel<CalnPanel>(u"IDP_CALN"); }

CalnCtrl* CalnPanel::GetCalnCtrl() const { return GetCtrl<CalnCtrl>(kCalendar); }

void CalnPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    if (CalnCtrl* const calendar = GetCalnCtrl()) calendar->SetToday();
}

int CalnPanel::GetCurDate(utime& time) const {
    CalnDay day;
    if (!GetCalnCtrl() || !GetCalnCtrl()->GetSelDay(&day.year, &day.month, &day.day)) return 0;
    if (time == 0) return time = day.midnight(), 1;
    SYSTEMTIME local = utime_to_localstm(time);
    local.wYear = day.year, local.wMonth = day.month, local.wDay = day.day;
    localstm_to_utime(local, time, 1);
    return 1;
}

void CalnPanel::SetCurDate(utime time) {
    CalnCtrl* const calendar = GetCalnCtrl();
    if (!calendar) return;
    calendar->SetDate(time);
    calendar->SetSelDay(time);
}

void CalnPanel::SetRecDay(const PKB_REC_DAY_RSP& days) {
    if (CalnCtrl* const calendar = GetCalnCtrl()) mark_recorded_days(*calendar, days);
}

void CalnPanel::RemAllRecDay() {
    if (CalnCtrl* const calendar = GetCalnCtrl()) calendar->RemAllHighlightDays();
}

void CalnPanel::onIdleUpdUI() {
    enable_ctrl(*this, kCalendar, may_move());
    const utime today = CalnDay::today().midnight();
    if (std::exchange(today_, today) != today && GetCalnCtrl()) GetCalnCtrl()->Invalidate();
}

const MessageMap* CalnPanel::GetMessageMap() const {
    static const MessageMap map{
        Panel::GetMessageMap(),
        {
            on_notify(CalnCtrl::kDayPicked, kCalendar, &CalnPanel::OnDayPicked),
            on_notify(CalnCtrl::kMonthStepped, kCalendar, &CalnPanel::OnMonthStepped),
            on_notify(CalnCtrl::kYearStepped, kCalendar, &CalnPanel::OnMonthStepped),
        }};
    return &map;
}

void CalnPanel::OnDayPicked(NMHDR* notice, Param*) {
    const auto& picked = *reinterpret_cast<const tagNMCaln*>(notice);
    choose_day(CalnDay{picked.day, picked.month, picked.year}.midnight());
}

void CalnPanel::OnMonthStepped(NMHDR* notice, Param*) {
    const auto& shown = *reinterpret_cast<const tagNMCaln*>(notice);
    SendCmd(kCmdRefreshMonth, shown.year, shown.month);
}

}  // namespace zn
