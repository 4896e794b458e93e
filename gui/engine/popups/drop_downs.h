// The drop-down windows that are open in the program. SkinEngine::ShowDropWnd adds one.
#pragma once

#include "gui/engine/desktop.h"

namespace zn {

// Tells the opener of each drop-down, then destroys and deletes the drop-down.
void close_drop_downs();
// Closes all drop-downs when the message is a click on a window outside them. True when any was
// closed.
bool closes_drop_downs(HWND window, uint32_t message);

}  // namespace zn
