#include "programs/watch/frame/settings.h"

#include "config/records/network.h"
#include "config/setup_manager.h"
#include "gui/controls/calendar/clk_ctrl.h"
#include "media/core/model/md_proc.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/pages/log_panel.h"
#include "programs/watch/pages/status_panel.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

void take_formats(WchFrame&, AppCtx& recorder, const cfgSET_DTFORMAT& formats) {
    const char16_t *date = formats.lpCurDateFormat, *time = formats.lpCurTimeFormat;
    if (!is_current(recorder) || !*date || !*time) return;
    ClkCtrl::SetDateFormat(date);
    ClkCtrl::SetTimeFormat(time);
    if (WchLogPanel* const log = GetLogPanel()) log->set_formats(date, time);
}

void take_keypad(WchFrame& frame, AppCtx& recorder, const cfgSET_KEYPAD& keypad) {
    if (is_current(recorder)) frame.keypad.take_setup(keypad);
}

}  // namespace

bool is_current(const AppCtx& recorder) { return &recorder == current_ctx(); }

void clear_till_text(WchFrame& frame, const AppCtx& recorder, uint64_t cameras) {
    for (int camera = 0; camera < recorder.GetCamCount(); ++camera) {
        if (cameras >> camera & 1)
            frame.screen.display().ClearPOSText(camera_of(recorder, kProcWatch, camera));
    }
}

std::span<const SettingsRow> Settings::table() {
    static constexpr SettingsRow kRows[] = {
        record_to<take_network>, record_to<take_system>,  record_to<take_microphones>,
        record_to<take_tills>,   record_to<take_formats>, record_to<take_keypad>,
    };
    return kRows;
}

void Settings::take_network(WchFrame& frame, AppCtx& recorder, const cfgSET_NETINFO& network) {
    if (is_current(recorder)) frame.settings.most_remote_ = network.uMaxAcceptable;
}

void Settings::take_system(WchFrame& frame, AppCtx& recorder, const cfgSET_SYSTEM& system) {
    GetCtxMgr()->SetData(recorder.GetKey(), kDataWatermark, system.uWaterMarkDisp);
    if (const uint32_t process = recorder.GetProcId(kProcPlayback))
        frame.screen.display().SetDispWmark(process, system.uWaterMarkDisp);
    if (!is_current(recorder)) return;
    frame.settings.replay_seconds_ = system.uIplbTime;
    frame.settings.backup_seconds_ = system.uIbakTime;
    if (WchSvrStsPanel* const panel = GetSvrStsPanel()) {
        panel->SetWriteType(system.uDbWriteType);
        panel->SetEventProtect(system.bUseEventProtect);
    }
    recorder.GetSession()->GetDbStgInfo();
}

void Settings::take_microphones(WchFrame& frame, AppCtx& recorder, const cfgSET_MIC& microphones) {
    if (!is_current(recorder)) return;
    frame.settings.microphones_ = microphones;
    frame.sound.follow();
}

void Settings::take_tills(WchFrame& frame, AppCtx& recorder, const cfgSET_POS_SETTING_LIST& tills) {
    if (!is_current(recorder)) return;
    uint64_t cameras = 0;
    for (const cfgSET_POS_SETTING& till : tills.items) cameras |= till.cbDispCam;
    const uint64_t dropped = std::exchange(frame.settings.till_cameras_, cameras) & ~cameras;
    clear_till_text(frame, recorder, dropped);
}

// The first microphone that is linked to the camera decides.
bool Settings::has_live_sound(int camera) const {
    for (const cfgSET_MIC_INFO& microphone : microphones_.items) {
        if (microphone.cbLinkCam >> camera & 1) return microphone.bEnable && microphone.bLive;
    }
    return false;
}

}  // namespace zn
