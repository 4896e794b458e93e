// Commands and timers of the frames that show live cameras. Numbers that all consoles share stand
// in app/panels/status/commands.h.
#pragma once

#include <cstdint>

namespace zn {

enum LiveCommand : uint32_t {
    // Enlarges the view at a point on the screen, or a camera's view. Its parameters are a
    // `const POINT*`, or null and a `const int*` with the camera's number.
    kCmdFullView = 1193,
    kCmdRestoreView = 1194,
};

enum LiveTimer : uint32_t {
    kTimerCycle = 16385,
    kTimerTakeDisplay = 16386,
    kTimerEventView = 16388,
};

}  // namespace zn
