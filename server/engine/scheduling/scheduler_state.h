// What the scheduler holds, for its own source files only.
#pragma once

#include <atomic>
#include <mutex>

#include "common/sync/worker.h"
#include "config/records/devices.h"
#include "server/engine/scheduling/actions/alarm_outputs.h"
#include "server/engine/scheduling/actions/beeper.h"
#include "server/engine/scheduling/camera_events.h"
#include "server/engine/scheduling/schedule_slot.h"
#include "server/engine/scheduling/scheduler.h"

namespace zn {

struct SchdStatus1::State {
    static constexpr size_t kMostWaitingEvents = 1000;

    struct Camera {
        PictureProfile profile;
        RateLimit limit;
        WatchZone motion_zone, object_zone;
    };
    struct Watchers {
        MotionDetectControl motion;
        ObjWchControl objects;
    };

    explicit State(AlarmOutputs::Switch to_device) : outputs(std::move(to_device)) {}

    ScheduleSlot slot_now() const;

    bool limits_rates = false;
    std::atomic<bool> started = false, holiday = false;
    std::atomic<utime> recorded_minute = 0;  // the minute whose recording schedule is in force

    std::mutex watch_lock;  // guards the watchers; taken before `lock`
    std::array<Watchers, kScheduledCameras> watchers;

    // Guards the registry value that lists the cameras recorded by hand; taken before `lock`.
    std::mutex noting_lock;
    // When each contact's alarm ends, as NoteAlarms last noted it. Used only by the thread `notes`.
    std::array<int64_t, kAlarmContacts> noted_alarms{};

    // Guards the four below. Unlock it before you call other parts of the recorder.
    std::mutex lock;
    CameraEvents events;
    std::array<Camera, kScheduledCameras> cameras;
    std::shared_ptr<const cfgSET_MOTION> motion;
    std::shared_ptr<const cfgSET_ARMOUT> output_setups;

    AlarmOutputs outputs;
    Beeper beeper;

    // Used only by `thread`.
    utime minute = 0;  // the local minute whose schedules are in force
    uint64_t planned_emergencies = 0;
    bool even_pass = false;

    Worker thread{kMostWaitingEvents};
    Worker notes{1};  // notes alarms: their reporters must not wait for the system disk
};

}  // namespace zn
