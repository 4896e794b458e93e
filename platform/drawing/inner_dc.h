// For having somebody paint into a piece of another's context as if that were his own.
#pragma once

#include "platform/drawing/dc.h"

namespace platform {

// A new context on what `outer` may draw on now. Its (0, 0) is the logical point `origin` there.
HDC make_inner_dc(HDC outer, POINT origin);

}  // namespace platform
