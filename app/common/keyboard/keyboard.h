// A keyboard on the screen, for recorders that have only a mouse. It types into the window that has
// the focus, and never takes the focus itself.
#pragma once

namespace zn {

// Shows the keyboard near the bottom of the main frame. Returns 1 when it is there, even when it
// was there before.
int ShowVKeyboard();
void CloseVKeyboard();

}  // namespace zn
