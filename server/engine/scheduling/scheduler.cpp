// The scheduler at work. How it reads its settings is in scheduler_settings.cpp.
#include "server/engine/scheduling/scheduler.h"

#include <utility>

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/devices/alarms/alarm_control.h"
#include "server/engine/scheduling/actions/event_actions.h"
#include "server/engine/scheduling/scheduler_state.h"
#include "server/engine/workers/server_workers.h"
#include "services/time/trusted_clock.h"

namespace zn {

namespace {

constexpr int kPassEvery = 500;
constexpr int kUsualRate = 6;
constexpr uint16_t kUsualResolution = 0x1012;
constexpr uint16_t kModelWithoutRates = 2;  // a board that delivers all that it can

constexpr Beeper::Tone kEventTone{1092, 30}, kStorageTone{2048, 50};

bool is_camera(int camera) { return camera >= 0 && camera < kScheduledCameras; }
bool is_contact(int input) { return input >= 0 && input < kAlarmContacts; }

}  // namespace

SchdStatus1::SchdStatus1(DvrSvrCtx& context)
    : context_(context), state_(std::make_unique<State>([&context](int output, bool on) {
          context.states().SetArmOutSts(output, on);
          return context.alarms().SendAlarm(output, on);
      })) {
    state_->limits_rates = context.capture().GetModelType() == kModelWithoutRates;
    UpdateHoliday();
    UpdateAlarmInEvtSetup();
    UpdateAlarmInSetup();
    UpdateMotionEvtSetup();
    UpdateObjWchEvtSetup();
    UpdateAlarmOutSetup();
    UpdateCameraSchedule(0);
    UpdateVideoLossSetup();
    UpdateCameraEnable(0);
    UpdateEmergencySetup();
    UpdatePosSetup();
    ResumeInstantRecords();
    ResumeAlarms();
}

SchdStatus1::~SchdStatus1() = default;

void SchdStatus1::Start() {
    if (!state_->started.exchange(true)) state_->thread.Every(kPassEvery, [this] { Pass(); });
}

void SchdStatus1::Stop() {
    state_->thread.Stop();
    state_->notes.Stop();
    state_->outputs.SwitchAllOff();  // otherwise they would stay on
}

// --- How a camera records now -------------------------------------------------------------------

uint32_t SchdStatus1::GetCurRecType(int camera, const uint8_t* picture, uint16_t resolution,
                                    utime time, int& source) {
    if (!state_->started || !is_camera(camera)) return kRecNone;
    // With the first picture of each minute, UpdateHoliday looks up what the schedule allows now.
    // The scheduler's thread would do that too late for the first picture of an hour.
    const utime minute = time / kMinute;
    if (state_->recorded_minute.exchange(minute) != minute) UpdateHoliday();
    const int64_t now = hqtime_now_ms();
    if (state_->limits_rates) {
        std::lock_guard guard(state_->lock);
        if (!state_->cameras[camera].limit.IsRecordingTimeAvailable(now)) return kRecNotDue;
    }
    if (picture) Watch(camera, picture, resolution, now);
    std::lock_guard guard(state_->lock);
    return state_->events.Decide(camera, now, source);
}

void SchdStatus1::Watch(int camera, const uint8_t* picture, uint16_t resolution, int64_t now) {
    CameraEvents& events = state_->events;
    std::lock_guard watching(state_->watch_lock);
    std::unique_lock guard(state_->lock);
    if (!events.is_live(camera)) return;
    const bool for_motion = events.is_watched(kEventMotion, camera);
    const bool for_objects = events.is_watched(kEventObjectWatch, camera);
    if (!for_motion && !for_objects) return;
    const State::Camera own = state_->cameras[camera];
    guard.unlock();

    auto& [motion, objects] = state_->watchers[camera];
    if (for_motion && motion.GetMotionDetect(picture, resolution, own.motion_zone, now) == 1) {
        guard.lock();
        const int64_t post = events.sources(kEventMotion).setups[camera].post_seconds * kSecond;
        const bool is_new = motion.BeginsEvent(events.is_recorded(kEventMotion, camera), post, now);
        const bool begins = events.Raise(kEventMotion, camera, now);
        guard.unlock();
        if (is_new || begins) QueueEvent(kEventMotion, camera);
    }
    if (for_objects && objects.GetObjectWatch(picture, resolution, own.object_zone, now)) {
        guard.lock();
        events.Raise(kEventObjectWatch, camera, now);
        guard.unlock();
        QueueEvent(kEventObjectWatch, camera);
    }
}

uint16_t SchdStatus1::GetResolution(int camera) {
    if (!is_camera(camera)) return context_.capture().GetVidFmt() | kUsualResolution;
    std::lock_guard guard(state_->lock);
    return state_->cameras[camera].profile.resolution;
}

int SchdStatus1::GetQuality(int camera) {
    std::lock_guard guard(state_->lock);
    return is_camera(camera) ? state_->cameras[camera].profile.quality : 0;
}

int SchdStatus1::GetFrameRate(int camera) {
    std::lock_guard guard(state_->lock);
    return is_camera(camera) ? state_->cameras[camera].profile.rate : kUsualRate;
}

int SchdStatus1::GetEmgcFrameRate(int camera) {
    std::lock_guard guard(state_->lock);
    return is_camera(camera) ? state_->cameras[camera].profile.emergency_rate : kUsualRate;
}

int SchdStatus1::IsEmgcRec(int camera) {
    std::lock_guard guard(state_->lock);
    return has_bit(state_->events.emergency_cameras(), camera);
}

int SchdStatus1::GetMaxPreRecTime(int camera) {
    std::lock_guard guard(state_->lock);
    return is_camera(camera) ? state_->events.longest_pre_seconds(camera) : 0;
}

int SchdStatus1::IsEventModeRec() {
    std::lock_guard guard(state_->lock);
    return state_->events.has_events();
}

int SchdStatus1::AllowsPosRecording(int camera) {
    std::lock_guard guard(state_->lock);
    return is_camera(camera) && state_->events.allowed(camera) & kRecPos;
}

int SchdStatus1::IsInstantRecord(int camera) {
    std::lock_guard guard(state_->lock);
    return is_camera(camera) && state_->events.is_instant(camera);
}

int SchdStatus1::SetInstantRecord(int camera, int on) {
    if (!is_camera(camera)) return 0;
    std::unique_lock guard(state_->lock);
    state_->events.SetInstant(camera, on, hqtime_now_ms());
    guard.unlock();
    NoteInstantRecords();
    return on;
}

// --- Events -------------------------------------------------------------------------------------

int SchdStatus1::SetAlarmInStatus(int input) {
    if (!UpdateAlarmInEvent(input)) return 0;
    QueueEvent(kEventAlarmIn, input);
    return 1;
}

int SchdStatus1::UpdateAlarmInEvent(int input) {
    if (!is_contact(input)) return 0;
    std::unique_lock guard(state_->lock);
    state_->events.Raise(kEventAlarmIn, input, hqtime_now_ms());
    guard.unlock();
    state_->notes.Post([this] { NoteAlarms(); });
    return 1;
}

void SchdStatus1::SetVideoLoss(int camera, int lost, bool starting) {
    if (!is_camera(camera)) return;
    std::unique_lock guard(state_->lock);
    const bool is_new = state_->events.SetVideoLoss(camera, lost, hqtime_now_ms(), starting);
    guard.unlock();
    if (is_new) QueueEvent(kEventVideoLoss, camera);
}

int SchdStatus1::SetPosStatus(int pos, int state) {
    if (!is_camera(pos)) return 0;
    std::lock_guard guard(state_->lock);
    if (state == kPosBegin || state == kPosEnd) {
        state_->events.SetPos(pos, state == kPosBegin, hqtime_now_ms());
    }
    return 1;
}

void SchdStatus1::AddMailNotify(uint32_t kind, int index) {
    context_.workers().mail.AddMailEvent({kind, index, getcurutime()});
}

void SchdStatus1::QueueEvent(EventKind kind, int source) {
    state_->thread.Post([=, this] {
        std::unique_lock guard(state_->lock);
        const EventSources& sources = state_->events.sources(kind);
        const Occurrence event{kind, source, sources.setups[source],
                               has_bit(sources.emergency, source)};
        const auto outputs = state_->output_setups;
        guard.unlock();

        log_event(context_, event);
        for (int output = 0; output < context_.alarms().output_count(); output++) {
            if (!has_bit(event.setup.outputs, output)) continue;
            const cfgSET_ARMOUT_ITEM& item = outputs->items.get(output);
            SetAlarmOutSts(kind, output, item.nRunTime * kSecond, item.uRetryTimes, 1);
        }
        FollowEmergencies();
        announce_event(context_, event);
        if (event.setup.beep && kind != kEventVideoLoss) state_->beeper.Beep(kEventTone);
    });
}

// --- The thread ---------------------------------------------------------------------------------

void SchdStatus1::Pass() {
    const utime local = utime_to_localutime(trusted_now());
    if (std::exchange(state_->minute, local / kMinute) != local / kMinute) {
        UpdateHoliday();
        UpdateCameraSchedule(1);
    }
    ReadMotionZones();

    const int64_t now = hqtime_now_ms();
    std::unique_lock guard(state_->lock);
    state_->events.Expire(now);
    const bool video_loss_beep = state_->events.beeps_for_video_loss();
    const uint64_t overdue = state_->events.TakeOverdue(now);
    guard.unlock();
    for (int camera = 0; camera < kScheduledCameras; camera++)
        if (has_bit(overdue, camera)) QueueEvent(kEventVideoLoss, camera);
    FollowEmergencies();
    state_->outputs.Pass(now);

    state_->even_pass = !state_->even_pass;
    if (state_->even_pass ? state_->outputs.storage_beep() : video_loss_beep) {
        state_->beeper.Beep(state_->even_pass ? kStorageTone : kEventTone);
    }
}

// A camera has its emergency rate for as long as it records an emergency.
void SchdStatus1::FollowEmergencies() {
    std::unique_lock guard(state_->lock);
    const uint64_t emergencies = state_->events.emergency_cameras();
    const uint64_t changed = std::exchange(state_->planned_emergencies, emergencies) ^ emergencies;
    std::vector<int> to_plan;
    for (int camera = 0; camera < kScheduledCameras; camera++) {
        auto& [profile, limit, motion_zone, object_zone] = state_->cameras[camera];
        if (!has_bit(changed, camera) || profile.rate == profile.emergency_rate) continue;
        limit.SetRate(has_bit(emergencies, camera) ? profile.emergency_rate : profile.rate,
                      hqtime_now_ms());
        to_plan.push_back(camera);
    }
    guard.unlock();
    for (int camera : to_plan) context_.capture().SetCamFrameRate(camera, emergencies);
}

void SchdStatus1::SetTimeRollBack() {
    UpdateHoliday();
    UpdateCameraSchedule(1);
}

// --- Alarm outputs ------------------------------------------------------------------------------

int SchdStatus1::SetAlarmOutSts(uint32_t cause, int output, int64_t ms, int retries, int on) {
    if (!on) {
        state_->outputs.SwitchOff(cause, output);
        return is_contact(output);
    }
    const auto result = state_->outputs.SwitchOn(cause, output, ms, retries, hqtime_now_ms());
    if (result == AlarmOutputs::Result::kSwitchedOn) {
        context_.log().WriteLog(kLogNormal, kLogAlarmOut, u"%s: %s",
                                alarm_output_text(context_.settings(), output), kAlarmOutputOn);
    }
    return result != AlarmOutputs::Result::kRefused;
}

void SchdStatus1::SetAlarmOutSuccess(int output, int success) {
    state_->outputs.SetSuccess(output, success);
}

int SchdStatus1::GetStgFullAlarmOutNum() { return state_->outputs.held_by(kEventStorage); }
void SchdStatus1::SetStgFullBeep(int on) { state_->outputs.set_storage_beep(on); }
int SchdStatus1::GetStgFullBeep() { return state_->outputs.storage_beep(); }

}  // namespace zn
