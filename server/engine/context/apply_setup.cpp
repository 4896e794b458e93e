// What a record means for the recorder that is running.
#include <bit>

#include "common/time/utime.h"
#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/events.h"
#include "config/records/ptz.h"
#include "config/records/system.h"
#include "platform/windows/message.h"
#include "server/engine/context/context.h"
#include "server/engine/context/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/alarm_time_sync.h"
#include "server/engine/context/states/audio_table.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/devices/ip_cameras/ip_camera_handler.h"
#include "server/engine/devices/keypads/keypad_handler.h"
#include "server/engine/devices/ptz/ptz_control.h"
#include "server/engine/devices/tills/pos_front.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/recording/engine.h"
#include "server/engine/scheduling/scheduler.h"
#include "server/engine/workers/server_workers.h"
#include "services/identity/app_id.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

// The parts that take new settings.
struct Running {
    DvrSvrCtx& context;
    SchdStatus1& scheduler;
    DvrEngine& engine;
    IpCamHandler& ip_cameras;
    KpdHandler& keypads;
};

void reload_mail(Running r) { r.context.workers().mail.UpdateThrMailNoti(); }

// One effect of a record; they run in this order. The program applies the records that are not
// named here.
constexpr struct {
    SetupType type;
    void (*apply)(Running);
} kEffects[] = {
    {kSetupCamera,
     [](Running r) {
         r.ip_cameras.UpdateSetupIpCam();
         r.context.UpdateCameraStates();
         r.scheduler.UpdateCameraEnable(1);
         r.context.workers().UpdateExtOutSetup();
     }},
    {kSetupPtz, [](Running r) { r.context.ptz().ReloadPTZ(); }},
    {kSetupAlarmIn, [](Running r) { r.scheduler.UpdateAlarmInSetup(); }},
    {kSetupAlarmInEvent,
     [](Running r) {
         r.scheduler.UpdateAlarmInEvtSetup();
         r.engine.UpdatePreAlarmInRecTime();
         r.engine.UpdateMaxPreRecTime();
         r.scheduler.UpdateAlarmInSetup();
     }},
    {kSetupAlarmOut, [](Running r) { r.scheduler.UpdateAlarmOutSetup(); }},
    {kSetupExternalOut, [](Running r) { r.context.workers().UpdateExtOutSetup(); }},
    {kSetupCameraAbility, [](Running r) { r.scheduler.UpdateCameraSchedule(1); }},
    {kSetupCameraSchedule, [](Running r) { r.scheduler.UpdateCameraSchedule(1); }},
    {kSetupRecordSchedule, [](Running r) { r.scheduler.UpdateCameraSchedule(1); }},
    {kSetupRecordSchedule,
     [](Running r) {
         r.scheduler.UpdateRecordingSchedule();
         r.engine.UpdateMaxPreRecTime();
     }},
    {kSetupHoliday, [](Running r) { r.scheduler.UpdateHoliday(); }},
    {kSetupMotion,
     [](Running r) {
         r.scheduler.UpdateMotionEvtSetup();
         r.engine.UpdatePreMotionRecTime();
         r.engine.UpdateMaxPreRecTime();
     }},
    {kSetupObjectWatch,
     [](Running r) {
         r.scheduler.UpdateObjWchEvtSetup();
         r.engine.UpdatePreObjWchRecTime();
         r.engine.UpdateMaxPreRecTime();
     }},
    {kSetupVideoLoss, [](Running r) { r.scheduler.UpdateVideoLossSetup(); }},
    {kSetupEmergency, [](Running r) { r.scheduler.UpdateEmergencySetup(); }},
    {kSetupEmail, reload_mail},
    {kSetupEmailGroups, reload_mail},
    {kSetupEmailUsers, reload_mail},
    {kSetupLog,
     [](Running r) { r.context.log().UpdateLogWriteSet(*r.context.settings().Get<cfgSET_LOG>()); }},
    {kSetupLog, [](Running r) { r.context.workers().log_cleaner.CleanNow(); }},
    {kSetupSystem, [](Running r) { r.context.workers().reboot.SetThrReboot(); }},
    {kSetupTimeSync, [](Running r) { r.context.settings().UpdateTimeSyncSchd(); }},
    {kSetupPosList, [](Running r) { r.scheduler.UpdatePosSetup(); }},
    {kSetupPosList, [](Running r) { r.context.tills().UpdateSetup(); }},
    {kSetupPosFormat, [](Running r) { r.context.tills().UpdateSetup(); }},
    {kSetupKeypad, [](Running r) { r.keypads.UpdateKeypadInfo(); }},
};

}  // namespace

