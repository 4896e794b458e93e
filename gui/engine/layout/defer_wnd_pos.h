// Moves child windows together: the screen shows none of the moves before the last is done.
#pragma once

#include "gui/engine/desktop.h"

namespace zn {

class DeferWndPos {
 public:
    ~DeferWndPos() { EndDefer(); }

    // `rect` is in the parent's client area. A spin control that has a buddy goes beside the buddy
    // instead.
    void DeferWnd(HWND window, const RECT& rect);
    void EndDefer();

 private:
    std::vector<WINDOWPOS> moves_;
    std::vector<HWND> spins_;
};

}  // namespace zn
