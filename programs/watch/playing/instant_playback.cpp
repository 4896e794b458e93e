#include "programs/watch/playing/instant_playback.h"

#include "client/media/processes/media_functions.h"
#include "client/media/processes/playback_process.h"
#include "programs/watch/frame/frame.h"
#include "services/events/event_words.h"

namespace zn {
namespace {

constexpr uint32_t kLookMs = 10;
constexpr int kEndDamaged = -3;

uint64_t bit_of(const UCAMID& camera) { return uint64_t{1} << camera.camera; }

}  // namespace

AppCtx* InstantPlayback::recorder() const { return replay_ ? recorder_of(replay_->live) : nullptr; }

void InstantPlayback::toggle() {
    const AppSts& status = *GetAppSts();
    if (status.IsShowMsgBox() || !has_right(PMS_WATCH_PLB)) return;
    if (status.IsInstPlb()) return back_to_live();
    const AppCtx* const source = frame_.screen.ask_for_selection();
    if (!source || status.IsFullViewTimer() || status.IsCycling()) return;
    const UCAMID camera = frame_.screen.selected_camera();
    if (source->GetCamState(camera.camera) & kCameraOff) return;
    if (source->IsCovertCam(camera.camera) && !source->IsUserPms(PMS_PLB_COVERT)) return;

    utime now;
    getcurutime(&now);
    replay_ = {camera, now - frame_.settings.replay_span(), now};
    source->GetSession()->IsDbDataExist(bit_of(camera), replay_->from, replay_->to);
}

void InstantPlayback::on_answer(AppCtx& answering, bool recorded) {
    if (&answering != recorder() || GetAppSts()->IsInstPlb()) return;
    if (!recorded) {
        replay_.reset();
        return void(warn(u"IDS_NO_REC_DATA"));
    }
    GetCtxMgr()->ConnectMds(&answering, kProcPlayback);
}

// Puts the recorded camera into the view. The display then asks for its pictures, which calls
// play().
void InstantPlayback::on_connected(const AppCtx& connected) {
    if (&connected != recorder() || GetAppSts()->IsInstPlb()) return;
    if (frame_.screen.selected_camera() != replay_->live) return replay_.reset();
    GetAppSts()->SetInstPlb(1);
    GetAppSts()->SetPlaying(1);
    frame_.screen.assign_at(frame_.screen.display().GetSelPos(),
                            camera_of(connected, kProcPlayback, replay_->live.camera));
    frame_.keypad.report_status();
}

void InstantPlayback::play(AppCtx& source, uint64_t cameras) {
    if (&source != recorder()) return;
    // Asks for sound before the pictures: a recorder on another PC sends many seconds at once, and
    // they lack the sound if it is asked for later.
    frame_.sound.follow();
    GetCtxMgr()->StartMds(&source, kProcPlayback, cameras, replay_->from, replay_->to, 1);
}

void InstantPlayback::back_to_live() {
    AppCtx* const source = recorder();
    const std::optional<Replay> replay = std::exchange(replay_, std::nullopt);
    if (!GetAppSts()->IsInstPlb()) return;
    frame_.StopTimer(kTimerReplayWithSound);
    GetAppSts()->SetInstPlb(0);
    GetAppSts()->SetPlaying(0);
    if (source) {
        GetCtxMgr()->StopMds(source, kProcPlayback, kEveryCamera);
        const UCAMID played = camera_of(*source, kProcPlayback, replay->live.camera);
        frame_.screen.assign_at(frame_.screen.display().GetPos(played, 0), replay->live);
    }
    frame_.keypad.report_status();
}

// Ignores kMdEndStopped: only the console stops a replay, and the message may arrive after the next
// replay has begun.
void InstantPlayback::on_ended(const MdEnd& end, int reason) {
    const AppCtx* const source = recorder();
    if (reason == kMdEndStopped || !source) return;
    if (end.process != source->GetProcId(kProcPlayback)) return;
    back_to_live();
    if (reason != kEndDamaged) return;
    const std::u16string camera =
        name_or_number(kCameraNoun, end.camera, source->GetCamName(end.camera));
    frame_.MsgBox(format(LoadStringW(u"IDS_DAMAGED_IMAGE"), camera).c_str(), nullptr, MB_ICONERROR);
}

void InstantPlayback::on_removed(const AppCtx& leaving) {
    if (&leaving == recorder()) back_to_live();
}

void InstantPlayback::restart_with_sound() {
    if (!recorder()) return;
    GetCtxMgr()->StopMds(recorder(), kProcPlayback, kEveryCamera);
    frame_.StartTimer(kTimerReplayWithSound, kLookMs);
}

void InstantPlayback::resume_when_stopped() {
    const MdProcPlb* const process = recorder() ? recorder()->GetPlbMdProc() : nullptr;
    if (process && !process->IsStopped()) return;
    frame_.StopTimer(kTimerReplayWithSound);
    if (!process) return;
    utime shown = 0;
    process->GetLastDispTime(shown);
    replay_->from = std::clamp(shown, replay_->from, replay_->to);
    play(*recorder(), bit_of(replay_->live));
}

}  // namespace zn
