// Whoever builds windows speaks the desktop's language on every line (HWND, CWnd, WM_SIZE), so its
// names are known throughout the toolkit and to its users. The suite's own names go first.
#pragma once

#include "common/types.h"
#include "platform/desktop/classes/wnd.h"
#include "platform/desktop/controls/notices.h"
#include "platform/drawing/classes/cdc.h"

namespace zn {

using namespace platform;

}  // namespace zn
