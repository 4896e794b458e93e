#include "common/sync/worker.h"

#include <utility>

#include "common/time/clocks.h"

namespace zn {

static thread_local const Worker* own_worker = nullptr;

bool Worker::is_caller_stopping() { return own_worker && own_worker->stopping(); }

// The thread is made only when there is work, because the system may be short of threads.
void Worker::Begin() {
    if (thread_) return;
    thread_.emplace(
        [](void* self) -> uint32_t {
            static_cast<Worker*>(self)->Run();
            return 0;
        },
        this, priority_);
}

bool Worker::Post(Task task) {
    std::lock_guard guard(lock_);
    if (stopping_ || tasks_.size() >= most_waiting_) return false;
    Begin();
    tasks_.push_back(std::move(task));
    changed_.notify_all();
    return true;
}

void Worker::Every(int64_t ms, Task task) {
    std::lock_guard guard(lock_);
    if (task && !stopping_) Begin();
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
    const std::deque<Task> dropped = std::exchange(tasks_, {});
    changed_.notify_all();
    guard.unlock();
    if (thread_) thread_->Join();  // needs no lock: `stopping_` keeps others from making a thread
}

void Worker::Run() {
    own_worker = this;
    while (const Task task = Next()) task();
}

// The next task to run; an empty one when the worker is to stop.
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
