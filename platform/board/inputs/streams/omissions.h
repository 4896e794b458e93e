// Decides which of a camera's pictures are not decoded. When one has waited too long, because the
// PC is too slow, all are left out up to the next key picture, which needs none before it.
// Otherwise all that is shown and recorded would be late by more and more.
#pragma once

#include <chrono>

namespace platform::board {

class Omissions {
 public:
    using Time = std::chrono::steady_clock::time_point;
    static constexpr std::chrono::seconds kMostLate{1};
    // After this time any picture that has not waited too long is decoded, because some streams
    // mark none as a key picture.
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
    Time key_due_;  // until then only a key picture will do
};

}  // namespace platform::board
