// Asks the time server of the settings, and has the program set the clock by its answer. This can
// take some seconds, and longer when the name server is silent.
#pragma once

#include "common/time/utime.h"
#include "config/records/system.h"

namespace zn {

class DvrSvrCtx;

// Whether the schedule asks for it now, or has asked while the PC was off.
bool IsTimeSyncDue(const cfgSET_TIMESYNCSCHD& schedule, utime now);

class TimeSync {
 public:
    // Without an answer, the next try comes after `pause`. The pause doubles with each further
    // try, up to an hour.
    explicit TimeSync(DvrSvrCtx& context, utime pause = kMinute)
        : context_(context), first_pause_(pause), pause_(pause) {}

    // Both do nothing unless the schedule asks for it.
    void RunAtStart();
    void RunWhenDue();

 private:
    void Run();

    DvrSvrCtx& context_;
    const utime first_pause_;
    // Whether the schedule asks for a time at the start, and none has come yet: the PC may have
    // been switched on before its network.
    bool owes_start_ = false;
    int64_t next_try_ = 0;  // hqtime_now_ms
    utime pause_;
};

}  // namespace zn
