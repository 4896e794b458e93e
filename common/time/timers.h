// Periodic timers on threads of their own, for work that no window's timer can do.
#pragma once

#include "common/types.h"

namespace zn {

using TimerProc = void (*)(Param timer, Param user);

// Calls back every `period` ms; a call that takes longer than that skips the ones it covers.
// The timer's handle, or 0 when there is none.
Param tmStartTimer(uint32_t period, TimerProc callback, Param user);
// 1 when the timer ran. No call is running when this returns, unless it is called from within one.
int tmStopTimer(Param timer);

}  // namespace zn
