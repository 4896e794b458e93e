// How the scheduler reads its settings.
#include <utility>

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "config/rules.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/devices/alarms/alarm_control.h"
#include "server/engine/scheduling/actions/event_actions.h"
#include "server/engine/scheduling/scheduler_state.h"
#include "services/identity/app_id.h"
#include "services/time/trusted_clock.h"

namespace zn {

namespace {

template <class Zone>
EventSetup setup_of(const SetupWatchItem<Zone>& item) {
    return {.pre_seconds = event_seconds(item.uPreRecTime),
            .post_seconds = event_seconds(item.uPostRecTime),
            .cameras = item.uLinkCam,
            .outputs = item.uLinkArmOut,
            .preset_camera = item.uPresetCam,
            .preset = item.uPresetNum,
            .full_screen = item.uFullScreen,
            .beep = item.bUseBeep != 0};
}

EventSetup setup_of(const cfgSET_EVT_ARMIN_ITEM& item) {
    return {.pre_seconds = event_seconds(item.uPreRecTime),
            .post_seconds = event_seconds(item.uPostRecTime),
            .cameras = item.cbLinkCam,
            .outputs = item.cbLinkRly,
            .preset_camera = item.uPresetCam,
            .preset = item.uPresetNum,
            .beep = item.uBeep != 0};
}

EventSetup setup_of(const cfgSET_VLOSS_ITEM& item) {
    return {.cameras = item.bLinkRec,
            .outputs = item.bLinkAlmOut,
            .preset_camera = item.uPresetCam,
            .preset = item.uPresetNum,
            .beep = item.bBeep != 0};
}

template <class Record>
void take_setups(EventSources& sources, const Record& record) {
    for (int i = 0; i < kScheduledCameras; i++) sources.setups[i] = setup_of(record.items.get(i));
}

}  // namespace

// --- Schedules ----------------------------------------------------------------------------------

ScheduleSlot SchdStatus1::State::slot_now() const {
    const SYSTEMTIME local = utime_to_localstm(trusted_now());
    return {local, holiday};
}

int SchdStatus1::UpdateHoliday() {
    const SYSTEMTIME today = utime_to_localstm(trusted_now());
    state_->holiday = is_holiday(*context_.settings().Get<cfgSET_HOLIDAY>(), today.wYear,
                                 today.wMonth, today.wDay);
    return UpdateRecordingSchedule();
}

int SchdStatus1::UpdateRecordingSchedule() {
    const auto schedule = context_.settings().Get<cfgSET_RECSCHD>();
    if (schedule->items.size() == 0) return 0;
    const ScheduleSlot slot = state_->slot_now();
    std::lock_guard guard(state_->lock);
    for (int i = 0; i < kScheduledCameras; i++)
        state_->events.Allow(i, allowed_at(slot, *schedule, i), hqtime_now_ms());
    return 1;
}

int SchdStatus1::UpdateCameraSchedule(int apply) {
    if (context_.settings().Get<cfgSET_CAMABILITY>()->items.size() == 0) return 0;
    if (ReadProfiles() && apply) PlanBoard();
    return 1;
}

int SchdStatus1::UpdateCameraEnable(int apply) {
    const auto cameras = context_.settings().Get<cfgSET_CAMERA>();
    const int count = std::min({cameras->items.size(), context_.GetCamCount(), kScheduledCameras});
    bool changed = false;
    std::unique_lock guard(state_->lock);
    for (int i = 0; i < count; i++) {
        changed |= state_->events.Enable(i, cameras->items[i].bEnable, hqtime_now_ms());
    }
    guard.unlock();
    if (changed && apply) {
        PlanBoard();
        NoteInstantRecords();
    }
    return count > 0;
}

// True when the board must deliver another resolution or rate now.
bool SchdStatus1::ReadProfiles() {
    const auto schedule = context_.settings().Get<cfgSET_CAMSCHD>();
    const auto presets = context_.settings().Get<cfgSET_CAMABILITY>();
    const ScheduleSlot slot = state_->slot_now();
    std::lock_guard guard(state_->lock);
    const uint64_t emergencies = state_->events.emergency_cameras();
    bool changed = false;
    for (int i = 0; i < kScheduledCameras; i++) {
        State::Camera& camera = state_->cameras[i];
        const PictureProfile now = profile_at(slot, *schedule, *presets, i);
        const PictureProfile old = std::exchange(camera.profile, now);
        changed |= now.resolution != old.resolution || now.rate != old.rate ||
                   now.emergency_rate != old.emergency_rate;
        camera.limit.SetRate(has_bit(emergencies, i) ? now.emergency_rate : now.rate,
                             hqtime_now_ms());
    }
    return changed;
}

void SchdStatus1::PlanBoard() {
    Capture& capture = context_.capture();
    capture.ResetCamFrame(capture.GetVidFmt());
    ReadProfiles();  // ResetCamFrame may have changed the presets
    capture.SetCamFrameRate();
}

void SchdStatus1::ReadMotionZones() {
    const ScheduleSlot slot = state_->slot_now();
    const bool scheduled = context_.GetOemType() == kOemKro;
    std::lock_guard guard(state_->lock);
    for (int i = 0; i < kScheduledCameras; i++) {
        state_->cameras[i].motion_zone =
            motion_zone_at(slot, state_->motion->items.get(i), scheduled);
    }
}

// --- Events -------------------------------------------------------------------------------------

int SchdStatus1::UpdateAlarmInEvtSetup() {
    const auto record = context_.settings().Get<cfgSET_EVT_ARMIN>();
    std::lock_guard guard(state_->lock);
    take_setups(state_->events.sources(kEventAlarmIn), *record);
    return 1;
}

int SchdStatus1::UpdateAlarmInSetup() {
    context_.alarms().UpdateAlarmInSetup();
    return 1;
}

int SchdStatus1::UpdateMotionEvtSetup() {
    const auto record = context_.settings().Get<cfgSET_MOTION>();
    std::unique_lock guard(state_->lock);
    take_setups(state_->events.sources(kEventMotion), *record);
    state_->motion = record;
    guard.unlock();
    ReadMotionZones();
    return 1;
}

int SchdStatus1::UpdateObjWchEvtSetup() {
    const auto record = context_.settings().Get<cfgSET_OBJWCH>();
    std::lock_guard guard(state_->lock);
    take_setups(state_->events.sources(kEventObjectWatch), *record);
    for (int i = 0; i < kScheduledCameras; i++) {
        state_->cameras[i].object_zone = object_zone(record->items.get(i));
    }
    return 1;
}

int SchdStatus1::UpdateVideoLossSetup() {
    const auto record = context_.settings().Get<cfgSET_VLOSS>();
    std::lock_guard guard(state_->lock);
    take_setups(state_->events.sources(kEventVideoLoss), *record);
    state_->events.FollowVideoLoss(hqtime_now_ms());
    return 1;
}

int SchdStatus1::UpdateAlarmOutSetup() {
    const auto record = context_.settings().Get<cfgSET_ARMOUT>();
    std::lock_guard guard(state_->lock);
    state_->output_setups = record;
    return 1;
}

void SchdStatus1::UpdateEmergencySetup() {
    const auto record = context_.settings().Get<cfgSET_EMGC>();
    std::lock_guard guard(state_->lock);
    for (const EventRule& rule : kEventRules)
        state_->events.sources(rule.kind).emergency = emergency_sources(*record, rule.kind);
}

int SchdStatus1::UpdatePosSetup() {
    const auto record = context_.settings().Get<cfgSET_POS_SETTING_LIST>();
    std::array<int, kScheduledCameras> cameras{};
    for (const cfgSET_POS_SETTING& pos : record->items) {
        if (pos.uPosId < cameras.size()) cameras[pos.uPosId] = pos.uLinkCam;
    }
    std::lock_guard guard(state_->lock);
    for (int pos = 0; pos < kScheduledCameras; pos++)
        state_->events.LinkPos(pos, cameras[pos], hqtime_now_ms());
    return 1;
}

}  // namespace zn
