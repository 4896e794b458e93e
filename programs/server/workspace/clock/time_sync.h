// Asks the time server of the settings, and has the program set the clock by its answer. This waits
// for the network, up to some seconds, or for a silent name server.
#pragma once

#include "common/time/utime.h"
#include "config/records/system.h"

namespace zn {

class DvrSvrCtx;

// Also when the PC was off at that time.
bool IsTimeSyncDue(const cfgSET_TIMESYNCSCHD& schedule, utime now);

class TimeSync {
 public:
    // Without an answer it waits for `pause`, then for twice as long each time.
    explicit TimeSync(DvrSvrCtx& context, utime pause = kMinute)
        : context_(context), first_pause_(pause), pause_(pause) {}

    // Each only when the schedule asks for it.
    void RunAtStart();
    void RunWhenDue();

 private:
    void Run();

    DvrSvrCtx& context_;
    const utime first_pause_;
    // That of the start is still to come: the PC may have been switched on before its network.
    bool owes_start_ = false;
    int64_t next_try_ = 0;  // hqtime_now_ms
    utime pause_;
};

}  // namespace zn
