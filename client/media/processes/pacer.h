// Says when a recorded picture is due, by its time and the speed.
#pragma once

#include <chrono>
#include <optional>

#include "common/types.h"

namespace zn {

class Pacer {
 public:
    using Clock = std::chrono::steady_clock;
    static constexpr int kFastest = -1;

    // 2, 4, 6 and 8 play that many times faster, and -2, -4, -6 and -8 slower. With kFastest,
    // pictures are always due at once. All other values give the normal pace.
    void set_speed(int speed);
    int speed() const { return speed_; }
    void start_over() { anchor_time_ = 0; }  // the next picture is due at once

    // When to show the picture: at most a second from now, so that nobody waits for the end of a
    // gap in the recording. In slow motion it is more, such as four seconds at speed -4, because a
    // recorded second takes that long.
    Clock::time_point due(utime time, bool forward, Clock::time_point now);
    // Whether the picture is so late that it should be drawn only if its camera has no newer one.
    bool is_overdue(utime time, bool forward, Clock::time_point now) const;

 private:
    std::optional<Clock::time_point> moment_of(utime time, bool forward) const;

    int speed_ = 0;
    utime anchor_time_ = 0;  // the picture of this time was due at anchor_moment_
    Clock::time_point anchor_moment_;
};

}  // namespace zn
