// A thread for slow work, so that recording need not wait for it. Every storage has its own, so
// that a drive that hangs holds up nothing but itself.
#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

#include "common/sync/needed_thread.h"

namespace zn {

class BDBIoThread {
 public:
    // `each_second` runs between jobs, about once a second.
    explicit BDBIoThread(std::function<void()> each_second);
    ~BDBIoThread() { Finish(); }
    BDBIoThread(const BDBIoThread&) = delete;
    BDBIoThread& operator=(const BDBIoThread&) = delete;

    void Post(std::function<void()> job);
    // For work that can wait: one short step at a time while there are no jobs, until a step
    // answers that it was the last one. What is left when the thread ends stays undone.
    void PostSteps(std::function<bool()> is_done);
    // Waits until no jobs are left, and with `with_steps` no steps either. False when that takes
    // longer than `patience`.
    bool WaitUntilDone(std::chrono::seconds patience, bool with_steps);
    // Does all jobs in the queue, also those that the jobs add, and ends the thread.
    void Finish();

 private:
    uint32_t Run();

    const std::function<void()> each_second_;
    std::mutex lock_;  // guards the four below
    std::deque<std::function<void()>> jobs_;
    std::deque<std::function<bool()>> steps_;
    bool is_busy_ = false, stopping_ = false;
    std::condition_variable changed_;
    NeededThread thread_;  // last: it uses all of the above
};

}  // namespace zn
