// Starts threads that the system may refuse, for example because the PC or its user may have no
// more tasks. A plain std::thread would then end the program.
#pragma once

#include <stdio.h>

#include <chrono>
#include <system_error>
#include <thread>
#include <utility>

namespace platform {

// Runs `work` in `thread`, a std::thread or std::jthread. False when the system refuses: then
// `thread` is left alone, and what was moved into `work` is gone.
template <typename Thread, typename Work>
[[nodiscard]] bool make_thread(Thread& thread, Work&& work) {
    try {
        thread = Thread(std::forward<Work>(work));
        return true;
    } catch (const std::system_error&) {
        return false;
    }
}

// Counts the failures of a caller that tries again and again, and tells the terminal after a
// second.
class ThreadTries {
 public:
    static constexpr std::chrono::milliseconds kPause{100};

    void note_failure() {
        constexpr int kNotWorthTelling = 10;
        if (++failures_ != kNotWorthTelling) return;
        fputs("The system gives no more threads: see \"ulimit -u\", and the service's TasksMax.\n",
              stderr);
    }

 private:
    int failures_ = 0;
};

// Starts a thread that its owner can't do without: tries until the system gives one.
template <typename Thread = std::thread, typename Work>
Thread wait_for_thread(const Work& work) {
    Thread thread;
    for (ThreadTries tries; !make_thread(thread, work);) {
        tries.note_failure();
        std::this_thread::sleep_for(ThreadTries::kPause);
    }
    return thread;
}

}  // namespace platform
