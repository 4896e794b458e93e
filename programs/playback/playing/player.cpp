#include "programs/playback/playing/player.h"

#include <algorithm>
#include <utility>

#include "app/panels/playback/adj_panel.h"
#include "app/panels/playback/commands.h"
#include "app/panels/playback/plb_sub_panel.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/caln_panel.h"
#include "app/panels/timeline/shown_day.h"
#include "app/panels/timeline/tmln_panel.h"
#include "client/media/display/display.h"
#include "client/media/processes/playback_process.h"
#include "common/diagnostics/debug_output.h"
#include "common/time/utime.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/frame/recorders.h"
#include "programs/playback/pages/workspace_panel.h"
#include "programs/playback/playing/days.h"
#include "programs/playback/playing/media_news.h"

namespace zn {
namespace {

constexpr uint32_t kCursorPeriodMs = 200;
constexpr uint32_t kHaltLimitMs = 2000;

void take_settings(MdProcPlb& process) {
    if (const PlbSubPanel* const speed = GetPlbSubPanel()) process.SetSpeed(speed->GetSpeed());
    const AdjPanel* const image = GetAdjPanel();
    for (const uint32_t kind : {kAdjBrightness, kAdjContrast, kAdjSharpness})
        process.SetImgAdjVal(kind, image ? image->GetImgAdjVal(kind) : 0);
}

// The object area would cover the pictures that are played.
void hide_object_area() {
    if (SearchPage* const page = GetObjectSearchPage(); page && !GetAppSts()->IsSearching())
        page->ShowObjArea(0, 0, 0);
}

// Call this when the cursor has moved. Shows the picture at the cursor in the object area, where
// the user marks the blocks that a search watches.
void renew_object_area(bool use_shown_picture) {
    if (SearchPage* const page = GetObjectSearchPage(); page && page->IsObjAreaShown())
        page->RefreshObjImage(use_shown_picture);
}

}  // namespace

Player::Player(PlbFrame& frame) : frame_(frame) {
    if (sound_.Create()) sound_.SetPanCtrl(MdAud::kPanLeft);
}

void Player::attach(MdProcPlb& process) {
    process_ = &process;
    process.SetMdAud(&sound_);
    process.SetImgAdjQry(frame_.views().has_one_view());
    take_settings(process);
}

void Player::detach() {
    StopPlb();
    if (process_) process_->SetMdAud(nullptr);
    process_ = nullptr;
}

TmlnPanel* Player::timeline() const { return process_ && current_ctx() ? GetTmlnPanel() : nullptr; }

// The camera that is shown alone; -1 for none.
int Player::close_up() const {
    UCAMID shown;
    frame_.GetMdDisp()->GetUCAMID(frame_.views().close_up(), shown);
    return shown.camera;
}

uint64_t Player::cameras() const {
    if (!timeline()) return 0;
    const uint64_t wanted = close_up() >= 0 ? uint64_t{1} << close_up() : timeline()->GetCamSel();
    return wanted & visible_cameras(*current_ctx());
}

bool Player::is_running() const {
    return GetAppSts()->IsPlaying() && !GetAppSts()->IsMoveFrame() && then_ != Then::kPlayOtherDay;
}

// ---- The end of a request, and the beginning of the next

// Stops the playback process and waits for that. It takes no longer than decoding one picture,
// because the process's thread never waits for this one. Leaves the process alone during a search,
// which uses it.
void Player::halt() {
    stills_.cancel();
    step_.reset();
    if (!process_ || GetAppSts()->IsSearching()) return;
    stop_sound();
    if (process_->IsStart()) StopMedia(process_, kEveryCamera);
    if (!process_->WaitStopped(kHaltLimitMs))
        ZnTrace(u"Playback has not stopped within %d ms.\n", kHaltLimitMs);
    begin_round();
    if (TmlnPanel* const cursor = GetTmlnPanel()) cursor->StopNtfUpdate();
}

void Player::StopPlb() {
    halt();
    then_ = Then::kShowStills;
    GetAppSts()->SetPlaying(0);
    GetAppSts()->SetMoveFrame(0);
}

void Player::prepare() {
    halt();
    process_->SetDispImgNtf(0);
    timeline()->StartNtfUpdate(kCursorPeriodMs);
    if (CalnPanel* const calendar = GetCalnPanel()) calendar->SetCurDate(shown_day());
}

// ---- Requests

void Player::play(bool forward) {
    if (GetAppSts()->IsSearching()) return;
    StopPlb();
    const uint64_t wanted = cameras();
    utime start = 0, end = 0;
    if (!wanted || !timeline()->GetStartTime(wanted, start, forward)) return;
    timeline()->GetEndTime(wanted, end, forward);
    if ((forward ? start >= end : start <= end) && frame_.days().is_outermost(forward)) {
        if (forward && frame_.days().refresh_today()) then_ = Then::kPlayIfMore;
        return;
    }

    prepare();
    hide_object_area();
    take_settings(*process_);
    forward_ = forward;
    end_ = end;
    // Asks for sound before the pictures: a recorder on another PC sends many seconds at once, and
    // they lack the sound if it is asked for later.
    if (IsAudioPlayable()) start_sound();
    if (!GetCtxMgr()->StartCurMds(kProcPlayback, wanted, start, end, forward)) return StopPlb();
    GetAppSts()->SetPlaying(1);
}

void Player::step(bool forward) {
    const uint64_t wanted = cameras();
    utime start = 0, end = 0;
    if (!wanted || !timeline()->GetStartTime(wanted, start, forward)) return;
    timeline()->GetEndTime(wanted, end, forward);
    if (forward ? start >= end : start <= end) return;
    // Passes over the picture at the cursor, which is shown already.
    if (start == timeline()->GetCurTime()) start += forward ? 1 : -1;
    Step step{forward, timeline()->GetCurTime(), shown_pictures()};
    if (StepPlb(wanted, start, end, forward)) step_ = std::move(step);
}

// Empty for a sequence, because each of its pictures goes to another view.
std::vector<Player::Step::Picture> Player::shown_pictures() const {
    std::vector<Step::Picture> pictures;
    if (PlbFrame::IsQryMode() && GetAppSts()->IsQrySeqMode()) return pictures;
    MdDisp& display = *frame_.GetMdDisp();
    for (int position = 0; position < display.GetCurPageDiv(); ++position) {
        UCAMID shown;
        const uint8_t* data = nullptr;
        utime time = 0;
        if (!display.GetViewImg(position, data, nullptr, &time)) continue;
        display.GetUCAMID(position, shown);
        if (cameras() >> shown.camera & 1) pictures.push_back({shown.camera, time});
    }
    return pictures;
}

// Whether the step has only led to a picture that was shown already, so that another step is
// needed. This happens because a still may lie a little before or after the cursor.
bool Player::Step::changes_nothing(int camera, utime time) const {
    const auto is_it = [&](const Picture& p) { return p.camera == camera && p.time == time; };
    // A step back can change other views, too. For example, when it leads from 12:00:05 to
    // 12:00:02, a view with a picture of 12:00:04 gets an earlier one.
    const auto is_passed = [&](const Picture& p) { return p.time > time && p.time <= from; };
    return time != from && std::ranges::any_of(shown, is_it) &&
           std::ranges::none_of(shown, is_passed);
}

void Player::go_to_first() {
    utime first = 0;
    if (!cameras() || !timeline()->GetFirstTime(cameras(), first)) return;
    timeline()->SetCurTime(first);
    GotoPlb(cameras(), first, first + kSecond);
}

// Asks for today's timeline first, because the camera may have recorded since that came.
void Player::go_to_last() {
    const bool asks = cameras() && GetAppSts()->is_idle() && frame_.days().refresh_today();
    asks ? void(then_ = Then::kShowLast) : show_last();
}

void Player::show_last() {
    utime first = 0, last = 0;
    if (!cameras() || !timeline()->GetFirstTime(cameras(), first)) return;
    timeline()->GetLastTime(cameras(), last);
    timeline()->SetCurTime(last);
    StepPlb(cameras(), last, first, false);
}

void Player::go_to(const GoToTime& wanted) {
    if (!may_move()) return;
    const uint64_t moved = wanted.cameras & cameras();
    if (wanted.back && moved && StepPlb(moved, wanted.time, wanted.end, false)) return;
    if (wanted.time <= wanted.end && GotoPlb(moved, wanted.time, wanted.end)) return;
    StopPlb();
    renew_object_area(false);
    show_stills(0);
}

int Player::StepPlb(uint64_t wanted, utime start, utime end, bool forward) {
    if (GetAppSts()->IsSearching()) return 0;
    prepare();
    GetAppSts()->SetMoveFrame(1);
    if (GetCtxMgr()->StepCurMds(kProcPlayback, wanted, start, end, forward, 1)) return 1;
    return StopPlb(), 0;
}

int Player::GotoPlb(uint64_t wanted, utime start, utime end) {
    if (!timeline() || GetAppSts()->IsSearching()) return 0;
    prepare();
    GetAppSts()->SetMoveFrame(1);
    wanted &= visible_cameras(*current_ctx());
    if (GetCtxMgr()->GotoCurMds(kProcPlayback, wanted, start, end)) return 1;
    return StopPlb(), 0;
}

// Does nothing for a console in the background, because another one may be using the recorder's
// session by now. Also does nothing while the object area is shown, which fetches its own picture,
// and for a sequence, which begins empty.
void Player::show_stills(uint64_t except) {
    const AppSts& status = *GetAppSts();
    if (!timeline() || !status.is_idle() || !status.IsCurCsl()) return;
    const SearchPage* const objects = GetObjectSearchPage();
    const bool marks_area = objects && objects->IsObjAreaShown();
    if (marks_area || (status.IsQryMode() && status.IsQrySeqMode())) return;
    halt();
    MdsMap shown;
    frame_.GetMdDisp()->GetCurMds(shown);
    process_->SetDispImgNtf(0);
    stills_.begin(*process_, shown[process_->GetProcId()] & cameras() & ~except,
                  timeline()->GetCurTime());
}

// ---- What has changed meanwhile

void Player::follow_views() { is_running() ? play(forward_) : show_stills(0); }

void Player::follow_speed() {
    if (!is_running()) return;
    IsAudioPlayable() ? play(true) : stop_sound();
}

void Player::follow_timeline() {
    utime end = 0;
    const bool has_end = timeline() && timeline()->GetEndTime(cameras(), end, 1);
    switch (std::exchange(then_, Then::kShowStills)) {
        case Then::kShowStills:
            return show_stills(0);
        case Then::kPlayOtherDay:
            if (!forward_ && has_end) timeline()->SetCurTime(end);
            return play(forward_);
        case Then::kPlayIfMore:
            return has_end && end > timeline()->GetCurTime() ? play(true) : show_stills(0);
        case Then::kShowLast:
            return show_last();
    }
}

void Player::on_end(const StreamEnd& ended) {
    const MdEnd& end = ended.end;
    if (!is_of_this_round(ended)) return;
    if (GetAppSts()->IsSearching()) {
        if (SearchPage* const page = GetSearchPage())
            page->OnMediaStopped(end.process, ended.reason == kMdEndTooManyFrames);
        return;
    }
    if (!timeline() || end.process != process_->GetProcId()) return;
    if (stills_.is_running()) return stills_.go_on(end);

    const bool played = is_running(), moved = GetAppSts()->IsMoveFrame();
    const std::optional<Step> made = std::exchange(step_, {});
    StopPlb();
    if (made && !end.no_picture && made->changes_nothing(end.camera, timeline()->GetCurTime()))
        return step(made->forward);
    if (moved) {
        renew_object_area(!end.no_picture);
        return show_stills(end.no_picture ? 0 : uint64_t{1} << end.camera);
    }
    if (!played) return;
    const utime next = end.next_time ? end.next_time : next_day_of_backup();
    if (next && !same_day(next, shown_day())) {
        if (!frame_.days().go_to_date(next)) return;
        then_ = Then::kPlayOtherDay;
        GetAppSts()->SetPlaying(1);
    } else if (forward_) {
        // Goes on if more was recorded since playback began. But near the present moment, where
        // there is always a little more, playback ends.
        constexpr utime kNear = 10 * kSecond;
        const bool goes_on =
            end_ - timeline()->GetCurTime() < kNear && getcurutime() - end_ > kNear;
        if (goes_on) timeline()->SetCurTime(end_);
        if (frame_.days().refresh_today() && goes_on) then_ = Then::kPlayIfMore;
    }
}

// A backup folder doesn't tell when its recordings go on, so each of its days is tried. 0 if there
// is none left.
utime Player::next_day_of_backup() const {
    if (!current_ctx()->IsBackupFolder() || !frame_.days().has_more(forward_)) return 0;
    const utime noon = shown_day() + kDay / 2;
    return forward_ ? noon + kDay : noon - kDay;
}

// The playback process was stopped through the context manager.
void Player::on_stopped(const ipkey& recorder, const MediaStopped& stopped) {
    if (stopped.kind == kProcPlayback && GetCtxMgr() && recorder == GetCtxMgr()->GetCurKey())
        StopPlb();
}

// ---- Sound

bool Player::IsAudioPlayable() const { return forward_ && close_up() >= 0 && process_->IsSpeed(0); }

void Player::start_sound() {
    sound_.AssignCam({static_cast<int32_t>(process_->GetProcId()), close_up()});
    StartAudioMedia(process_, uint64_t{1} << close_up());
}

void Player::stop_sound() {
    UCAMID heard;
    sound_.GetUCAMID(heard);
    if (heard.camera < 0) return;
    StopAudioMedia(process_, kEveryCamera);
    sound_.RemCam();
}

}  // namespace zn
