#include "app/panels/timeline/tmln_panel.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "app/context/lists/bookmarks.h"
#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/shown_day.h"
#include "app/panels/timeline/span_kinds.h"
#include "app/panels/timeline/time_panel.h"
#include "gui/controls/hours/tmln_ctrl.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

constexpr char16_t kTimeline[] = u"IDC_TMLN";
constexpr uint32_t kFollowTimer = 0x4000;
constexpr uint32_t kMsgJump = 11025;

const tagNMTmln& told(const NMHDR* notice) { return *reinterpret_cast<const tagNMTmln*>(notice); }

bool is_of_another_day(const PKB_TIMELINE_RSP& timeline, utime first, utime last) {
    bool any = false;
    for (const auto& camera : timeline.cameras) {
        for (const auto& span : camera.spans) {
            if (span.end >= first && span.start <= last) return false;
            any = true;
        }
    }
    return any;
}

// A watch console would show only the current camera's row. At present none has this panel.
bool has_one_row() { return IsZnApp(kAppWatch) || IsZnApp(kAppWebWatch); }

// An opened backup reports as many cameras as a recorder could have. Those after its last one have
// no name.
int camera_rows(const AppCtx& context) {
    int count = context.GetCamCount();
    while (context.IsBackupFolder() && count > 1 && !*context.GetCamName(count - 1)) --count;
    return count;
}

int camera_of(int row) { return has_one_row() ? GetAppSts()->GetCurCamId() : row; }

uint64_t rows_of(uint64_t cameras) {
    if (!has_one_row()) return cameras;
    return cameras && static_cast<int>(std::bit_width(cameras)) - 1 == camera_of(0);
}

}  // namespace

TmlnPanel* GetTmlnPanel() { return find_panel<TmlnPanel>(u"IDP_TMLN"); }

TmlnCtrl* TmlnPanel::GetTmlnCtrl() const { return GetCtrl<TmlnCtrl>(kTimeline); }

// ---- Cameras

void TmlnPanel::SetCamBtn(const AppCtx* context) {
    if (!GetTmlnCtrl()) return;
    GetTmlnCtrl()->SetCamCount(has_one_row() ? 1 : context ? camera_rows(*context) : 0);
    SetCamName(context);
    SelCamFromDiv(GetCamCount());
}

void TmlnPanel::SetCamName(const AppCtx* context) {
    for (int row = 0; context && row < GetCamCount(); ++row) {
        GetTmlnCtrl()->SetCamName(row, context->GetCamName(camera_of(row)));
        GetTmlnCtrl()->SetCamEnable(row, !context->IsCovertCam(camera_of(row)));
    }
}

int TmlnPanel::GetCamCount() const { return GetTmlnCtrl() ? GetTmlnCtrl()->GetCamCount() : 0; }

uint64_t TmlnPanel::GetCamSel() const {
    if (has_one_row()) return camera_of(0) >= 0 ? uint64_t{1} << camera_of(0) : 0;
    uint64_t cameras = 0;
    for (int camera = 0; camera < GetCamCount(); ++camera)
        cameras |= uint64_t{GetTmlnCtrl()->IsCamSel(camera) != 0} << camera;
    return cameras;
}

void TmlnPanel::SetCamSel(uint64_t cameras) {
    for (int row = 0; row < GetCamCount(); ++row)
        GetTmlnCtrl()->SetCamSel(row, has_one_row() || (cameras >> row & 1));
}

void TmlnPanel::SelCamFromDiv(int count) {
    SetCamSel((uint64_t{1} << std::clamp(count, 0, TmlnCtrl::kMaxCams)) - 1);
}

// ---- The day

void TmlnPanel::SetCurDate(utime time) {
    TmlnCtrl* const control = GetTmlnCtrl();
    if (!control) return;
    control->SetDate(time);
    control->RemAllRecs();
    control->SetThumbRange(0, 0);
    SetCurTime(GetCurTime());
    if (!same_day(jump_.time, time)) jump_ = {};
}

