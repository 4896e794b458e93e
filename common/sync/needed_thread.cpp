#include "common/sync/needed_thread.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/kernel/make_thread.h"

namespace zn {

// Begins needed threads once the system has threads to give. Makes its own thread when the first
// needed thread is asked for, because it may get none later, when threads are short.
class LateThreads {
 public:
    static LateThreads& instance() {
        static auto& only = *new LateThreads;  // its thread runs until the program ends
        return only;
    }

    void Add(NeededThread& thread) {
        const std::lock_guard guard(lock_);
        if (thread.Begin()) return;
        waiting_.push_back(&thread);
        changed_.notify_one();
    }

    Handle Take(NeededThread& thread) {
        const std::lock_guard guard(lock_);
        std::erase(waiting_, &thread);
        return std::exchange(thread.thread_, 0);
    }

    int count() {
        const std::lock_guard guard(lock_);
        return static_cast<int>(waiting_.size());
    }

 private:
    LateThreads() {
        platform::wait_for_thread([this] { Run(); }).detach();
    }

    [[noreturn]] void Run() {
        std::unique_lock guard(lock_);
        for (platform::ThreadTries tries;;) {
            if (waiting_.empty()) tries = {};
            changed_.wait(guard, [&] { return !waiting_.empty(); });
            const auto next = std::ranges::max_element(waiting_, {}, &NeededThread::level_);
            if ((*next)->Begin()) {
                waiting_.erase(next);
            } else {
                tries.note_failure();
                changed_.wait_for(guard, platform::ThreadTries::kPause);
            }
        }
    }

    std::mutex lock_;  // guards the list, and the handle of each needed thread
    std::condition_variable changed_;
    std::vector<NeededThread*> waiting_;
};

NeededThread::NeededThread(ThreadProc proc, void* argument, int level)
    : proc_(proc), argument_(argument), level_(level) {
    LateThreads::instance().Add(*this);
}

bool NeededThread::Begin() {
    constexpr int kNormal = 3;
    thread_ = thr_create(proc_, argument_);
    if (thread_ && level_ != kNormal) thr_set_priority(thread_, level_);
    return thread_ != 0;
}

bool NeededThread::Join() {
    const Handle thread = LateThreads::instance().Take(*this);
    if (thread) thr_destroy(thread);
    return thread != 0;
}

int NeededThread::waited_for() { return LateThreads::instance().count(); }

}  // namespace zn
