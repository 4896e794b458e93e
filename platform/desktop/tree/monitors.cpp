#include "platform/desktop/tree/monitors.h"

#include <algorithm>

#include "platform/desktop/host/host.h"
#include "platform/desktop/tree/windows.h"

namespace platform {
namespace {

// The area that the two rectangles share or, if they lie apart, their distance as a negative
// number.
int64_t closeness(const RECT& a, const RECT& b) {
    const int64_t across = std::min(a.right, b.right) - int64_t{std::max(a.left, b.left)};
    const int64_t down = std::min(a.bottom, b.bottom) - int64_t{std::max(a.top, b.top)};
    if (across >= 0 && down >= 0) return across * down;
    return std::min<int64_t>(across, 0) + std::min<int64_t>(down, 0);
}

}  // namespace

std::vector<MONITORINFOEXW> monitors() {
    std::vector<MONITORINFOEXW> all = desktop::host().monitors();
    // The last monitor may just have been unplugged.
    if (all.empty()) all.push_back({sizeof all[0], {}, {}, MONITORINFOF_PRIMARY, {}});
    return all;
}

MONITORINFOEXW monitor_of(const RECT& on_screen) {
    const std::vector<MONITORINFOEXW> all = monitors();
    return *std::max_element(all.begin(), all.end(), [&](const auto& a, const auto& b) {
        return closeness(a.rcMonitor, on_screen) < closeness(b.rcMonitor, on_screen);
    });
}

MONITORINFOEXW monitor_of(HWND window) { return monitor_of(window_rect(window)); }

MONITORINFOEXW primary_monitor() { return monitors().front(); }

}  // namespace platform
