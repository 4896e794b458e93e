// The pointer and its cursor, and input that the program makes for itself.
//
// Keys go to the window with the focus. The mouse goes to the window that has captured it,
// otherwise to the one under the pointer, and so does the wheel, which windows pass on to their
// parents by default.
#pragma once

#include <string_view>

#include "platform/desktop/numbers.h"
#include "platform/drawing/icons.h"

namespace platform {

// The cursor lasts until the next WM_SETCURSOR. Returns the previous cursor.
HCURSOR set_cursor(HCURSOR cursor);

// Calls are counted: the wait cursor stays until each call with true was followed by one with
// false.
void show_wait_cursor(bool waiting);

POINT cursor_position();
void set_cursor_position(POINT on_screen);

// A second press within this time makes a double click.
constexpr int64_t kDoubleClickMs = 500;

// Posts WM_CHAR for a key press that types something. A message loop calls this for each message
// that it dispatches.
void translate_message(const MSG& message);

// Makes input as if it came from the user, for this program's windows only. Any thread may call
// these functions.
void make_key_input(uint32_t key, bool down);
void make_text_input(std::u16string_view text);      // a press and a release for each character
void make_button_input(uint32_t button, bool down);  // an MK_ button, at the pointer
void make_wheel_input(int notches);

// While input is blocked, the user's keys and mouse are dropped.
void block_input(bool block);

}  // namespace platform
