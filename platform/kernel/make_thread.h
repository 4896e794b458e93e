// Threads that may be refused, as when somebody has used up the tasks of the PC or of its user.
#pragma once

#include <system_error>
#include <thread>
#include <utility>

namespace platform {

// Makes `thread` (std::thread, std::jthread) one that runs `work`. False when the system has none
// to give; `thread` is left alone, and `work` is gone.
template <typename Thread, typename... Work>
[[nodiscard]] bool make_thread(Thread& thread, Work&&... work) {
    try {
        thread = Thread(std::forward<Work>(work)...);
        return true;
    } catch (const std::system_error&) {
        return false;
    }
}

}  // namespace platform
