#include "platform/board/turns.h"

#include <utility>

namespace platform::board {

static Turns::Time period_of(int rate) { return Turns::Time(std::chrono::seconds(1)) / rate; }

Turns::Due Turns::take(Time now, int rate) {
    constexpr std::chrono::milliseconds kGap{500};
    const bool has_gap = now - next_ >= kGap;
    Due due;
    for (; next_ <= now; next_ += period_of(rate_)) {
        due.missed += has_gap && due.turn;
        due.turn = next_;
    }
    if (std::exchange(rate_, rate) == rate) return due;
    if (rate <= 0) {
        next_ = Time::max();
        return {};
    }
    const Time period = period_of(rate);
    next_ = (now / period + 1) * period;  // cameras with the same rate are due together
    return due;
}

}  // namespace platform::board
