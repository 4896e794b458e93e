// When the pictures of one camera are due. The turns that a late thread has missed are handed out
// afterwards, each with its own time.
#pragma once

#include <chrono>
#include <vector>

namespace platform::board {

// How long a picture or a block of sound may wait to be taken, and again to be fetched.
constexpr std::chrono::milliseconds kMostLate{1500};

class Turns {
 public:
    using Time = std::chrono::steady_clock::duration;  // since the clock's start
    struct Due {
        std::vector<Time> times;
        int missed = 0;  // longer ago than kMostLate
    };

    // The turns since the last call. A new rate, in pictures a second, holds from now on.
    Due take(Time now, int rate);
    Time next() const { return next_; }

 private:
    int rate_ = 0;
    Time next_ = Time::max();
};

}  // namespace platform::board