utime TmlnPanel::GetCurDate() const { return GetTmlnCtrl() ? GetTmlnCtrl()->GetDate() : 0; }

bool TmlnPanel::SetTimeline(const PKB_TIMELINE_RSP& timeline, int rewind) {
    TmlnCtrl* const control = GetTmlnCtrl();
    if (!control || is_of_another_day(timeline, control->GetDate(), control->GetDayEnd()))
        return false;
    control->RemAllRecs();
    for (const auto& camera : timeline.cameras) {
        const int row = has_one_row() ? 0 : camera.camera;
        if (camera_of(row) != static_cast<int>(camera.camera)) continue;
        for (const auto& span : camera.spans)
            control->AddRec(row, span.start, span.end, timeline_type(kinds_of(span)));
    }
    if (rewind) {
        utime first = control->GetDate();
        if (!GetFirstTime(GetCamSel(), first)) GetFirstTime(~uint64_t{0}, first);
        SetCurTime(first);
    }
    if (jump_.time) PostMsg(kMsgJump);
    return true;
}

void TmlnPanel::RemAllTimeline() {
    if (GetTmlnCtrl()) GetTmlnCtrl()->RemAllRecs();
    jump_ = {};
}

void TmlnPanel::UpdateBmk() {
    TmlnCtrl* const control = GetTmlnCtrl();
    if (!control) return;
    control->RemAllBmks();
    if (!GetBmk()) return;
    for (const Bookmark& bookmark : GetBmk()->GetBmks()) control->AddBmk(bookmark.time);
}

// ---- Times

int TmlnPanel::GetFirstTime(uint64_t cameras, utime& time) const {
    return GetTmlnCtrl() && GetTmlnCtrl()->GetFirstTime(rows_of(cameras), time);
}

int TmlnPanel::GetLastTime(uint64_t cameras, utime& time) const {
    return GetTmlnCtrl() && GetTmlnCtrl()->GetLastTime(rows_of(cameras), time);
}

int TmlnPanel::GetStartTime(uint64_t cameras, utime& time, int forward) const {
    if (!GetTmlnCtrl()) return 0;
    time = GetCurTime();
    if (utime last = 0; !forward && GetLastTime(cameras, last)) time = std::min(time, last);
    return 1;
}

int TmlnPanel::GetEndTime(uint64_t cameras, utime& time, int forward) const {
    if (!GetTmlnCtrl()) return 0;
    if (forward && !GetLastTime(cameras, time)) time = GetTmlnCtrl()->GetDayEnd();
    if (!forward && !GetFirstTime(cameras, time)) time = GetCurDate();
    return 1;
}

int TmlnPanel::GetTimeRange(utime& start, utime& end) const {
    if (!GetTmlnCtrl() || !GetTmlnCtrl()->GetThumbRange(start, end)) start = end = GetCurTime();
    return 1;
}

utime TmlnPanel::GetCurTime() const {
    utime time = 0;
    return GetTmlnCtrl() && GetTmlnCtrl()->GetThumbBar(time) ? time : 0;
}

void TmlnPanel::SetCurTime(utime time) {
    shown_time_ = 0;  // otherwise a late tick would pull the cursor back
    move_cursor(time);
}

void TmlnPanel::move_cursor(utime time) {
    if (!GetTmlnCtrl()) return;
    GetTmlnCtrl()->SetThumbBar(time);
    if (TimePanel* const picker = GetTimePanel()) picker->SetCurTime(GetCurTime());
}

void TmlnPanel::Jump(utime time, bool back) {
    if (!may_move()) return;
    if (!same_day(time, GetCurDate())) {
        jump_ = {time, back};
        SendCmd(kCmdGoToDate, as_param(&time));
    } else if (GetAppSts()->IsReqTmln()) {
        jump_ = {time, back};
    } else {
        SetCurTime(time);
        show_cursor_pictures(back);
    }
}

