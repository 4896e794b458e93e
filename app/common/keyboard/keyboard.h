// A keyboard on the screen, for recorders that have only a mouse. It types into the window that has
// the focus, and never takes that itself.
#pragma once

namespace zn {

// Near the bottom of the main frame. 1 when it is there, also from before.
int ShowVKeyboard();
void CloseVKeyboard();

}  // namespace zn
