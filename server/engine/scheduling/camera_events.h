// Decides which event each camera records. An event can make several cameras record, also when it
// comes from another camera or from an alarm input. When there are several events, a camera records
// the one with the highest priority. This class knows no clock, lock or device; times are in ms.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "server/engine/scheduling/event_types.h"

namespace zn {

// The events that make cameras record. When a camera's event ends and several others of the same
// priority are still running, it records the one that stands first here.
struct EventRule {
    EventKind kind;
    int priority;
    RecordKind type = record_kind_of(kind);
};
constexpr EventRule kEventRules[] = {
    {kEventAlarmIn, 80}, {kEventVideoLoss, 90}, {kEventMotion, 60}, {kEventObjectWatch, 60}};
static_assert(std::ranges::all_of(kEventRules, &EventRule::type));

// What follows from an event at one camera or alarm input.
struct EventSetup {
    uint32_t pre_seconds = 0, post_seconds = 0;
    uint64_t cameras = 0;  // the cameras that record the event
    uint64_t outputs = 0;
    int preset_camera = 0, preset = 0;
    uint16_t full_screen = 0;
    bool beep = false;
};

// One kind of event, by source.
struct EventSources {
    std::array<EventSetup, kScheduledCameras> setups;
    uint64_t emergency = 0;  // sources that outrank the others and raise the frame rate
    std::array<int64_t, kScheduledCameras> ends{};  // when each source's last event ends
};

class CameraEvents {
 public:
    // --- Settings
    // `kind` is motion, alarm input, object watch or video loss. After a change of the settings for
    // video loss, call FollowVideoLoss.
    EventSources& sources(EventKind kind);
    const EventSources& sources(EventKind kind) const;
    // The RecordKind bits that the camera's schedule allows now. An event whose bit is missing ends
    // at this camera, unless it is a video loss or a recording by hand. An event that is
    // still running and whose bit is new is recorded from now on.
    void Allow(int camera, uint32_t types, int64_t now);
    uint32_t allowed(int camera) const { return cameras_[camera].allowed; }
    bool Enable(int camera, bool on, int64_t now);  // true when that is a change
    void LinkPos(int pos, int camera, int64_t now);

    // --- What happens
    // Begins or prolongs the recordings of the source's cameras. True when one of the cameras
    // begins to record this kind of event.
    bool Raise(EventKind kind, int source, int64_t now);
    // True when an enabled camera that had a picture loses it. Not when the camera is `starting`
    // anew, for example with another address.
    bool SetVideoLoss(int camera, bool lost, int64_t now, bool starting = false);
    // The cameras whose first picture has been missing for a minute; each is returned once. Many
    // cameras take longer to start than the recorder, so this is not reported at once. But it must
    // be reported, because a power cut may have killed the camera.
    uint64_t TakeOverdue(int64_t now);
    void FollowVideoLoss(int64_t now);
    void SetPos(int pos, bool begins, int64_t now);
    // A recording by hand lasts until it is ended here, or the camera is switched off.
    void SetInstant(int camera, bool on, int64_t now);
    void Expire(int64_t now);

    // --- What follows
    // How the camera is to be recorded now: a RecordKind, and for an event its source.
    uint32_t Decide(int camera, int64_t now, int& source);
    bool is_live(int camera) const;  // it is enabled and has a picture
    bool is_instant(int camera) const { return cameras_[camera].instant; }
    // Whether any camera would record motion or an object that is seen at this one.
    bool is_watched(EventKind kind, int camera) const;
    bool is_recorded(EventKind kind, int source) const;  // by any camera, now
    bool has_events() const;
    uint64_t emergency_cameras() const;
    uint32_t longest_pre_seconds(int camera) const;
    bool beeps_for_video_loss() const;

 private:
    static constexpr int64_t kNever = INT64_MAX;
    enum class Signal { kUnknown, kPresent, kLost };
    struct Event {
        uint32_t type = kRecNone;
        int source = 0;
        int64_t end = 0;  // only for events that end by themselves
    };
    struct Camera {
        bool enabled = false, instant = false;
        Signal signal = Signal::kUnknown;
        int64_t overdue_from = kNever;  // when a missing first picture is reported
        uint32_t allowed = 0;
        Event event;
    };

    bool is_emergency(const Event& event) const;
    int priority(const Event& event) const;
    bool is_missing(int camera) const;  // it is enabled and known to have no picture
    // Lets the camera record the event if it outranks or prolongs the camera's own. True when the
    // RecordKind changes.
    bool Offer(int camera, const Event& event);
    bool is_running(EventKind kind, int source, int64_t now) const;
    void End(int camera, int64_t now);
    // Offers all running events to a camera. When they began, it may have had no picture, not been
    // on the schedule, or have recorded something more important. Call it whenever the camera's
    // event is taken away.
    void Join(int camera, int64_t now);

    std::array<Camera, kScheduledCameras> cameras_;
    std::array<EventSources, std::size(kEventRules)> sources_;
    std::array<int, kScheduledCameras> pos_cameras_{};
    uint32_t running_pos_ = 0;  // a bit for each till in a transaction
};

}  // namespace zn
