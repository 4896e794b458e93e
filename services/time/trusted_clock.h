// The time by which the recorder records, deletes and follows its schedules, and by which the
// backup console starts scheduled backups. This is the time of the machine's clock, except after a
// jump ahead of more than an hour.
//
// Such a jump may come from a fault of the board or from a wrong time server. Then pictures would
// be filed in the future, and all that was recorded would seem too old to keep. So the jump is
// believed only when it has stood for five minutes; until then time goes on as before. For a day
// after that nothing is deleted because of the jump, so that somebody who sees the fault can put
// the clock right.
//
// A PC whose clock has no battery starts with the time at which it went off. So when a time server
// sets the clock for the first time, the new time is believed at once.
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
    // Believes the machine's clock as it is now, because the suite itself has just set it.
    void Believe();
    // How far the machine's clock is ahead of this one, in ms. 0 when it is believed.
    int64_t DoubtedJump();
    // The time that decides what is too old. While the clock is in doubt, this is the earliest time
    // that it may be. The clock is in doubt for a day after a jump ahead was believed, and for as
    // long as DoubtFor says.
    utime SureTime();
    void DoubtFor(int64_t ms);
    // Called at the start with the time of the last recording, because the PC may have started with
    // a clock that is ahead. While the clock is in doubt, SureTime goes on from that time.
    // IsCredible then lets a time server put the clock back to about that time.
    void NotePast(utime recorded);
    // Whether the answer of a time server can be right: some servers have lost the time themselves.
    // A clock that a server has put far ahead may be put back again.
    bool IsCredible(utime answer);

    // What the log should tell. TakeReport gives the latest news, and only once.
    enum class News { kNone, kJumped, kCameBack, kBelieved, kFirstSet };
    struct Report {
        News news = News::kNone;
        int64_t jump = 0;  // ms
    };
    Report TakeReport();

 private:
    void Follow(utime start, int64_t steady);

    const Machine machine_;
    std::mutex lock_;        // guards the rest; no other lock is taken under it
    bool was_synchronised_;  // since the PC started
    utime start_;            // the time at which the steady clock stood at 0
    // `start_` as it was when the program started. IsCredible judges the answers of time servers by
    // it. The machine's clock may have been ahead then. So when the last recording is from an
    // earlier time, NotePast sets this value back, as if the clock had shown that time.
    utime earliest_start_;
    utime sure_start_;  // SureTime counts from this one while the clock is in doubt
    int64_t doubted_jump_ = 0, doubted_since_ = 0;
    int64_t is_sure_from_ = INT64_MIN;  // by the steady clock
    Report report_;
};

// The clock of this PC.
TrustedClock& trusted_clock();
utime trusted_now();

}  // namespace zn
