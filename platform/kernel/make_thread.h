// Threads that the system may refuse, as when somebody has used up the tasks of the PC or of its
// user. std::thread itself would then end the program.
#pragma once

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

// For a thread without which its owner is nothing: waits until there is one.
template <typename Thread = std::thread, typename Work>
Thread wait_for_thread(const Work& work) {
    Thread thread;
    while (!make_thread(thread, work)) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    return thread;
}

}  // namespace platform
