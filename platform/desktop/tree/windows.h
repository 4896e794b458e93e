// Windows that can be seen: their classes, rectangles, order and show states. All else that a
// window is and does stands in platform/windows/.
//
// Each top-level window has one picture, into which all windows in it draw. A later window lies
// above its earlier siblings. Any thread may ask; changes belong on the window's thread.
#pragma once

#include <span>

#include "platform/desktop/numbers.h"
#include "platform/drawing/icons.h"
#include "platform/geometry.h"

namespace platform {

// The windows of the class are erased with the brush and show the cursor; both may be null. False
// when the program already has a class of that name.
bool register_window_class(const std::u16string& name, uint32_t style, HBRUSH brush = nullptr,
                           HCURSOR cursor = nullptr);

// What a window does with the messages that its own procedure doesn't handle.
Param default_window_proc(HWND window, uint32_t message, Param wParam, Param lParam);
extern const WindowProc kDesktopDefault;  // default_window_proc, as a WindowProc

// Makes a window, as create_window does. The procedure gets WM_NCCALCSIZE, WM_CREATE, WM_NCCALCSIZE
// again for the border that it has chosen meanwhile, WM_SIZE and WM_MOVE. A window with WS_VISIBLE
// is shown after that.
HWND open_window(const CREATESTRUCT& how, const WindowProc* procedure = nullptr);

// Returns the procedure that was there, which the new one calls for all messages that it doesn't
// handle.
WindowProc subclass_window(HWND window, WindowProc procedure);

HWND parent_or_owner(HWND window);
HWND top_level_of(HWND window);  // the window itself, or the one that it lies in

// True when the window and all windows that it lies in have WS_VISIBLE.
bool is_visible(HWND window);

RECT window_rect(HWND window);  // on the screen
RECT client_rect(HWND window);  // from 0, 0
POINT client_to_screen(HWND window, POINT point);
POINT screen_to_client(HWND window, POINT point);
RECT client_to_screen(HWND window, const RECT& rect);
RECT screen_to_client(HWND window, const RECT& rect);

// The width of a window's default border: SM_CXFRAME with WS_THICKFRAME, otherwise SM_CXBORDER with
// WS_BORDER.
constexpr int SM_CXBORDER = 5, SM_CYBORDER = 6, SM_CXFRAME = 32, SM_CYFRAME = 33;
constexpr int SM_CXSCREEN = 0, SM_CYSCREEN = 1;  // of the primary monitor
constexpr int SM_CXVSCROLL = 2, SM_CYHSCROLL = 3, SM_CYVSCROLL = 20, SM_CXHSCROLL = 21;
int system_metric(int which);

constexpr uint32_t SWP_NOSIZE = 0x01;
constexpr uint32_t SWP_NOMOVE = 0x02;
constexpr uint32_t SWP_NOZORDER = 0x04;
constexpr uint32_t SWP_NOREDRAW = 0x08;
constexpr uint32_t SWP_NOACTIVATE = 0x10;
constexpr uint32_t SWP_FRAMECHANGED = 0x20;
constexpr uint32_t SWP_SHOWWINDOW = 0x40;
constexpr uint32_t SWP_HIDEWINDOW = 0x80;

// set_window_pos puts a window right below the sibling `after`. These values can stand in place of
// a sibling. A top-level window can only be raised: any sibling means HWND_TOP, and HWND_BOTTOM
// changes nothing.
inline const HWND HWND_TOP = nullptr;
inline const HWND HWND_BOTTOM = window_of(1);
inline const HWND HWND_TOPMOST = window_of(-1);
inline const HWND HWND_NOTOPMOST = window_of(-2);

// The place is in the parent's client coordinates, or for a top-level window on the screen. The
// window gets WM_WINDOWPOSCHANGING, WM_NCCALCSIZE when its size or frame changes,
// WM_WINDOWPOSCHANGED, then WM_MOVE and WM_SIZE if its client area has changed.
bool set_window_pos(HWND window, HWND after, int x, int y, int cx, int cy, uint32_t flags);
bool move_window(HWND window, const RECT& rect, bool repaint = true);

// Moves that belong together: the screen shows none of what they draw before the last is done.
void set_window_positions(std::span<const WINDOWPOS> positions);

constexpr int SW_HIDE = 0;
constexpr int SW_SHOWNORMAL = 1;
constexpr int SW_SHOWNOACTIVATE = 4;
constexpr int SW_SHOW = 5;
constexpr int SW_MINIMIZE = 6;
constexpr int SW_SHOWNA = 8;
constexpr int SW_RESTORE = 9;
// True when the window had WS_VISIBLE before.
bool show_window(HWND window, int command);

// Puts the window over the middle of `other`, by default of its parent or visible owner. Without
// these, it goes to the middle of a monitor. If its owner is minimised, that is the owner's
// monitor. If it has no owner and is shown already, it stays on its own monitor. In all other cases
// it goes to the primary one. A top-level window stays inside the work area.
void center_window(HWND window, HWND other = nullptr);

// The innermost visible and enabled window of this program at a point of the screen. Windows with
// WS_EX_TRANSPARENT, and those that answer HTTRANSPARENT, are looked through.
HWND window_from_point(POINT point);

}  // namespace platform
