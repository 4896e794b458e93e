// Applies changed settings to the running recorder.
#include <bit>

#include "common/time/utime.h"
#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/events.h"
#include "config/records/ptz.h"
#include "config/records/system.h"
#include "media/records/event_kinds.h"
#include "platform/windows/message.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/server_accounts.h"
#include "server/engine/context/settings/lost_files.h"
#include "server/engine/context/settings/record_table.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/alarm_time_sync.h"
#include "server/engine/context/states/audio_table.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/network/peers/access.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/recording/engine.h"
#include "server/engine/scheduling/scheduler.h"
#include "server/engine/workers/server_workers.h"
#include "services/identity/app_id.h"
#include "services/identity/messages.h"

namespace zn {

void DvrSvrCtx::UpdateSetupData(int type) {
    if (!scheduler_ || !engine_ || !ip_cameras_ || !keypads_) return;
    const RecordRow* const row = find_record_row(type);
    if (row && row->apply) row->apply({*this, *scheduler_, *engine_, *ip_cameras_, *keypads_});
}

void DvrSvrCtx::RefreshSettings() {
    accounts_->ReadAgain(SetupManager::GetRepositoryName(), *log_);
    std::vector<int> changed = settings_->ReadAgain();
    if (!changed.empty()) {
        log_->WriteLog(kLogNormal, kLogSystem,
                       u"settings files can be read again, and hold from now on.");
        tell_lost_settings(*settings_, *log_);
        TakeAddressing();
    }
    const std::vector<int> moved = settings_->FollowTimeZone();
    if (!moved.empty()) {
        log_->WriteLog(kLogNormal, kLogSystem,
                       u"the PC has another time zone. scheduled backups keep their local times.");
    }
    changed.insert(changed.end(), moved.begin(), moved.end());
    for (const int type : changed) {
        UpdateSetupData(type);
        platform::post_message(platform::HWND_BROADCAST, g_uUpdateSetupMsg,
                               setup_change(network_->port, type), kLocalAddress);
    }
    if (!changed.empty()) apply_rights(*this);
}

void DvrSvrCtx::FollowRouter() {
    if (had_router_ || !has_router()) return;
    TakeAddressing();
    platform::post_message(platform::HWND_BROADCAST, g_uUpdateSetupMsg,
                           setup_change(network_->port, kSetupNetwork), kLocalAddress);
}

void DvrSvrCtx::UpdateAudioInfo() {
    std::vector<int> silent;
    std::unique_lock guard(camera_states_lock_);
    std::array<bool, kMostCameras> recorded;
    for (int camera = 0; camera < kMostCameras; camera++) {
        recorded[camera] = audio_->IsRecorded(camera);
    }
    audio_->Set(*settings_->Get<cfgSET_MIC>());
    for (int camera = 0; camera < GetCamCount(); camera++) {
        const bool now = audio_->IsRecorded(camera);
        if (now == recorded[camera]) continue;
        states_->SetRecType(camera, kRecAudio, now);
        if (!now) silent.push_back(camera);
    }
    guard.unlock();
    // Without the lock: this waits for the drives, and the capture thread may wait for the lock.
    for (const int camera : silent) {
        if (engine_) engine_->UpdateAudioTableHeader(camera);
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
    }
    states_->SetEnabledCam(enabled);
    states_->SetIpCambit(ip_cameras);

    bool others_are_used = false;
    for (int i = 0; i < GetCamCount(); i++) {
        const cfgSET_CAM_INFO& camera = cameras->items.get(i);
        const auto change_state = [&](uint32_t bit, bool on) {
            const bool changes = static_cast<bool>(states_->GetCamState(i) & bit) != on;
            if (changes) states_->SetCamState(i, bit, on);
            return changes;
        };
        change_state(kCameraCovert, camera.bCovert);
        change_state(kCameraInstantRecording,
                     camera.bEnable && scheduler_ && scheduler_->IsInstantRecord(i));
        const bool in_use = has_bit(states_->GetUsedCam(), i);
        if (change_state(kCameraOff, !in_use)) {
            others_are_used = true;
            const bool sound = in_use && states_->GetRecType(i) && audio_->IsRecorded(i);
            states_->SetRecType(i, kRecAudio, sound);
        }

        uint32_t type = camera.bUseIpCam ? kCameraIp : kCameraPlain;
        if (ptz->items.get(i).bPTZUsed) type = kCameraPtz;
        if ((states_->GetCamType(i) & ~kCameraTypeMark) != type) states_->SetCamType(i, type, true);
    }
    if (others_are_used) workers_->UpdateExtOutSetup();
}

// Runs on the thread that tells the consoles of changed states.
void DvrSvrCtx::OnAlarmRaised(int input) {
    const auto events = settings_->Get<cfgSET_EVT_ARMIN>();
    const cfgSET_EVT_ARMIN_ITEM& event = events->items.get(input);
    const int camera = std::countr_zero(event.cbLinkCam);
    if (event.uFullScreen && camera < kMostCameras) {
        clients_->SendEventOccur(camera, kEventAlarmIn, event.uFullScreen);
    }

    if (oem_ != kOemPim || !settings_->Get<cfgSET_ARMIN>()->items.get(input).bTimeSync) return;
    const utime now = getcurutime();
    if (const auto hour = nearest_full_hour(now)) {
        store_->SetTimeRolBakTime({.to = *hour, .asked_at = now, .is_automatic = true});
        platform::post_message(platform::HWND_BROADCAST, g_uSetSvrEngine, kEngineTimeChanged, 0);
    }
}

}  // namespace zn
