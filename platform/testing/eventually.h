// How tests wait for what other threads and programs do, however slow the machine is.
#pragma once

#include <algorithm>
#include <chrono>
#include <thread>

namespace zntest {

// Checks the condition again and again, for three minutes at most. False when it never held.
template <class Condition>
bool eventually(const Condition& holds) {
    using std::chrono::milliseconds;
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3);
    for (milliseconds pause(1); !holds(); pause = std::min(2 * pause, milliseconds(20))) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(pause);
    }
    return true;
}

}  // namespace zntest
