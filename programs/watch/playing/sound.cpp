#include "programs/watch/playing/sound.h"

#include "client/media/processes/media_functions.h"
#include "client/media/processes/playback_process.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/pages/volume_panel.h"

namespace zn {
namespace {

constexpr char16_t kVolume[] = u"IDP_VOLADJ";

MdProc* process_of(const UCAMID& camera) {
    const AppCtx* const recorder = recorder_of(camera);
    return recorder ? recorder->GetMdProc(recorder->GetProcType(camera.process)) : nullptr;
}

}  // namespace

void Sound::create() {
    if (output_.Create()) output_.SetPanCtrl(MdAud::kPanLeft);
}

void Sound::attach(const AppCtx& recorder, uint32_t kind) {
    if (auto* const process = dynamic_cast<ShowingProcess*>(recorder.GetMdProc(kind)))
        process->SetMdAud(&output_);
}

UCAMID Sound::heard() const {
    UCAMID camera;
    output_.GetUCAMID(camera);
    return camera;
}

UCAMID Sound::wanted() const {
    const MdDisp& display = frame_.screen.display();
    const UCAMID camera = frame_.screen.full_view_camera();
    const AppCtx* const recorder = recorder_of(camera);
    if (!recorder || !display.IsCreated() || display.IsAllLogo()) return {};
    const bool live = display.IsLiveView(camera);
    if (recorder->GetCamState(camera.camera, live) & (kCameraOff | kCameraCovert)) return {};
    const bool sounds =
        live ? frame_.settings.has_live_sound(camera.camera) : GetAppSts()->IsInstPlb();
    return sounds ? camera : UCAMID{};
}

void Sound::follow() {
    const UCAMID before = heard(), now = wanted();
    if (before == now) return;
    if (before != UCAMID{}) stop(before);
    if (now != UCAMID{}) start(now);
}

void Sound::follow_full_view() {
    const UCAMID now = wanted();
    if (now == heard() || frame_.screen.display().IsLiveView(now)) return follow();
    frame_.playback.restart_with_sound();
}

// Marks the view of a live camera as heard. In a replay, the playback process tells when there is
// something to hear (on_heard).
void Sound::start(const UCAMID& camera) {
    MdDisp& display = frame_.screen.display();
    output_.AssignCam(camera);
    if (StartAudioMedia(process_of(camera), uint64_t{1} << camera.camera) &&
        display.IsLiveView(camera))
        display.SetAudPlay(camera, 1);
}

void Sound::stop(const UCAMID& camera) {
    StopAudioMedia(process_of(camera), kEveryCamera);
    frame_.screen.display().SetAudPlay(camera, 0);
    output_.RemCam();
}

void Sound::on_heard(const MdSound& sound) {
    frame_.screen.display().SetAudPlay({static_cast<int32_t>(sound.process), sound.camera},
                                       sound.playing);
}

void Sound::toggle_volume(POINT bottom_left) {
    if (frame_.IsExistWnd(kVolume)) return close_volume();
    auto panel = std::make_unique<WchVolPanel>();
    if (!panel->Create(&frame_, kVolume) || !frame_.AddWnd(panel.get())) return;
    frame_.ScreenToClient(&bottom_left);
    const CSize size = panel_size(kVolume);
    panel->MoveWindow(
        {bottom_left.x, bottom_left.y - size.cy, bottom_left.x + size.cx, bottom_left.y});
    panel.release()->ShowWindow(SW_SHOW);
}

void Sound::close_volume() { frame_.RemWnd(kVolume, 1); }

}  // namespace zn
