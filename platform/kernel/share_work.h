// Work in many equal parts, shared by threads.
#pragma once

#include <atomic>
#include <thread>
#include <vector>

#include "platform/kernel/make_thread.h"

namespace platform {

// Calls work(0) to work(parts - 1), on this thread and `helpers` others, or fewer when the system
// gives no more threads. Returns when all is done.
template <class Work>
void share_work(size_t parts, unsigned helpers, const Work& work) {
    std::atomic<size_t> taken = 0;
    const auto run = [&] {
        for (size_t part; (part = taken++) < parts;) work(part);
    };
    std::vector<std::jthread> threads(helpers);
    for (std::jthread& thread : threads) {
        if (!make_thread(thread, run)) break;
    }
    run();
}

}  // namespace platform
