// Lists the monitors, and finds one again by its device name, whose case doesn't matter. Only
// programs outside the suite use it.
#pragma once

#include "gui/engine/desktop.h"
#include "platform/desktop/tree/monitors.h"

namespace zn {

// The monitors as they were at Init or the last Refresh.
class MultiMon {
 public:
    int Init();     // 0 when it has a list already
    int Refresh();  // 0 before Init
    void Release() { monitors_.clear(); }

    int GetCount() const { return static_cast<int>(monitors_.size()); }
    int GetInfo(int index, MONITORINFOEXW* info) const;
    // Both give null, and the index -1, when the monitor is not in the list.
    const MONITORINFOEXW* GetPrimary(int* index = nullptr) const;
    const MONITORINFOEXW* GetFromWnd(HWND window, int* index = nullptr) const;

 private:
    std::vector<MONITORINFOEXW> monitors_;
};

// A window's monitor is the one that shows most of it.
int GetMonDevName(HWND window, std::u16string& name);
int IsEqualMonDevName(HWND window, const char16_t* name);
int GetMonInfoFromDevName(const char16_t* name, MONITORINFOEXW* info);

}  // namespace zn
