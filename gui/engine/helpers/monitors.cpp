#include "gui/engine/helpers/monitors.h"

#include <algorithm>

#include "gui/res/node.h"

namespace zn {
namespace {

template <class Test>
const MONITORINFOEXW* find_monitor(const std::vector<MONITORINFOEXW>& all, int* index, Test fits) {
    const auto found = std::find_if(all.begin(), all.end(), fits);
    if (index) *index = found == all.end() ? -1 : static_cast<int>(found - all.begin());
    return found == all.end() ? nullptr : &*found;
}

}  // namespace

int MultiMon::Init() {
    if (!monitors_.empty()) return 0;
    monitors_ = monitors();
    return 1;
}

int MultiMon::Refresh() {
    if (monitors_.empty()) return 0;
    monitors_ = monitors();
    return 1;
}

int MultiMon::GetInfo(int index, MONITORINFOEXW* info) const {
    if (!info || index < 0 || index >= GetCount()) return 0;
    *info = monitors_[index];
    return 1;
}

const MONITORINFOEXW* MultiMon::GetPrimary(int* index) const {
    return find_monitor(monitors_, index,
                        [](const auto& one) { return one.dwFlags & MONITORINFOF_PRIMARY; });
}

const MONITORINFOEXW* MultiMon::GetFromWnd(HWND window, int* index) const {
    const MONITORINFOEXW now = monitor_of(window);
    return find_monitor(monitors_, index, [&](const auto& one) {
        return res::same_word(one.szDevice, now.szDevice) && one.rcMonitor == now.rcMonitor;
    });
}

int GetMonDevName(HWND window, std::u16string& name) {
    if (!is_window(window)) return 0;
    name = monitor_of(window).szDevice;
    return 1;
}

int IsEqualMonDevName(HWND window, const char16_t* name) {
    return name && is_window(window) && res::same_word(monitor_of(window).szDevice, name);
}

int GetMonInfoFromDevName(const char16_t* name, MONITORINFOEXW* info) {
    if (!name || !info) return 0;
    for (const MONITORINFOEXW& one : monitors()) {
        if (res::same_word(one.szDevice, name)) return *info = one, 1;
    }
    return 0;
}

}  // namespace zn
