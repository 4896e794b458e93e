#include "gui/engine/layout/defer_wnd_pos.h"

#include <utility>

#include "gui/engine/helpers/engines.h"
#include "gui/engine/vocabulary/control_types.h"

namespace zn {

void DeferWndPos::DeferWnd(HWND window, const RECT& rect) {
    if (!window) return;
    if (GetWndType(window) == kCtrlSpin && GetBuddyWnd(window)) return spins_.push_back(window);
    moves_.push_back({window, nullptr, rect.left, rect.top, width_of(rect), height_of(rect),
                      SWP_NOZORDER | SWP_NOACTIVATE});
}

void DeferWndPos::EndDefer() {
    set_window_positions(std::exchange(moves_, {}));
    for (const HWND spin : std::exchange(spins_, {})) {
        if (const HWND buddy = GetBuddyWnd(spin)) SetBuddyWnd(spin, buddy, 1);
    }
}

}  // namespace zn
