#include "app/console/live/ptz_control.h"

#include "app/console/live/live_frame.h"
#include "app/panels/ptz/ptz_panel.h"
#include "media/core/model/md_proc.h"

namespace zn {
namespace {

constexpr uint16_t kSpotHolds = 8;  // means: until the recorder is told otherwise
constexpr uint8_t kSpotBits[] = {0x0F, 0xF0};

}  // namespace

UCAMID PtzControl::turnable_camera() const {
    const UCAMID selected = frame_.screen.selected_camera();
    const AppCtx* const recorder = current_ctx();
    const bool turns = recorder && selected == camera_of(*recorder, kProcWatch, selected.camera) &&
                       setup_of(selected.camera).bPTZUsed && recorder->IsUserPms(PMS_WATCH_PTZ) &&
                       !(recorder->GetCamState(selected.camera) & (kCameraOff | kCameraCovert));
    return turns ? selected : UCAMID{};
}

void PtzControl::follow_selection() {
    const UCAMID now = turnable_camera();
    if (now == camera_) return;
    if (PtzPanel* const panel = GetPtzPanel()) panel->SetPtzNum(now.camera + 1);
    release_spots();
    camera_ = now;
    GetAppSts()->SetPtzCam(now != UCAMID{});
    frame_.on_ptz_camera(now != UCAMID{});
}

void PtzControl::on_click() {
    if (camera_ != UCAMID{} && !GetAppSts()->IsPtzMode()) frame_.on_ptz_camera(true);
}

void PtzControl::take_setup(const cfgSET_PTZ_CAM& setup) {
    setup_ = setup;
    follow_selection();
}

void PtzControl::set_mode(bool on) {
    on = on && camera_ != UCAMID{} && !GetAppSts()->IsInstPlb();
    if (!on) release_spots();
    frame_.show_ptz_panel(on);
    GetAppSts()->SetPtzMode(on);
    frame_.on_mode();
}

void PtzControl::toggle_mode() {
    PtzPanel* const panel = GetPtzPanel();
    GetAppSts()->IsPtzMode() && panel ? panel->OnPtzModeRestore() : set_mode(true);
}

void PtzControl::send(uint32_t command, uint32_t value) {
    const AppCtx* const recorder = recorder_of(camera_);
    if (recorder && recorder->IsUserPms(PMS_WATCH_PTZ))
        recorder->GetSession()->CmdPtz(camera_.camera, command, value);
}

void PtzControl::show_on_spot(int output, bool on) {
    if (const AppCtx* const recorder = recorder_of(camera_))
        recorder->GetSession()->SetSpotFullEvent(output, camera_.camera, kSpotHolds, 0, on);
}

void PtzControl::release_spots() {
    PtzPanel* const panel = GetPtzPanel();
    for (int output = 0; panel && output < std::ssize(kSpotBits); ++output) {
        if (!(panel->GetSpotOutState() & kSpotBits[output])) continue;
        show_on_spot(output, false);
        panel->SetSpotOutBtnState(output, 0);
    }
}

}  // namespace zn
