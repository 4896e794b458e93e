#include "store/blockdb/core/io_thread.h"

#include <utility>

namespace zn {

BDBIoThread::BDBIoThread(std::function<void()> each_second)
    : each_second_(std::move(each_second)),
      thread_([](void* self) { return static_cast<BDBIoThread*>(self)->Run(); }, this) {}

void BDBIoThread::Finish() {
    {
        std::lock_guard guard(lock_);
        if (std::exchange(stopping_, true)) return;
    }
    changed_.notify_all();
    if (!thread_.Join()) Run();  // the system had no thread for it
}

void BDBIoThread::Post(std::function<void()> job) {
    std::lock_guard guard(lock_);
    jobs_.push_back(std::move(job));
    changed_.notify_all();  // under the lock: once the job has run, this object may be gone
}

void BDBIoThread::PostSteps(std::function<bool()> is_done) {
    {
        std::lock_guard guard(lock_);
        steps_.push_back(std::move(is_done));
    }
    changed_.notify_all();
}

bool BDBIoThread::WaitUntilDone(std::chrono::seconds patience, bool with_steps) {
    std::unique_lock guard(lock_);
    return changed_.wait_for(guard, patience, [&] {
        return !is_busy_ && jobs_.empty() && (!with_steps || steps_.empty());
    });
}

uint32_t BDBIoThread::Run() {
    using Clock = std::chrono::steady_clock;
    auto due = Clock::now() + std::chrono::seconds(1);
    std::unique_lock guard(lock_);
    while (!stopping_ || !jobs_.empty()) {
        changed_.wait_until(guard, due,
                            [&] { return stopping_ || !jobs_.empty() || !steps_.empty(); });
        std::function<void()> job;
        std::function<bool()> step;
        if (!jobs_.empty()) {
            job = std::move(jobs_.front());
            jobs_.pop_front();
        } else if (!steps_.empty()) {
            step = std::exchange(steps_.front(), nullptr);  // its place stays until it is done
        }
        // A step doesn't count as busy. Steps follow each other without a pause, so a wait for jobs
        // alone would otherwise last until the last step is done.
        is_busy_ = !step;
        guard.unlock();
        if (job) job();
        job = nullptr;
        const bool goes_on = step && !step();
        if (Clock::now() >= due) {
            each_second_();
            due = Clock::now() + std::chrono::seconds(1);
        }
        guard.lock();
        if (step) steps_.pop_front();
        if (goes_on) steps_.push_back(std::move(step));
        is_busy_ = false;
        changed_.notify_all();
    }
    return 0;
}

}  // namespace zn
