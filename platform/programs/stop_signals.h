// SIGINT, SIGTERM and SIGHUP as a window message. A signal handler may do next to nothing, so a
// thread posts the message for it.
#pragma once

#include <thread>

#include "platform/windows/window.h"

namespace platform {

class StopSignals {
 public:
    // From now on they are caught, and kept until there is a window. SIGPIPE is ignored: a program
    // goes on when nobody reads its output any more.
    static void Catch();
    static bool was_caught();
    // For one of them, while there is no window.
    static void Wait(int seconds);

    // While it lives, the first of them is posted to the window.
    StopSignals(HWND window, uint32_t message);
    ~StopSignals();

 private:
    std::thread thread_;
};

}  // namespace platform
