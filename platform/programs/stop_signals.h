// SIGINT, SIGTERM and SIGHUP as a window message. A signal handler may do next to nothing, so a
// thread posts the message for it.
#pragma once

#include <thread>

#include "platform/windows/window.h"

namespace platform {

class StopSignals {
 public:
    // Catches the signals from now on, and keeps them until there is a window. SIGPIPE is ignored:
    // a program goes on when nobody reads its output any more.
    static void Catch();
    static bool was_caught();
    // For a program that has no window yet: waits up to `seconds` for a signal.
    static void Wait(int seconds);

    // While the object lives, the first signal is posted to the window.
    StopSignals(HWND window, uint32_t message);
    ~StopSignals();

 private:
    std::thread thread_;
};

}  // namespace platform
