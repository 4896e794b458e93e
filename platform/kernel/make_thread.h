// Threads that the system may refuse, as when somebody has used up the tasks of the PC or of its
// user. std::thread itself would then end the program.
#pragma once

#include <stdio.h>

#include <chrono>
#include <system_error>
#include <thread>
#include <utility>

namespace platform {

// Makes `thread` (std::thread, std::jthread) one that runs `work`. False when there is none to be
// had; `thread` is left alone, and what was moved into `work` is gone.
template <typename Thread, typename Work>
[[nodiscard]] bool make_thread(Thread& thread, Work&& work) {
    try {
        thread = Thread(std::forward<Work>(work));
        return true;
    } catch (const std::system_error&) {
        return false;
    }
}

// For who tries again and again: tells the terminal when that goes on for a while.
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

// For a thread without which its owner is nothing: waits until there is one.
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
