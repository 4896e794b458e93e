// A thread that does what others must not wait for: tasks from a bounded queue, and perhaps one
// task that it repeats. It sleeps while there is nothing to do.
//
// Make it the last member of its owner, so that it stops before what its tasks use is destroyed.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>

#include "common/sync/needed_thread.h"

namespace zn {

class Worker {
 public:
    using Task = std::function<void()>;
    enum Priority { kIdle = 0, kBelowNormal = 2, kNormal = 3, kHighest = 5, kTimeCritical = 6 };

    // `most_waiting` tasks may wait for their turn. The thread begins with the first task.
    explicit Worker(size_t most_waiting, Priority priority = kNormal)
        : most_waiting_(most_waiting), priority_(priority) {}
    ~Worker() { Stop(); }
    Worker(const Worker&) = delete;
    Worker& operator=(const Worker&) = delete;

    // Doesn't wait for `task` to run. False when the queue is full or the worker has stopped.
    bool Post(Task task);
    // From now on `task` runs whenever `ms` have passed since it last ended.
    void Every(int64_t ms, Task task);

    // For a task that has to wait: returns true after `ms`, or false at once when the worker is to
    // stop.
    bool Pause(int64_t ms);
    bool stopping() const;
    // Whether the caller runs in a task of a worker that is to stop. For functions that don't know
    // the worker.
    static bool is_caller_stopping();

    // Waits for the task that runs, and drops the others. Not to be called from a task.
    void Stop();

 private:
    void Begin();
    void Run();
    Task Next();

    const size_t most_waiting_;
    const Priority priority_;
    mutable std::mutex lock_;  // guards all below
    std::condition_variable changed_;
    std::deque<Task> tasks_;
    Task repeated_;
    int64_t interval_ = 0, due_ = 0;
    bool stopping_ = false;
    std::optional<NeededThread> thread_;
};

}  // namespace zn
