// Tells when the pictures of one camera are due. Each of these moments is a turn. If the thread
// that captures is late, several turns may have passed. Then it captures only one picture, for the
// last of them, because an input keeps only its newest picture.
#pragma once

#include <chrono>
#include <optional>

namespace platform::board {

// How long a picture or a block of sound may wait for the recorder. When the thread that captures
// is late by more than this, it leaves sound out, too.
constexpr std::chrono::milliseconds kMostLate{1500};

class Turns {
 public:
    using Time = std::chrono::steady_clock::duration;  // since the clock's start
    struct Due {
        std::optional<Time> turn;
        // How many turns before that one were skipped. Counted only when the thread is late by half
        // a second or more.
        int missed = 0;
    };

    // The turns since the last call. A new rate, in pictures a second, holds from now on.
    Due take(Time now, int rate);
    Time next() const { return next_; }

 private:
    int rate_ = 0;
    Time next_ = Time::max();
};

}  // namespace platform::board
