#include "server/engine/scheduling/camera_events.h"

#include <algorithm>
#include <utility>

#include "common/time/utime.h"

namespace zn {

namespace {

constexpr int kPosPriority = 70;
constexpr int kInstantPriority = 1000;
constexpr int kEmergencyBonus = 100;

constexpr uint32_t kOpenEnded = kRecVideoLoss | kRecInstant | kRecPos;  // have no end time
constexpr uint32_t kFromElsewhere = kRecAlarm | kRecPos;                // don't come from a camera
constexpr uint32_t kBeyondSchedule = kRecInstant | kRecVideoLoss;       // recorded at any hour

size_t index_of(EventKind kind) {
    return std::ranges::find(kEventRules, kind, &EventRule::kind) - kEventRules;
}

const EventRule* rule_of_type(uint32_t type) {
    const EventRule* found = std::ranges::find(kEventRules, type, &EventRule::type);
    return found == std::end(kEventRules) ? nullptr : found;
}

}  // namespace

// --- Settings -----------------------------------------------------------------------------------

EventSources& CameraEvents::sources(EventKind kind) { return sources_[index_of(kind)]; }

const EventSources& CameraEvents::sources(EventKind kind) const { return sources_[index_of(kind)]; }

void CameraEvents::Allow(int camera, uint32_t types, int64_t now) {
    Camera& own = cameras_[camera];
    own.allowed = types;
    if (!(own.event.type & (types | kBeyondSchedule))) own.event = {};
    Join(camera, now);
}

bool CameraEvents::Enable(int camera, bool on, int64_t now) {
    if (cameras_[camera].enabled == on) return false;
    cameras_[camera].enabled = on;
    cameras_[camera].instant &= on;
    FollowVideoLoss(now);
    return true;
}

void CameraEvents::LinkPos(int pos, int camera, int64_t now) {
    if (pos_cameras_[pos] != camera) SetPos(pos, false, now);
    pos_cameras_[pos] = camera;
}

// --- Priorities ---------------------------------------------------------------------------------

bool CameraEvents::is_emergency(const Event& event) const {
    const EventRule* rule = rule_of_type(event.type);
    return rule && has_bit(sources(rule->kind).emergency, event.source);
}

int CameraEvents::priority(const Event& event) const {
    if (const EventRule* rule = rule_of_type(event.type)) {
        return rule->priority + (is_emergency(event) ? kEmergencyBonus : 0);
    }
    return event.type == kRecInstant ? kInstantPriority : event.type == kRecPos ? kPosPriority : 0;
}

bool CameraEvents::Offer(int camera, const Event& event) {
    Camera& own = cameras_[camera];
    if (!is_live(camera) || !(event.type & (own.allowed | kBeyondSchedule))) return false;
    const bool same_type = own.event.type == event.type;
    const bool goes_on = same_type && own.event.source == event.source;
    if (!goes_on && priority(event) <= priority(own.event)) return false;
    own.event = event;
    return !same_type;
}

bool CameraEvents::is_running(EventKind kind, int source, int64_t now) const {
    if (kind == kEventVideoLoss) return is_missing(source);
    return now < sources(kind).ends[source] && (kind == kEventAlarmIn || cameras_[source].enabled);
}

void CameraEvents::End(int camera, int64_t now) {
    cameras_[camera].event = {};
    Join(camera, now);
}

void CameraEvents::Join(int camera, int64_t now) {
    if (is_instant(camera)) Offer(camera, {kRecInstant, camera});
    for (const EventRule& rule : kEventRules) {
        const EventSources& own = sources(rule.kind);
        for (int source = 0; source < kScheduledCameras; source++) {
            if (has_bit(own.setups[source].cameras, camera) && is_running(rule.kind, source, now))
                Offer(camera, {rule.type, source, own.ends[source]});
        }
    }
    for (int pos = 0; pos < kScheduledCameras; pos++) {
        if (has_bit(running_pos_, pos) && pos_cameras_[pos] == camera)
            Offer(camera, {kRecPos, pos});
    }
}

// --- What happens -------------------------------------------------------------------------------

bool CameraEvents::Raise(EventKind kind, int source, int64_t now) {
    Expire(now);
    const EventSetup& setup = sources(kind).setups[source];
    const Event event{record_kind_of(kind), source, now + setup.post_seconds * kSecond};
    sources(kind).ends[source] = event.end;
    bool begins = false;
    for (int camera = 0; camera < kScheduledCameras; camera++) {
        if (has_bit(setup.cameras, camera)) begins |= Offer(camera, event);
    }
    return begins;
}

bool CameraEvents::SetVideoLoss(int camera, bool lost, int64_t now, bool starting) {
    Camera& own = cameras_[camera];
    if (starting) own.signal = Signal::kUnknown;
    const Signal before = std::exchange(own.signal, lost ? Signal::kLost : Signal::kPresent);
    if (!lost) {
        own.overdue_from = kNever;
    } else if (before == Signal::kUnknown) {
        own.overdue_from = now + kMinute;
    }
    FollowVideoLoss(now);
    return before == Signal::kPresent && is_missing(camera);
}

uint64_t CameraEvents::TakeOverdue(int64_t now) {
    uint64_t overdue = 0;
    for (int camera = 0; camera < kScheduledCameras; camera++) {
        if (!is_missing(camera) || now < cameras_[camera].overdue_from) continue;
        cameras_[camera].overdue_from = kNever;
        overdue |= uint64_t{1} << camera;
    }
    return overdue;
}

void CameraEvents::FollowVideoLoss(int64_t now) {
    const auto& setups = sources(kEventVideoLoss).setups;
    for (int camera = 0; camera < kScheduledCameras; camera++) {
        Event& event = cameras_[camera].event;
        const bool orphan = (event.type & ~kFromElsewhere) && !cameras_[event.source].enabled;
        const bool over =
            event.type == kRecVideoLoss &&
            !(is_missing(event.source) && has_bit(setups[event.source].cameras, camera));
        if (!is_live(camera) || orphan || over) event = {};
        Join(camera, now);
    }
    for (int camera = 0; camera < kScheduledCameras; camera++) {
        if (is_missing(camera)) Raise(kEventVideoLoss, camera, now);
    }
}

void CameraEvents::SetPos(int pos, bool begins, int64_t now) {
    const int camera = pos_cameras_[pos];
    if (camera >= kScheduledCameras) return;
    const Event& event = cameras_[camera].event;
    running_pos_ = (running_pos_ & ~(1u << pos)) | uint32_t{begins} << pos;
    if (begins) {
        Expire(now);
        Offer(camera, {kRecPos, pos});
    } else if (event.type == kRecPos && event.source == pos) {
        End(camera, now);
    }
}

void CameraEvents::SetInstant(int camera, bool on, int64_t now) {
    Camera& own = cameras_[camera];
    own.instant = on && own.enabled;
    if (own.event.type == kRecInstant) own.event = {};
    Join(camera, now);
}

void CameraEvents::Expire(int64_t now) {
    for (int camera = 0; camera < kScheduledCameras; camera++) {
        const Event& event = cameras_[camera].event;
        if ((event.type & ~kOpenEnded) && now >= event.end) End(camera, now);
    }
}

// --- What follows -------------------------------------------------------------------------------

uint32_t CameraEvents::Decide(int camera, int64_t now, int& source) {
    if (!is_live(camera)) return kRecNone;
    Expire(now);
    const Camera& own = cameras_[camera];
    source = own.event.source;
    if (own.event.type != kRecNone) return own.event.type;
    return own.allowed & kRecPrealarm ? uint32_t{kRecPrealarm} : own.allowed & kRecContinuous;
}

bool CameraEvents::is_live(int camera) const {
    return cameras_[camera].enabled && cameras_[camera].signal == Signal::kPresent;
}

bool CameraEvents::is_missing(int camera) const {
    return cameras_[camera].enabled && cameras_[camera].signal == Signal::kLost;
}

bool CameraEvents::is_watched(EventKind kind, int camera) const {
    const uint64_t linked = sources(kind).setups[camera].cameras;
    const uint32_t type = record_kind_of(kind);
    for (int i = 0; i < kScheduledCameras; i++) {
        const Camera& other = cameras_[i];
        const bool counts = other.enabled || other.signal == Signal::kPresent;
        if (has_bit(linked, i) && counts && (other.allowed & type)) return true;
    }
    return false;
}

bool CameraEvents::is_recorded(EventKind kind, int source) const {
    return std::ranges::any_of(cameras_, [&](const Camera& camera) {
        return camera.event.type == record_kind_of(kind) && camera.event.source == source;
    });
}

bool CameraEvents::has_events() const {
    return std::ranges::any_of(cameras_, [](const Camera& camera) { return camera.event.type; });
}

uint64_t CameraEvents::emergency_cameras() const {
    uint64_t set = 0;
    for (int i = 0; i < kScheduledCameras; i++) {
        set |= uint64_t{is_emergency(cameras_[i].event)} << i;
    }
    return set;
}

uint32_t CameraEvents::longest_pre_seconds(int camera) const {
    const uint32_t allowed = cameras_[camera].allowed;
    uint32_t longest = 0;
    for (const EventRule& rule : kEventRules) {
        if (!(allowed & kRecPrealarm) || !(allowed & rule.type)) continue;
        for (const EventSetup& setup : sources(rule.kind).setups) {
            if (has_bit(setup.cameras, camera)) longest = std::max(longest, setup.pre_seconds);
        }
    }
    return longest;
}

// Not for a camera that may still be connecting: that is no event yet.
bool CameraEvents::beeps_for_video_loss() const {
    for (int camera = 0; camera < kScheduledCameras; camera++) {
        const bool is_event = is_missing(camera) && cameras_[camera].overdue_from == kNever;
        if (is_event && sources(kEventVideoLoss).setups[camera].beep) return true;
    }
    return false;
}

}  // namespace zn
