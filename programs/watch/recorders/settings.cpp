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

constexpr uint32_t kHeeded[] = {kSetupCamera,  kSetupPtz,      kSetupPtzList,   kSetupMic,
                                kSetupAlarmIn, kSetupAlarmOut, kSetupNetwork,   kSetupSystem,
                                kSetupPosList, kSetupKeypad,   kSetupDateFormat};

// Empty for an image that cannot be read.
template <class Record>
Record read(const PKB_GET_CFG_RSP& answer) {
    Record record;
    SetupManager().LoadFromMemory(&record, answer.type, answer.image.data(), answer.image.size());
    return record;
}

template <class Record>
void take_names(AppCtx& recorder, const PKB_GET_CFG_RSP& answer,
                void (AppCtx::*set_name)(int, const char16_t*)) {
    const auto record = read<Record>(answer);
    for (int n = 0; n < record.items.size(); ++n) (recorder.*set_name)(n, record.items[n].szName);
}

}  // namespace

void Settings::reload(const ipkey& key, uint32_t type) {
    const AppCtx* const recorder = GetCtxMgr() ? GetCtxMgr()->GetCtx(key) : nullptr;
    if (!recorder) return;
    if (type == kAccountsChanged) recorder->GetSession()->GetUserPms(recorder->GetId());
    if (std::ranges::count(kHeeded, type)) recorder->GetSession()->LoadSetup(type);
}

void Settings::take(AppCtx& recorder, const PKB_GET_CFG_RSP& record) {
    const bool is_current = &recorder == current_ctx();
    switch (record.type) {
        case kSetupCamera:
            return take_cameras(recorder, record);
        case kSetupAlarmIn:
            return take_names<cfgSET_ARMIN>(recorder, record, &AppCtx::SetArmInName);
        case kSetupAlarmOut:
            return take_names<cfgSET_ARMOUT>(recorder, record, &AppCtx::SetArmOutName);
        case kSetupSystem:
            return take_system(recorder, read<cfgSET_SYSTEM>(record));
        case kSetupNetwork: {
            const auto network = read<cfgSET_NETINFO>(record);
            recorder.SetSysName(network.szSysName);
            if (is_current) most_remote_ = network.uMaxAcceptable;
            return;
        }
    }
    if (!is_current) return;
    switch (record.type) {
        case kSetupPtz:
            ptz_ = read<cfgSET_PTZ_CAM>(record);
            return frame_.ptz.follow_selection();
        case kSetupMic:
            microphones_ = read<cfgSET_MIC>(record);
            return frame_.sound.follow();
        case kSetupPosList:
            return take_tills(recorder, read<cfgSET_POS_SETTING_LIST>(record));
        case kSetupDateFormat:
            return take_formats(read<cfgSET_DTFORMAT>(record));
        case kSetupKeypad:
            return frame_.keypad.take_setup(read<cfgSET_KEYPAD>(record));
    }
}

// A camera of the network is a channel like any other: the recorder fetches its pictures.
void Settings::take_cameras(AppCtx& recorder, const PKB_GET_CFG_RSP& record) {
    const auto cameras = read<cfgSET_CAMERA>(record);
    for (int n = 0; n < std::min(cameras.items.size(), recorder.GetCamCount()); ++n) {
        const cfgSET_CAM_INFO& camera = cameras.items[n];
        // The recorder itself tells when one is in use again: its input may be switched off, too.
        if (!camera.bEnable) recorder.SetCamState(n, recorder.GetCamState(n) | kCameraOff);
        recorder.SetCovertCam(n, camera.bCovert);
        recorder.SetCamName(n, camera.szName);
        frame_.screen.describe(recorder, n);
    }
}

void Settings::take_system(AppCtx& recorder, const cfgSET_SYSTEM& system) {
    GetCtxMgr()->SetData(recorder.GetKey(), kDataWatermark, system.uWaterMarkDisp);
    if (const uint32_t process = recorder.GetProcId(kProcPlayback))
        frame_.screen.display().SetDispWmark(process, system.uWaterMarkDisp);
    if (&recorder != current_ctx()) return;
    replay_seconds_ = system.uIplbTime;
    backup_seconds_ = system.uIbakTime;
    if (WchSvrStsPanel* const panel = GetSvrStsPanel()) {
        panel->SetWriteType(system.uDbWriteType);
        panel->SetEventProtect(system.bUseEventProtect);
    }
    recorder.GetSession()->GetDbStgInfo();
}

void Settings::take_tills(const AppCtx& recorder, const cfgSET_POS_SETTING_LIST& tills) {
    uint64_t cameras = 0;
    for (const cfgSET_POS_SETTING& till : tills.items) cameras |= till.cbDispCam;
    const uint64_t dropped = std::exchange(till_cameras_, cameras) & ~cameras;
    for (int camera = 0; camera < recorder.GetCamCount(); ++camera) {
        if (dropped >> camera & 1)
            frame_.screen.display().ClearPOSText(camera_of(recorder, kProcWatch, camera));
    }
}

void Settings::take_formats(const cfgSET_DTFORMAT& formats) {
    const char16_t *date = formats.lpCurDateFormat, *time = formats.lpCurTimeFormat;
    if (!*date || !*time) return;
    ClkCtrl::SetDateFormat(date);
    ClkCtrl::SetTimeFormat(time);
    if (WchLogPanel* const log = GetLogPanel()) log->set_formats(date, time);
    frame_.screen.display().SetDateFormat(date);
    frame_.screen.display().SetTimeFormat(time);
}

// The first microphone that is linked to the camera decides.
bool Settings::has_live_sound(int camera) const {
    for (const cfgSET_MIC_INFO& microphone : microphones_.items) {
        if (microphone.cbLinkCam >> camera & 1) return microphone.bEnable && microphone.bLive;
    }
    return false;
}

}  // namespace zn
