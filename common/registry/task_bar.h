// The task bar of the PC, as a state that is kept: full-screen programs hide it and put it back.
#pragma once

namespace zn {

constexpr unsigned kTaskBarAutoHide = 1;
constexpr unsigned kTaskBarOnTop = 2;

// Shows or hides it; whether it was visible before.
int ShowTrayWnd(int show);
unsigned GetTrayWndState();
void SetTrayWndState(unsigned state);

}  // namespace zn
