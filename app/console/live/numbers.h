// Commands and timers of the frames that show live cameras. Numbers that all consoles share stand
// in app/panels/status/commands.h.
#pragma once

#include <cstdint>

namespace zn {

enum LiveCommand : uint32_t {
    kCmdFullView = 1193,  // carries const POINT* on the screen, or null and const int* camera
    kCmdRestoreView = 1194,
};

enum LiveTimer : uint32_t {
    kTimerCycle = 16385,
    kTimerTakeDisplay = 16386,
    kTimerEventView = 16388,
};

}  // namespace zn
