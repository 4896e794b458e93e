// The time by which the recorder records, deletes and follows its schedules, and the backup console
// follows its own. It is the machine's.
// But a jump ahead of more than an hour, as after a fault of the board or a wrong time server, is
// believed only when it has stood for five minutes: pictures would be filed in the future, and all
// that was recorded seem too old to keep. Until then time goes on as it did before. For a day after
// such a jump nothing is deleted for it, so that whoever sees the fault can put the clock right.
//
// A PC whose clock has no battery starts with the time at which it went off. So the first time that
// its system gets from a time server is believed at once.
#pragma once

#include <functional>
#include <mutex>

#include "common/types.h"

namespace zn {

class TrustedClock {
 public:
    struct Machine {
        std::function<bool()> is_synchronised;  // by a time server
        std::function<utime()> time;
        std::function<int64_t()> steady;  // ms that never step, and go on while the PC is suspended
    };
    explicit TrustedClock(Machine machine);

    // Never waits.
    utime Now();
    // The suite itself has just set the machine's clock, or is about to record by it as it is.
    void Believe();
    // How far the machine's clock is ahead of this one, in ms. 0: it is believed.
    int64_t DoubtedJump();
    // The time by which it is told what is too old: while the clock is in doubt, the earliest that
    // it may be.
    utime SureTime();
    void DoubtFor(int64_t ms);
    // At the start: when something was last recorded. The PC may have started with a clock that is
    // ahead, and a time server may put it back up to there.
    void NotePast(utime recorded);
    // Whether a time server may be right that says so. Some have lost the time themselves. One that
    // was ahead may take that back.
    bool IsCredible(utime answer);

    // What the log tells, once each.
    enum class News { kNone, kJumped, kCameBack, kBelieved, kFirstSet };
    struct Report {
        News news = News::kNone;
        int64_t jump = 0;  // ms
    };
    Report TakeReport();

 private:
    void Follow(utime start, int64_t steady);

    const Machine machine_;
    std::mutex lock_;        // guards the rest; a leaf
    bool was_synchronised_;  // since the PC started
    utime start_;            // the time at which the steady clock stood at 0
    utime earliest_start_;   // what that may have been, as was known when the program started
    utime sure_start_;       // and what it was at least, before the clock was in doubt
    int64_t doubted_jump_ = 0, doubted_since_ = 0;
    int64_t is_sure_from_ = INT64_MIN;  // by the steady clock
    Report report_;
};

// That of this PC.
TrustedClock& trusted_clock();
utime trusted_now();

}  // namespace zn
