// Finds out what keeps the recorder from recording. The event log, the mails and the consoles take
// their words from here. A full drive on which old recordings make room for new ones is healthy.
#pragma once

#include <string>

#include "services/packets/store_health.h"

namespace zn {

struct StoreFacts {
    // Letters of the drives that were chosen for recording: those that work, those that fail or are
    // gone, and those that another recorder uses.
    std::u16string working = {}, failing = {}, taken = {};
    bool stopped = false;          // the drives are full, and nothing is to be overwritten
    bool crowded = false;          // the drives are full of other files, with nothing to overwrite
    bool in_vain = false;          // pictures come, and for seconds none was recorded
    bool waits_for_clock = false;  // recording waits until a clock that was put back has caught up
    bool system_full = false;      // drive C:
    int64_t clock_jump = 0;  // ms by which the clock jumped ahead, while the recorder doubts it
    int64_t clock_lag = 0;   // ms by which the clock is behind the newest recording
};

StoreHealth judge(const StoreFacts& facts);

}  // namespace zn
