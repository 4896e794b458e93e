// Contexts for painting into a part of another context as if that part were a context of its own.
#pragma once

#include "platform/drawing/dc.h"

namespace platform {

// A new context for the area where `outer` may draw now. Its (0, 0) lies at the logical point
// `origin` of `outer`.
HDC make_inner_dc(HDC outer, POINT origin);

}  // namespace platform
