// A device context that draws on the program's active window in the coordinates of the screen, for
// code that doesn't know this window.
#pragma once

#include "platform/drawing/objects.h"

namespace platform {

// Sets the function behind make_screen_dc. Called by the code that puts up windows.
void set_screen_dc_maker(HDC (*maker)());

// Null in a program without windows. What the context draws can be seen once the context is
// deleted.
HDC make_screen_dc();

}  // namespace platform
