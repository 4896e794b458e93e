#include "programs/watch/recorders/settings.h"

#include "config/records/cameras.h"
#include "config/records/network.h"
#include "config/setup_manager.h"
#include "gui/controls/calendar/clk_ctrl.h"
#include "media/core/model/md_proc.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/panels/log_panel.h"
#include "programs/watch/panels/status_panel.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

bool is_current(const AppCtx& recorder) { return &recorder == current_ctx(); }

// A camera of the network is a channel like any other: the recorder fetches its pictures.
void take_cameras(WchFrame& frame, AppCtx& recorder, const cfgSET_CAMERA& cameras) {
    for (int n = 0; n < std::min(cameras.items.size(), recorder.GetCamCount()); ++n) {
        const cfgSET_CAM_INFO& camera = cameras.items[n];
        // The recorder itself tells when one is in use again: its input may be switched off, too.
        if (!camera.bEnable) recorder.SetCamState(n, recorder.GetCamState(n) | kCameraOff);
        recorder.SetCovertCam(n, camera.bCovert);
        recorder.SetCamName(n, camera.szName);
        frame.screen.describe(recorder, n);
    }
}

template <class Record, void (AppCtx::*set_name)(int, const char16_t*)>
void take_names(WchFrame&, AppCtx& recorder, const Record& record) {
    for (int n = 0; n < record.items.size(); ++n) (recorder.*set_name)(n, record.items[n].szName);
}

void take_formats(WchFrame& frame, AppCtx& recorder, const cfgSET_DTFORMAT& formats) {
    const char16_t *date = formats.lpCurDateFormat, *time = formats.lpCurTimeFormat;
    if (!is_current(recorder) || !*date || !*time) return;
    ClkCtrl::SetDateFormat(date);
    ClkCtrl::SetTimeFormat(time);
    if (WchLogPanel* const log = GetLogPanel()) log->set_formats(date, time);
    frame.screen.display().SetDateFormat(date);
    frame.screen.display().SetTimeFormat(time);
}

void take_keypad(WchFrame& frame, AppCtx& recorder, const cfgSET_KEYPAD& keypad) {
    if (is_current(recorder)) frame.keypad.take_setup(keypad);
}

}  // namespace

std::span<const SettingsRow> Settings::table() {
    static constexpr SettingsRow kRows[] = {
        record_to<take_cameras>,
        record_to<take_names<cfgSET_ARMIN, &AppCtx::SetArmInName>>,
        record_to<take_names<cfgSET_ARMOUT, &AppCtx::SetArmOutName>>,
        record_to<take_network>,
        record_to<take_system>,
        record_to<take_ptz>,
        record_to<take_microphones>,
        record_to<take_tills>,
        record_to<take_formats>,
        record_to<take_keypad>,
    };
    return kRows;
}

void Settings::take_network(WchFrame& frame, AppCtx& recorder, const cfgSET_NETINFO& network) {
    recorder.SetSysName(network.szSysName);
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

void Settings::take_ptz(WchFrame& frame, AppCtx& recorder, const cfgSET_PTZ_CAM& ptz) {
    if (!is_current(recorder)) return;
    frame.settings.ptz_ = ptz;
    frame.ptz.follow_selection();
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
    for (int camera = 0; camera < recorder.GetCamCount(); ++camera) {
        if (dropped >> camera & 1)
            frame.screen.display().ClearPOSText(camera_of(recorder, kProcWatch, camera));
    }
}

// The first microphone that is linked to the camera decides.
bool Settings::has_live_sound(int camera) const {
    for (const cfgSET_MIC_INFO& microphone : microphones_.items) {
        if (microphone.cbLinkCam >> camera & 1) return microphone.bEnable && microphone.bLive;
    }
    return false;
}

}  // namespace zn