Param TmlnPanel::OnMsgJump(Param, Param) {
    const auto [time, back] = std::exchange(jump_, {});
    if (time) Jump(time, back);
    return 0;
}

// Asks for the pictures at the cursor. If the cursor is in a gap, they come from the next
// recording; with `back` from the previous one, because otherwise the Left key would never get over
// the gap. After the last recording, the frame empties its views unless `back` is set.
void TmlnPanel::show_cursor_pictures(bool back) {
    GoToTime wanted{GetCamSel(), GetCurTime(), 0};
    wanted.back = back && GetFirstTime(wanted.cameras, wanted.end) && wanted.end <= wanted.time;
    if (!wanted.back) GetLastTime(wanted.cameras, wanted.end);
    SendCmd(kCmdGoToTime, as_param(&wanted));
}

// ---- Following playback

void TmlnPanel::StartNtfUpdate(uint32_t period_ms) {
    shown_time_ = 0;
    follows_ = true;
    StartTimer(kFollowTimer, period_ms);
}

void TmlnPanel::StopNtfUpdate() {
    StopTimer(kFollowTimer);
    if (std::exchange(follows_, false)) follow_playback();
}

void TmlnPanel::follow_playback() {
    if (const utime time = shown_time_.exchange(0)) move_cursor(time);
}

int TmlnPanel::OnTimer(TimerEvent* event) {
    if (event->id != kFollowTimer) return Panel::OnTimer(event);
    follow_playback();
    return 1;
}

// ---- The user

// Swallows the user's input while he may not move. The control is not disabled for that, because it
// would dim what is being played.
int TmlnPanel::OnPreTransMsg(MSG* message) {
    constexpr uint32_t kInput[] = {WM_LBUTTONDOWN, WM_LBUTTONDBLCLK, WM_RBUTTONDOWN,
                                   WM_RBUTTONDBLCLK, WM_KEYDOWN};
    if (!may_move() && std::ranges::count(kInput, message->message)) return 1;
    return Panel::OnPreTransMsg(message);
}

const MessageMap* TmlnPanel::GetMessageMap() const {
    static const MessageMap map{
        Panel::GetMessageMap(),
        {
            on_notify(TmlnCtrl::kBarDragged, kTimeline, &TmlnPanel::OnBarDragged),
            on_notify(TmlnCtrl::kBarSet, kTimeline, &TmlnPanel::OnBarSet),
            on_notify(TmlnCtrl::kRangeSet, kTimeline, &TmlnPanel::OnRangeSet),
            on_notify(TmlnCtrl::kCamToggled, kTimeline, &TmlnPanel::OnCamToggled),
            on_notify(TmlnCtrl::kAllToggled, kTimeline, &TmlnPanel::OnAllToggled),
            on_message(kMsgJump, &TmlnPanel::OnMsgJump),
        }};
    return &map;
}

void TmlnPanel::OnBarDragged(NMHDR* notice, Param*) { SetCurTime(told(notice).start); }

void TmlnPanel::OnBarSet(NMHDR* notice, Param*) { Jump(told(notice).start, told(notice).flag); }

void TmlnPanel::OnRangeSet(NMHDR* notice, Param*) {
    const tagNMTmln& range = told(notice);
    if (range.start != range.end)
        SendCmd(kCmdRangeMarked, as_param(&range.start), as_param(&range.end));
}

void TmlnPanel::OnCamToggled(NMHDR* notice, Param*) {
    if (has_one_row()) return SelCamFromDiv(1);
    SendCmd(kCmdCameraChosen, told(notice).row);
    if (!GetAppSts()->IsQryMode()) SendCmd(kCmdSelectionChanged);
}

// Restores the selection in a timeline of one row, and during a search, which keeps its camera.
void TmlnPanel::OnAllToggled(NMHDR* notice, Param*) {
    if (has_one_row() || GetAppSts()->IsQryMode()) return SetCamSel(GetAppSts()->GetCurCamBit());
    SendCmd(kCmdAllCameras, told(notice).flag);
}

}  // namespace zn
