#include "common/sync/threads.h"

#include <pthread.h>
#include <stdio.h>

#include <chrono>
#include <thread>

#include "common/sync/objects.h"
#include "platform/kernel/objects.h"

namespace zn {

Handle thr_create(ThreadProc proc, void* argument) {
    return platform::start_thread(proc, argument);
}

void thr_wait_close(Handle thread) {
    thr_wait(thread);
    thr_close(thread);
}

void thr_close(Handle thread) { platform::close_object(thread); }

void thr_destroy(Handle thread) {
    constexpr int kPatience = 5000;
    if (!thr_timewait(thread, kPatience)) {
        fputs("A thread that was asked to end still runs; waiting for it.\n", stderr);
    }
    thr_wait_close(thread);
}

void thr_exit(uint32_t) { pthread_exit(nullptr); }

int thr_set_priority(Handle thread, int level) {
    constexpr int kNice[] = {19, 10, 5, 0, -5, -10, -15};
    const bool known = level >= 0 && level < static_cast<int>(std::size(kNice));
    return platform::set_thread_nice(thread, known ? kNice[level] : 0);
}

void thr_sleep_ms(uint32_t ms) {
    if (ms == 0) {
        std::this_thread::yield();
    } else {
        std::this_thread::sleep_for(std::chrono::milliseconds(ms));
    }
}

void thr_sleep_us(uint32_t us) { thr_sleep_ms(us / 1000); }
void thr_sleep_ns(uint32_t ns) { thr_sleep_ms(ns / 1'000'000); }

void thr_wait(Handle thread) { evt_wait(thread); }
int thr_timewait(Handle thread, int64_t ms) { return evt_timewait(thread, ms); }

}  // namespace zn
