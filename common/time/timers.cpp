#include "common/time/timers.h"

#include <condition_variable>
#include <map>
#include <system_error>
#include <thread>

#include "common/program/exit_cleaner.h"

namespace zn {
namespace {

using Clock = std::chrono::steady_clock;

void run(std::stop_token stop, Param timer, Clock::duration period, TimerProc callback,
         Param user) {
    std::mutex mutex;
    std::condition_variable_any never;  // only the request to stop ends the wait early
    std::unique_lock lock(mutex);
    for (Clock::time_point next = Clock::now() + period;;
         next = std::max(next + period, Clock::now())) {
        never.wait_until(lock, stop, next, [] { return false; });
        if (stop.stop_requested()) return;
        callback(timer, user);
    }
}

void end(std::jthread thread) {
    thread.request_stop();
    if (thread.get_id() == std::this_thread::get_id()) thread.detach();
}

class Timers : public exit_cleaner {
 public:
    Param start(uint32_t period, TimerProc callback, Param user) {
        std::lock_guard lock(mutex_);
        const Param timer = ++last_;
        try {
            threads_[timer] =
                std::jthread(run, timer, std::chrono::milliseconds(period), callback, user);
        } catch (const std::system_error&) {
            threads_.erase(timer);
            return 0;
        }
        return timer;
    }

    int stop(Param timer) {
        std::unique_lock lock(mutex_);
        auto found = threads_.extract(timer);
        lock.unlock();
        if (found.empty()) return 0;
        end(std::move(found.mapped()));
        return 1;
    }

    void cleanup() override {
        std::unique_lock lock(mutex_);
        auto rest = std::move(threads_);
        threads_.clear();
        lock.unlock();
        for (auto& [timer, thread] : rest) end(std::move(thread));
    }

 private:
    std::mutex mutex_;  // guards what follows
    std::map<Param, std::jthread> threads_;
    Param last_ = 0;
};

Timers& timers() {
    static Timers all;
    return all;
}

}  // namespace

Param tmStartTimer(uint32_t period, TimerProc callback, Param user) {
    return period && callback ? timers().start(period, callback, user) : 0;
}

int tmStopTimer(Param timer) { return timers().stop(timer); }

}  // namespace zn
