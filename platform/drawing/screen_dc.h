// A context whose coordinates are the screen's, for whoever draws over windows without knowing
// them.
#pragma once

#include "platform/drawing/objects.h"

namespace platform {

// Whoever puts up windows says how to make one.
void set_screen_dc_maker(HDC (*maker)());

// Null where there are no windows. What it drew can be seen once it's deleted.
HDC make_screen_dc();

}  // namespace platform
