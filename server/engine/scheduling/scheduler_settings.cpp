// How the scheduler reads its settings.
#include <utility>

#include "common/registry/registry.h"
#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "config/rules.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/devices/alarms/alarm_control.h"
#include "server/engine/scheduling/actions/event_actions.h"
#include "server/engine/scheduling/scheduler_state.h"
#include "services/time/trusted_clock.h"

namespace zn {

namespace {

// Notes outside the settings: a bit for each camera, and when each input's alarm ends.
constexpr char16_t kNotes[] = u"SOFTWARE\\Zorvane", kInstantRecords[] = u"Recorded by hand",
                   kAlarms[] = u"Alarms until";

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
    SYSTEMTIME local;
    utime_to_localstm(trusted_now(), local);
    return {local, holiday};
}

int SchdStatus1::UpdateHoliday() {
    SYSTEMTIME today;
    utime_to_localstm(trusted_now(), today);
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
    if (ReadProfiles() && apply) PlanBoard(false);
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
        PlanBoard(true);
        NoteInstantRecords();
    }
    return count > 0;
}

// True when the board must deliver something else now.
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

void SchdStatus1::PlanBoard(bool force) {
    Capture& capture = context_.capture();
    capture.ResetCamFrame(capture.GetVidFmt(), force);
    ReadProfiles();  // the presets were brought down to what the board can do
    capture.SetCamFrameRate();
}

void SchdStatus1::ReadMotionZones() {
    const ScheduleSlot slot = state_->slot_now();
    const bool scheduled = context_.GetOemType() == kOemWithMotionSchedule;
    std::lock_guard guard(state_->lock);
    for (int i = 0; i < kScheduledCameras; i++) {
        state_->cameras[i].motion_zone =
            motion_zone_at(slot, state_->motion->items.get(i), scheduled);
    }
}

// --- What a restart does not end -----------------------------------------------------------------
//
// The recorder also restarts by itself: by its schedule, for a new version, after a crash.

void SchdStatus1::ResumeInstantRecords() {
    uint32_t noted = 0;
    get_reg_dword(HKEY_LOCAL_MACHINE, kNotes, kInstantRecords, &noted);
    for (int i = 0; i < kScheduledCameras; i++) {
        if (!has_bit(noted, i)) continue;
        std::unique_lock guard(state_->lock);
        state_->events.SetInstant(i, true, hqtime_now_ms());
        const bool resumed = state_->events.is_instant(i);
        guard.unlock();
        if (!resumed) continue;
        context_.log().WriteLog(kLogNormal, kLogSystem,
                                u"%s: \"Record\" goes on until somebody ends it.",
                                camera_text(context_.settings(), i));
    }
}

void SchdStatus1::NoteInstantRecords() {
    std::lock_guard noting(state_->noting_lock);
    std::unique_lock guard(state_->lock);
    uint32_t now = 0, noted = 0;
    for (int i = 0; i < kScheduledCameras; i++) now |= uint32_t{state_->events.is_instant(i)} << i;
    guard.unlock();
    get_reg_dword(HKEY_LOCAL_MACHINE, kNotes, kInstantRecords, &noted);
    if (noted != now) set_reg_dword(HKEY_LOCAL_MACHINE, kNotes, kInstantRecords, now);
}

// A contact that has closed before gives no second signal, as motion does.
void SchdStatus1::ResumeAlarms() {
    std::array<utime, kAlarmContacts> ends{};
    uint32_t size = sizeof ends;
    if (!get_reg_binary(HKEY_LOCAL_MACHINE, kNotes, kAlarms, ends.data(), &size)) return;
    const utime now = trusted_now();
    std::lock_guard guard(state_->lock);
    EventSources& alarms = state_->events.sources(kEventAlarmIn);
    for (int i = 0; i < kAlarmContacts; i++) {
        const int64_t rest = ends[i] - now;
        const bool is_likely = rest <= alarms.setups[i].post_seconds * kSecond;  // by the clock
        if (rest > 0 && is_likely) alarms.ends[i] = hqtime_now_ms() + rest;
    }
}

void SchdStatus1::NoteAlarms() {
    constexpr int64_t kWorthIt = 5 * kSecond;  // a loose contact gives two signals a second
    std::array<utime, kAlarmContacts> ends{};
    bool changed = false;
    std::unique_lock guard(state_->lock);
    for (int i = 0; i < kAlarmContacts; i++) {
        const int64_t end = state_->events.sources(kEventAlarmIn).ends[i];
        changed |= end - state_->noted_alarms[i] > kWorthIt;
        ends[i] = end;
    }
    guard.unlock();
    if (!changed) return;
    state_->noted_alarms = ends;
    for (utime& end : ends) end += trusted_now() - hqtime_now_ms();
    set_reg_binary(HKEY_LOCAL_MACHINE, kNotes, kAlarms, ends.data(), sizeof ends);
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
    for (EventKind kind : {kEventMotion, kEventAlarmIn, kEventObjectWatch, kEventVideoLoss}) {
        state_->events.sources(kind).emergency = emergency_sources(*record, kind);
    }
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
