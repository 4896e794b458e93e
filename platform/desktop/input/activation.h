// Which top-level window has the keys, in this program and on the PC.
//
// A change is told by WM_NCACTIVATE and WM_ACTIVATE to both windows. When another program comes to
// the front, all top-level windows of both programs also get WM_ACTIVATEAPP, with the other
// program's thread in lParam (0 for a program that is not of the suite). A window that is active
// again gets its focus back.
#pragma once

#include "platform/windows/window.h"

namespace platform {

// Null while another program is in front.
HWND active_window();

// This program's active window, or the suite's last active one, if that is another program's.
HWND foreground_window();

// Puts the top-level window of `window` in front, and activates it or the modal box that keeps it
// disabled. Can be called from any thread, and for windows of other programs.
bool set_foreground_window(HWND window);

// Like set_focus_window, but also activates the top-level window if that is shown and the program
// is in front. A program in the background stays there.
HWND set_focus(HWND window);

// Asks all top-level windows by WM_QUERYENDSESSION and, when all agree, tells them WM_ENDSESSION.
bool end_session(bool log_off);

}  // namespace platform
