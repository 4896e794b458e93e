// Turns the states of one contact of the board into alarms. Times are in ms.
#pragma once

#include <cstdint>
#include <optional>

namespace zn {

struct AlarmAction {
    bool normally_closed = false;  // an alarm opens the contact, instead of closing it
    int64_t discard_time = 0;      // how long after a signal further ones do not count
    int64_t post_time = 0;         // how long an alarm lasts
};

class AlarmInput {
 public:
    enum class Signal { kNone, kNewAlarm, kSameAlarm };

    // The first call only learns the contact's state, and is never a signal.
    Signal Check(bool closed, int64_t now);
    bool is_shown() const { return shown_; }  // whether consoles show it as on

    AlarmAction action;

 private:
    std::optional<bool> closed_;
    std::optional<int64_t> last_signal_;
    bool active_ = false;  // within the discard time
    bool shown_ = false;
};

}  // namespace zn
