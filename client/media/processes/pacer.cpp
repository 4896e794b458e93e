#include "client/media/processes/pacer.h"

#include <algorithm>
#include <cstdlib>

#include "common/time/utime.h"

namespace zn {
namespace {

constexpr std::chrono::milliseconds kTooLate(100);

utime at_speed(utime span, int speed) {
    const int factor = std::abs(speed);
    if (factor != 2 && factor != 4 && factor != 6 && factor != 8) return span;
    return speed > 0 ? span / factor : span * factor;
}

}  // namespace

void Pacer::set_speed(int speed) {
    speed_ = speed;
    start_over();
}

std::optional<Pacer::Clock::time_point> Pacer::moment_of(utime time, bool forward) const {
    constexpr utime kYear = 365 * kDay;  // keeps any time within the clock's range
    const utime span =
        std::clamp(forward ? time - anchor_time_ : anchor_time_ - time, -kYear, kYear);
    // Cameras may overtake each other a little. More is a jump, from which pacing begins anew.
    if (anchor_time_ == 0 || span <= -kSecond) return {};
    return anchor_moment_ + std::chrono::milliseconds(at_speed(span, speed_));
}

bool Pacer::is_overdue(utime time, bool forward, Clock::time_point now) const {
    const std::optional<Clock::time_point> moment = moment_of(time, forward);
    return moment && now - *moment > kTooLate;
}

Pacer::Clock::time_point Pacer::due(utime time, bool forward, Clock::time_point now) {
    if (speed_ == kFastest || time == 0) return now;
    if (const std::optional<Clock::time_point> moment = moment_of(time, forward)) {
        // A longer pause in the recording is cut down to this: a second, or in slow motion as long
        // as a recorded second takes (4 s at speed -4).
        const std::chrono::milliseconds longest(std::max(at_speed(kSecond, speed_), kSecond));
        if (*moment - now <= longest) return *moment;
        now += longest;
    }
    anchor_time_ = time;
    return anchor_moment_ = now;
}

}  // namespace zn
