// Asks the time server of the settings, and has the program set the clock by its answer. This waits
// for the network, up to some seconds, or for a silent name server.
#pragma once

#include "common/types.h"
#include "config/records/system.h"

namespace zn {

class DvrSvrCtx;

// Also when the PC was off at that time.
bool IsTimeSyncDue(const cfgSET_TIMESYNCSCHD& schedule, utime now);

class TimeSync {
 public:
    explicit TimeSync(DvrSvrCtx& context) : context_(context) {}

    // Each only when the schedule asks for it.
    void RunAtStart();
    void RunWhenDue();

 private:
    void Run();

    DvrSvrCtx& context_;
    int64_t next_try_ = 0;  // hqtime_now_ms; after one without an answer
};

}  // namespace zn
