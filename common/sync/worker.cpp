#include "common/sync/worker.h"

#include <utility>

#include "common/sync/threads.h"
#include "common/time/clocks.h"

namespace zn {

Worker::Worker(size_t most_waiting, Priority priority)
    : most_waiting_(most_waiting), priority_(priority) {
    std::lock_guard guard(lock_);
    Start();
}

void Worker::Start() {
    if (thread_ || stopping_) return;
    thread_ = thr_create(
        [](void* self) -> uint32_t {
            static_cast<Worker*>(self)->Run();
            return 0;
        },
        this);
    if (thread_ && priority_ != kNormal) thr_set_priority(thread_, priority_);
}

bool Worker::Post(Task task) {
    std::lock_guard guard(lock_);
    Start();
    if (!thread_ || tasks_.size() >= most_waiting_) return false;
    tasks_.push_back(std::move(task));
    changed_.notify_all();
    return true;
}

void Worker::Every(int64_t ms, Task task) {
    std::lock_guard guard(lock_);
    Start();
    repeated_ = std::move(task);
    interval_ = ms;
    due_ = hqtime_now_ms() + ms;
    changed_.notify_all();
}

bool Worker::Pause(int64_t ms) {
    std::unique_lock guard(lock_);
    return !changed_.wait_for(guard, std::chrono::milliseconds(ms), [&] { return stopping_; });
}

bool Worker::stopping() const {
    std::lock_guard guard(lock_);
    return stopping_;
}

void Worker::Stop() {
    std::unique_lock guard(lock_);
    stopping_ = true;
    const Handle thread = std::exchange(thread_, 0);
    const std::deque<Task> dropped = std::exchange(tasks_, {});
    changed_.notify_all();
    guard.unlock();
    if (thread) thr_destroy(thread);
}

void Worker::Run() {
    while (const Task task = Next()) task();
}

// Empty when the worker is to stop.
Worker::Task Worker::Next() {
    std::unique_lock guard(lock_);
    while (!stopping_) {
        const int64_t left = due_ - hqtime_now_ms();
        if (repeated_ && left <= 0) {
            return [this, task = repeated_] {
                task();
                std::lock_guard again(lock_);
                due_ = hqtime_now_ms() + interval_;
            };
        }
        if (!tasks_.empty()) {
            Task task = std::move(tasks_.front());
            tasks_.pop_front();
            return task;
        }
        if (repeated_) {
            changed_.wait_for(guard, std::chrono::milliseconds(left));
        } else {
            changed_.wait(guard);
        }
    }
    return {};
}

}  // namespace zn
