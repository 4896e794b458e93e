// Passes input to the windows, activates them, and lets the mouse move and size them. Only the
// desktop's own code uses this header.
#pragma once

#include "platform/desktop/numbers.h"

namespace platform::desktop {

// The InputRouter that the desktop gives to the window core.
bool route_input(MSG& message);

// A flag in MSG::keys of input that the program has made.
constexpr uint32_t kMadeInput = 0x80000000;
void note_pointer(POINT on_screen);
// The next press is no double click, however soon it comes.
void forget_last_click();

// `window` or, while a modal box keeps it disabled, that box.
HWND window_in_charge(HWND window);

// Makes a top-level window of this thread the active one. With null, the program has no active
// window any more.
void activate(HWND window, int how = WA_ACTIVE);
// Activates a window that was just shown or raised. But while the user works in another program,
// this happens only if the window is this program's only one on the screen, as at its start.
void offer_activation(HWND window);
// Puts the focus where it last was in this top-level window, unless it is in there already.
void restore_focus(HWND window);
// For a window that goes from the screen: releases its capture, and passes focus and activation to
// others.
void pass_on_input(HWND window);
// Handles the messages that call the window to the front, or tell that another program has come
// there. False for all other messages.
bool take_activation_message(HWND window, uint32_t message, Param wParam);

// Captures the mouse for a window, and passes keys and mouse input to `see` instead of to windows,
// until `see` returns false, the capture is lost or the program is to quit. Other messages go to
// their windows as always.
void track_input(HWND window, const std::function<bool(const MSG& input)>& see);

// Follows a press on the caption or an edge of a top-level window to its release.
void move_or_size(HWND window, int hit_code, POINT from);
int cursor_of_edge(int hit_code);  // the arrow for any other code

}  // namespace platform::desktop
