// A stored state of the PC's task bar, which programs set and read. The desktop's own panels don't
// follow it.
#pragma once

namespace zn {

constexpr unsigned kTaskBarAutoHide = 1;
constexpr unsigned kTaskBarOnTop = 2;

// Stores whether the task bar is visible. Returns what was stored before, at first 1.
int ShowTrayWnd(int show);
unsigned GetTrayWndState();
void SetTrayWndState(unsigned state);

}  // namespace zn
