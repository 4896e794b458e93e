// Asks the time server of the settings, and has the program set the clock by its answer. This waits
// for the network, up to some seconds, or for a silent name server.
#pragma once

#include "common/time/utime.h"
#include "config/records/system.h"

namespace zn {

class DvrSvrCtx;

// Whether the schedule asks for it now, or has asked while the PC was off.
bool IsTimeSyncDue(const cfgSET_TIMESYNCSCHD& schedule, utime now);

class TimeSync {
 public:
    // Without an answer, the next try comes after `pause`, and each further one after twice as
    // long.
    explicit TimeSync(DvrSvrCtx& context, utime pause = kMinute)
        : context_(context), first_pause_(pause), pause_(pause) {}

    // Both do nothing unless the schedule asks for it.
    void RunAtStart();
    void RunWhenDue();

 private:
    void Run();

    DvrSvrCtx& context_;
    const utime first_pause_;
    // Whether the server has not answered since the start: the PC may have been switched on before
    // its network.
    bool owes_start_ = false;
    int64_t next_try_ = 0;  // hqtime_now_ms
    utime pause_;
};

}  // namespace zn
