// Drawing on windows, and having them draw themselves.
//
// What is invalid is painted when the thread has nothing else to do: parents before children, each
// by WM_NCPAINT, WM_ERASEBKGND and WM_PAINT. What is invalid in a window is invalid in its
// children, too, unless the window has WS_CLIPCHILDREN.
#pragma once

#include "platform/desktop/tree/windows.h"

namespace platform {

// A context on the visible part of the client area, or of the whole window with its origin at the
// window's corner. Any thread may draw with one; what it drew is on the screen after release_dc,
// whatever the window's thread is doing. Never null: a window that can't be seen clips everything.
// With a null window, the context draws over the active window, in coordinates of the screen.
HDC get_dc(HWND window);
HDC get_window_dc(HWND window);
void release_dc(HDC dc);

// For WM_PAINT: a context that is clipped to the invalid part, which counts as painted from now on.
// release_dc ends the context.
HDC begin_paint(HWND window, RECT* invalid = nullptr);

// In client coordinates; null is all of the client area.
void invalidate_rect(HWND window, const RECT* rect, bool erase);

// Paints now what is invalid in the window and in all windows inside it.
void update_window(HWND window);

constexpr uint32_t RDW_INVALIDATE = 0x001;
constexpr uint32_t RDW_ERASE = 0x004;
constexpr uint32_t RDW_ALLCHILDREN = 0x080;  // whatever WS_CLIPCHILDREN says
constexpr uint32_t RDW_UPDATENOW = 0x100;
constexpr uint32_t RDW_FRAME = 0x400;  // the non-client area too
void redraw_window(HWND window, const RECT* rect, uint32_t flags);

// For content that has scrolled by `dx` and `dy`: marks `rect` (null: the client area) for
// painting. With `children`, marks all of the client area, and moves the child windows that touch
// `rect`.
void scroll_window(HWND window, int dx, int dy, const RECT* rect, bool children);

}  // namespace platform
