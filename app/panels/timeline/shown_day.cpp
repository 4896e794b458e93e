#include "app/panels/timeline/shown_day.h"

#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/caln_panel.h"
#include "app/panels/timeline/time_panel.h"
#include "app/panels/timeline/tmln_panel.h"
#include "common/time/utime.h"
#include "gui/controls/calendar/days.h"

namespace zn {

utime midnight_of(utime time) { return CalnDay::of(time).midnight(); }

utime shown_day() { return GetTmlnPanel() ? GetTmlnPanel()->GetCurDate() : 0; }

void show_day(utime time) {
    if (CalnPanel* const calendar = GetCalnPanel()) calendar->SetCurDate(time);
    if (TimePanel* const picker = GetTimePanel()) picker->SetCurDate(time);
    if (TmlnPanel* const timeline = GetTmlnPanel()) timeline->SetCurDate(time);
}

void choose_day(utime time) {
    const CalnDay day = CalnDay::of(time);
    const bool same_month = CalnDay::of(shown_day()).months_later(0) == day.months_later(0);
    show_day(time);
    SendCmd(kCmdRefreshTimeline);
    if (!same_month) SendCmd(kCmdRefreshMonth, day.year, day.month);
}

bool may_move() {
    const AppSts& status = *GetAppSts();
    return !status.IsSearching() && (!status.IsPlaying() || status.IsMoveFrame());
}

void mark_recorded_days(MarkedDays& calendar, const PKB_REC_DAY_RSP& month) {
    const CalnDay first = CalnDay::of(month.range.from);
    for (int day = first.day; day <= GetDayCount(first.year, first.month); ++day) {
        if (month.days[day - first.day]) {
            calendar.SetHighlightDay(first.year, first.month, day);
        } else {
            calendar.RemHighlightDay(first.year, first.month, day);
        }
    }
}

}  // namespace zn
