// Commands and timers of the frames that show live cameras. Numbers that all consoles share stand
// in app/panels/status/commands.h.
#pragma once

#include <cstdint>

namespace zn {

enum LiveCommand : uint32_t {
    // Enlarges a view, or shows one camera alone. For a view, the first parameter is a
    // `const POINT*`, a point in the view, in screen coordinates. For a camera, the first is null,
    // and the second is a `const int*`, the camera's number.
    kCmdFullView = 1193,
    kCmdRestoreView = 1194,
};

enum LiveTimer : uint32_t {
    kTimerCycle = 16385,
    kTimerTakeDisplay = 16386,
    kTimerEventView = 16388,
    kTimerLeaveFullScreen = 16391,
};

}  // namespace zn
