// Asks the time server of the settings, and has the program set the clock by its answer. These wait
// for the network, up to some seconds.
#pragma once

#include "common/types.h"
#include "config/records/system.h"

namespace zn {

class DvrSvrCtx;

bool IsTimeSyncDue(const cfgSET_TIMESYNCSCHD& schedule, utime now);

// Each only when the schedule asks for it.
void sync_time_at_start(DvrSvrCtx& context);
void sync_time_when_due(DvrSvrCtx& context);

}  // namespace zn
