// The monitors of the desktop. Without a screen there are those that ZORVANE_SCREENS names
// ("1920x1080+0+0 1280x1024-1280+0", the primary one first), by default one of 1920 x 1080.
#pragma once

#include <vector>

#include "platform/windows/window.h"

namespace platform {

constexpr uint32_t MONITORINFOF_PRIMARY = 1;

struct MONITORINFOEXW {
    uint32_t cbSize;
    RECT rcMonitor;
    RECT rcWork;  // without the desktop's own bars
    uint32_t dwFlags;
    char16_t szDevice[32];
};

// At least one, the primary one first; the order stays as long as the monitors do.
std::vector<MONITORINFOEXW> monitors();

// The monitor that shows most of the rectangle or, if none does, the nearest.
MONITORINFOEXW monitor_of(const RECT& on_screen);
MONITORINFOEXW monitor_of(HWND window);

MONITORINFOEXW primary_monitor();
inline RECT work_area() { return primary_monitor().rcWork; }

}  // namespace platform
