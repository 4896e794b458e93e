// Periodic timers on threads of their own, for work that no window's timer can do. Only programs
// outside the suite use them.
#pragma once

#include "common/types.h"

namespace zn {

using TimerProc = void (*)(Param timer, Param user);

// Calls `callback` every `period` ms. The calls that fall due while one is running become a single
// one. Returns the timer's handle, or 0 when it can't be started.
Param tmStartTimer(uint32_t period, TimerProc callback, Param user);
// Returns 1 when it has stopped the timer, and 0 when there is no such timer. After a 1, no call of
// `callback` is running any more, except one that has itself stopped the timer.
int tmStopTimer(Param timer);

}  // namespace zn
