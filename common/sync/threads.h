// Threads as handles. A thread ends by itself: ask it to stop, then join it.
#pragma once

#include "common/types.h"

namespace zn {

using ThreadProc = uint32_t (*)(void* argument);

// The thread runs at once; 0 when none can be made.
Handle thr_create(ThreadProc proc, void* argument);
// Waits for the thread's end, then closes the handle.
void thr_wait_close(Handle thread);
// Closes the handle; the thread runs on.
void thr_close(Handle thread);
// Waits for the thread's end as thr_wait_close does, and tells the terminal when that takes long.
// It doesn't kill the thread, which would leave its locks held.
void thr_destroy(Handle thread);
[[noreturn]] void thr_exit(uint32_t code);

// 0 idle, 1 lowest, 2 below normal, 4 above normal, 5 highest, 6 time critical, others normal.
int thr_set_priority(Handle thread, int level);

void thr_sleep_ms(uint32_t ms);
void thr_sleep_us(uint32_t us);  // whole milliseconds, rounded down
void thr_sleep_ns(uint32_t ns);  // whole milliseconds, rounded down

void thr_wait(Handle thread);
int thr_timewait(Handle thread, int64_t ms);  // as evt_timewait

}  // namespace zn