void DvrSvrCtx::UpdateSetupData(int type) {
    if (!scheduler_ || !engine_ || !ip_cameras_ || !keypads_) return;
    for (const auto& effect : kEffects) {
        if (effect.type == type) {
            effect.apply({*this, *scheduler_, *engine_, *ip_cameras_, *keypads_});
        }
    }
}

void DvrSvrCtx::UpdateAudioInfo() {
    std::array<bool, kMostCameras> recorded;
    for (int camera = 0; camera < kMostCameras; camera++) {
        recorded[camera] = audio_->IsRecorded(camera);
    }
    audio_->Set(*settings_->Get<cfgSET_MIC>());
    for (int camera = 0; camera < GetCamCount(); camera++) {
        const bool now = audio_->IsRecorded(camera);
        if (now == recorded[camera]) continue;
        states_->SetRecType(camera, kRecAudio, now);
        if (!now && engine_) engine_->UpdateAudioTableHeader(camera);
    }
}

void DvrSvrCtx::UpdateCameraStates() {
    std::lock_guard guard(camera_states_lock_);
    const auto cameras = settings_->Get<cfgSET_CAMERA>();
    const auto ptz = settings_->Get<cfgSET_PTZ_CAM>();
    uint64_t enabled = 0, ip_cameras = 0;
    for (int i = 0; i < GetCamCount(); i++) {
        const cfgSET_CAM_INFO& camera = cameras->items.get(i);
        if (camera.bEnable) enabled |= uint64_t{1} << i;
        if (camera.bUseIpCam) ip_cameras |= uint64_t{1} << i;

        const auto change_state = [&](uint32_t bit, bool on) {
            const bool changes = static_cast<bool>(states_->GetCamState(i) & bit) != on;
            if (changes) states_->SetCamState(i, bit, on);
            return changes;
        };
        change_state(kCameraCovert, camera.bCovert);
        if (change_state(kCameraOff, !camera.bEnable)) {
            const bool sound = camera.bEnable && states_->GetRecType(i) && audio_->IsRecorded(i);
            states_->SetRecType(i, kRecAudio, sound);
        }

        uint32_t type = camera.bUseIpCam ? kCameraIp : kCameraPlain;
        if (ptz->items.get(i).bPTZUsed) type = kCameraPtz;
        if ((states_->GetCamType(i) & ~kCameraTypeMark) != type) states_->SetCamType(i, type, true);
    }
    states_->SetEnabledCam(enabled);
    states_->SetIpCambit(ip_cameras);
}

// On the thread that tells the consoles.
void DvrSvrCtx::OnAlarmRaised(int input) {
    const auto events = settings_->Get<cfgSET_EVT_ARMIN>();
    const cfgSET_EVT_ARMIN_ITEM& event = events->items.get(input);
    const int camera = std::countr_zero(event.cbLinkCam);
    if (event.uFullScreen && camera < kMostCameras) {
        clients_->SendEventOccur(camera, kEventAlarmIn, event.uFullScreen);
    }

    if (oem_ != kOemPim || !settings_->Get<cfgSET_ARMIN>()->items.get(input).bTimeSync) return;
    utime now = 0;
    getcurutime(&now);
    if (const auto hour = nearest_full_hour(now)) {
        store_->SetTimeRolBakTime({.to = *hour, .asked_at = now});
        platform::post_message(platform::HWND_BROADCAST, g_uSetSvrEngine, kEngineTimeChanged,
                               settings_->Get<cfgSET_TIMESYNCSCHD>()->uOverwriteMode);
    }
}

}  // namespace zn
