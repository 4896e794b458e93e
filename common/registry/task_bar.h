// The stored state of the PC's task bar. Full-screen programs hide it and put it back.
#pragma once

namespace zn {

constexpr unsigned kTaskBarAutoHide = 1;
constexpr unsigned kTaskBarOnTop = 2;

// Shows or hides the task bar. Returns whether it was visible before.
int ShowTrayWnd(int show);
unsigned GetTrayWndState();
void SetTrayWndState(unsigned state);

}  // namespace zn
