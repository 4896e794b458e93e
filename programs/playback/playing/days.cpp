#include "programs/playback/playing/days.h"

#include <utility>

#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/caln_panel.h"
#include "app/panels/timeline/evt_panel.h"
#include "app/panels/timeline/shown_day.h"
#include "app/panels/timeline/time_panel.h"
#include "app/panels/timeline/tmln_panel.h"
#include "gui/controls/calendar/caln_ctrl.h"
#include "gui/controls/hours/tmln_ctrl.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/frame/recorders.h"
#include "programs/playback/pages/search_page.h"
#include "programs/playback/pages/side_panels.h"
#include "programs/playback/playing/player.h"

namespace zn {
namespace {

// The current recorder's session; null until the window shows that recorder.
ZnSession* shown_session() { return GetAppSts()->IsMdCon() ? current_session() : nullptr; }

utime today() { return CalnDay::today().midnight(); }

void remove_marks() {
    if (CalnPanel* const calendar = GetCalnPanel()) calendar->RemAllRecDay();
    if (TimePanel* const picker = GetTimePanel()) picker->RemAllRecDay();
}

}  // namespace

void Days::begin(bool on_first_day) {
    seeks_first_day_ = on_first_day;
    refresh_month();
    ReqTmln(kRewind);
}

void Days::end() {
    awaited_ = 0;
    GetAppSts()->SetReqTmln(0);
    drop_timeline();
    remove_marks();
    period_ = {};
    show_period();
}

void Days::forget() {
    drop_timeline();
    forgotten_ = true;
    if (TmlnCtrl* const control = GetTmlnPanel() ? GetTmlnPanel()->GetTmlnCtrl() : nullptr) {
        control->SetThumbRange(0, 0);
        control->RemAllBmks();
    }
}

void Days::drop_timeline() {
    timeline_.reset();
    if (TmlnPanel* const panel = GetTmlnPanel()) panel->RemAllTimeline();
    if (EvtPanel* const events = GetEvtPanel()) events->RemAllEvent();
}

// ---- Requests

bool Days::ask_for_timeline() {
    if (!shown_session() || !shown_day()) return false;
    RecordedDay day;
    day.set_day(shown_day());
    if (!shown_session()->GetTmln(visible_cameras(*current_ctx()), day.start(), day.last()))
        return false;
    ++awaited_;
    return true;
}

bool Days::ReqTmln(Cursor cursor) {
    if (!ask_for_timeline()) return false;
    frame_.player().StopPlb();
    cursor_ = cursor;
    GetAppSts()->SetReqTmln(1);
    return true;
}

void Days::ReqRecDay(int year, int month) {
    if (!shown_session()) return;
    const CalnDay first{1, month, year};
    shown_session()->GetRecDay(visible_cameras(*current_ctx()), first.midnight(),
                               first.months_later(1).midnight() - 1);
}

void Days::refresh_month() {
    if (!shown_session() || !shown_day()) return;
    const CalnDay day = CalnDay::of(shown_day());
    ReqRecDay(day.year, day.month);
    // The user may have turned to another month.
    int year = 0, month = 0;
    const CalnCtrl* const calendar = GetCalnPanel() ? GetCalnPanel()->GetCalnCtrl() : nullptr;
    if (calendar && calendar->GetDate(&year, &month) && (year != day.year || month != day.month))
        ReqRecDay(year, month);
    shown_session()->GetRecPeriod();
}

// Whether the shown day can have more recordings than its timeline tells. The last recorded day
// counts, too: it may have been today when its timeline came.
bool Days::may_have_grown() const { return shown_day() == today() || is_outermost(true); }

bool Days::refresh_today() {
    if (!may_have_grown() || !ReqTmln(kKeepCursor)) return false;
    refresh_month();
    return true;
}

bool Days::catch_up() { return may_have_grown() && ask_for_timeline(); }

void Days::go_to_today() {
    forgotten_ = false;
    // A backup may hold nothing of today, so its first recorded day is shown.
    seeks_first_day_ = current_ctx() && current_ctx()->IsBackupFolder();
    show_day(today());
    if (TmlnPanel* const panel = GetTmlnPanel()) panel->UpdateBmk();
    ReqTmln(kRewind);
    refresh_month();
}

bool Days::go_to_date(utime time) {
    if (same_day(time, shown_day())) return false;
    show_day(time);
    refresh_month();
    return ReqTmln(kRewind);
}

// ---- Answers

void Days::take_timeline(PKB_TIMELINE_RSP timeline) {
    if (awaited_ == 0 || --awaited_ > 0) return;
    TmlnPanel* const panel = GetTmlnPanel();
    const bool is_waited_for = GetAppSts()->IsReqTmln();
    if (!panel || !panel->SetTimeline(timeline, is_waited_for && cursor_ == kRewind)) timeline = {};
    timeline_ = std::make_shared<const PKB_TIMELINE_RSP>(std::move(timeline));
    fill_events();
    if (!is_waited_for) {
        if (SearchPage* const page = GetSearchPage()) page->OnCaughtUp();
        return;
    }
    GetAppSts()->SetReqTmln(0);
    if (cursor_ == kRewind) frame_.views().follow_timeline();
    frame_.player().follow_timeline();
}

void Days::take_month(const PKB_REC_DAY_RSP& days) {
    if (CalnPanel* const calendar = GetCalnPanel()) calendar->SetRecDay(days);
    if (TimePanel* const picker = GetTimePanel()) picker->SetRecDay(days);
}

void Days::take_period(const PKB_REC_PERIOD_RSP& period) {
    period_ = period;
    show_period();
    if (std::exchange(seeks_first_day_, false) && period.first > 0) go_to_date(period.first);
}

bool Days::is_outermost(bool forward) const {
    const utime edge = forward ? period_.last : period_.first;
    return edge > 0 && same_day(edge, shown_day());
}

bool Days::has_more(bool forward) const {
    if (period_.first <= 0) return false;
    return forward ? midnight_of(period_.last) > shown_day() : period_.first < shown_day();
}

void Days::fill_events() const {
    if (EvtPanel* const events = GetEvtPanel(); events && timeline_) events->SetEvent(*timeline_);
}

void Days::show_period() const {
    if (PlbInfoPanel* const info = GetInfoPanel())
        info->SetRecPeriod(period_, frame_.time_format());
}

}  // namespace zn
