// The base of worker threads: one thread, and one event that asks it to end.
#pragma once

#include <atomic>

#include "common/types.h"

namespace zn {

// All operations are the owner's. It ends the thread before the derived object is destroyed.
class Thr {
 public:
    Thr();
    virtual ~Thr();
    Thr(const Thr&) = delete;
    Thr& operator=(const Thr&) = delete;

    // 1 when the thread runs, also when it did before. Priorities are those of thr_set_priority.
    virtual int create(int unused, int priority);
    // Both ask the thread to end, wait until it has, and answer 1. A thread is never killed: one
    // that takes longer than `ms` is logged.
    virtual int close_wait(uint32_t unused = 0);
    virtual int destroy(uint32_t ms);
    virtual int suspend() { return 0; }
    virtual int resume() { return 0; }
    virtual int set_priority(int level);
    virtual int get_priority() { return kNormalPriority; }

    static constexpr int kNormalPriority = 3;

 protected:
    // The thread's body, which returns when it is asked to.
    virtual uint32_t run() = 0;

    // Sleeps until the thread is asked to end (true from then on), at most `ms`; -1 has no limit.
    bool wait_for_stop(int64_t ms);

 private:
    void ask_to_stop();

    Handle thread_ = 0;
    const Handle stop_event_;
    std::atomic<bool> stopping_ = false;
};

}  // namespace zn
