// Makes the names of platform/ (HWND, CWnd, WM_SIZE) known in namespace zn, because code that
// builds windows uses them on every line. Where zn declares the same name itself, zn's is meant.
#pragma once

#include "common/types.h"
#include "platform/desktop/classes/wnd.h"
#include "platform/desktop/controls/notices.h"
#include "platform/drawing/classes/cdc.h"

namespace zn {

using namespace platform;

}  // namespace zn
