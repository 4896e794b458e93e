#include "server/engine/devices/alarms/alarm_input.h"

namespace zn {

AlarmInput::Signal AlarmInput::Check(bool closed, int64_t now) {
    constexpr int64_t kShortestRepeat = 500;
    const bool triggered = closed_ == !closed && closed != action.normally_closed;
    closed_ = closed;
    const int64_t elapsed = last_signal_ ? now - *last_signal_ : INT64_MAX;

    if (triggered && !active_) {
        active_ = shown_ = true;
        last_signal_ = now;
        return elapsed < action.post_time ? Signal::kSameAlarm : Signal::kNewAlarm;
    }
    if (elapsed > action.post_time) shown_ = false;
    if (!triggered) {
        if (elapsed > action.discard_time) active_ = false;
        return Signal::kNone;
    }
    if (elapsed < action.discard_time || elapsed <= kShortestRepeat) return Signal::kNone;
    last_signal_ = now;
    return Signal::kSameAlarm;
}

}  // namespace zn
