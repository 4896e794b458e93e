// What is often asked of any window, skinned or not. Inside a skinned class the engine's members of
// the same names hide these: write zn::SendMsg there.
#pragma once

#include "gui/engine/desktop.h"

namespace zn {

Param SendMsg(HWND window, uint32_t message, Param wParam = 0, Param lParam = 0);
int PostMsg(HWND window, uint32_t message, Param wParam = 0, Param lParam = 0);

// With `all` every bit must be set, otherwise at least one.
int IsStyle(HWND window, uint32_t bits, int all = 0);
int IsExStyle(HWND window, uint32_t bits, int all = 0);
int IsFocus(HWND window);
int IsClassName(HWND window, const char16_t* name);  // whatever its case

// Non-client coordinates count from the window's corner. Either rectangle may be null.
int GetNonClientRect(HWND window, RECT* whole, RECT* client);
POINT NonClientToScreen(HWND window, POINT point);
POINT ScreenToNonClient(HWND window, POINT point);
POINT ClientToNonClient(HWND window, POINT point);
RECT ClientToNonClient(HWND window, const RECT& rect);
RECT NonClientToClient(HWND window, const RECT& rect);
// Makes the window work out its client area anew.
void RecalcNc(HWND window);

void Redraw(HWND window, int erase = 1, int now = 1);
void RedrawRect(HWND window, const RECT* rect, int erase = 1, int now = 1);
void RedrawNc(HWND window, int now = 1);
void RedrawNcRect(HWND window, const RECT* rect, int now = 1);  // in non-client coordinates

constexpr uint32_t kSkinClassStyle = CS_VREDRAW | CS_HREDRAW | CS_DBLCLKS;
// Both return 0 when the program has that class already. The second gives the class the arrow as
// its cursor.
int RegWndClass(const char16_t* name, HBRUSH brush, HCURSOR cursor, uint32_t style);
int RegWndClass(const char16_t* name, uint32_t style = kSkinClassStyle);

// Brings a window to the front, also from another thread. Does nothing when foreground_window()
// returns that window already.
void SetRealForegroundWindow(HWND window);

}  // namespace zn
