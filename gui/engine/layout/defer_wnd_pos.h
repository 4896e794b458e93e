// Moves of child windows that belong together: the screen shows none before the last is done.
#pragma once

#include "gui/engine/desktop.h"

namespace zn {

class DeferWndPos {
 public:
    ~DeferWndPos() { EndDefer(); }

    // In the parent's client area. A spin control with a buddy goes where the buddy puts it.
    void DeferWnd(HWND window, const RECT& rect);
    void EndDefer();

 private:
    std::vector<WINDOWPOS> moves_;
    std::vector<HWND> spins_;
};

}  // namespace zn
