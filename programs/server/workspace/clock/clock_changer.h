// Sets the PC's clock so that the recordings stay in the order of their times. When a person puts
// the clock back, either what was recorded after the new time is deleted, or nothing is recorded
// until the clock has passed the newest recording (ClockChangeMode). Time servers, and corrections
// by seconds, leave the recordings alone.
#pragma once

#include <functional>

#include "server/engine/context/store/recording_store.h"

namespace zn {

class DvrSvrCtx;

class ClockChanger {
 public:
    struct Clock {
        std::function<utime()> now;
        std::function<bool(utime)> set;
    };
    static Clock system_clock();

    explicit ClockChanger(DvrSvrCtx& context, Clock clock = system_clock());

    // Applies the change that RecordingStore::SetTimeRolBakTime has noted, once. When the clock
    // cannot be set, nothing is deleted or skipped.
    void Change();

    // While this is true, ResumeWhenDue must be called now and then.
    bool is_skipping() const { return resume_at_ != 0; }
    void ResumeWhenDue();

 private:
    using Request = RecordingStore::ClockChange;

    bool SetClock(const Request& request);
    void Overwrite(const Request& request);
    void Skip(const Request& request);

    DvrSvrCtx& context_;
    const Clock clock_;
    utime resume_at_ = 0;
};

}  // namespace zn
