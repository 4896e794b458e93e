// Device contexts on a window, which the destructor gives back.
#pragma once

#include "platform/desktop/classes/wnd.h"
#include "platform/drawing/classes/cdc.h"

namespace platform {

// On the client area; without a window, on the screen.
class CClientDC : public CDC {
 public:
    explicit CClientDC(const CWnd* window) { Attach(get_dc(CWnd::handle_of(window))); }
    ~CClientDC() override { release_dc(Detach()); }
};

class CWindowDC : public CDC {
 public:
    explicit CWindowDC(const CWnd* window) { Attach(get_window_dc(CWnd::handle_of(window))); }
    ~CWindowDC() override { release_dc(Detach()); }
};

// For WM_PAINT.
class CPaintDC : public CDC {
 public:
    explicit CPaintDC(const CWnd* window) { Attach(begin_paint(window->m_hWnd)); }
    ~CPaintDC() override { release_dc(Detach()); }
};

}  // namespace platform
