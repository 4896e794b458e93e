// The drop-down windows that are open in the program. SkinEngine::ShowDropWnd adds one.
#pragma once

#include "gui/engine/desktop.h"

namespace zn {

// Tells the opener of each drop-down, then destroys and deletes the drop-down.
void close_drop_downs();
// Closes them when the message is a click on a window outside all of them. True when there were
// any.
bool closes_drop_downs(HWND window, uint32_t message);

}  // namespace zn
