// Which of a camera's pictures are not decoded. A PC that is too slow leaves out all from one that
// has waited too long up to the next that needs none before it. Else all that is shown and recorded
// would be late by more and more.
#pragma once

#include <chrono>

namespace platform::board {

class Omissions {
 public:
    using Time = std::chrono::steady_clock::time_point;
    static constexpr std::chrono::seconds kMostLate{1};
    // Some streams never mark a picture as one that needs none before it.
    std::chrono::seconds longest_group{12};

    void wait_for_key(Time now) { key_due_ = now + longest_group; }

    bool leaves_out(Time arrived, bool key, Time now) {
        const bool late = now - arrived > kMostLate;
        if (late) wait_for_key(now);
        if (now < key_due_ && (late || !key)) return true;
        key_due_ = {};
        return false;
    }

 private:
    Time key_due_;  // until then only such a picture will do
};

}  // namespace platform::board
