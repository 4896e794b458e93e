// Where a picture lies in a view that has another shape.
#pragma once

#include "platform/geometry.h"

namespace platform {

// The largest part in the middle of the view that has the shape of a picture with square pixels. If
// only one or two columns or rows of the view would stay free, the picture covers them, too: they
// would look like a scratch.
constexpr RECT fitted(const RECT& view, SIZE picture) {
    if (picture.cx <= 0 || picture.cy <= 0) return view;
    const int64_t width = width_of(view), height = height_of(view);
    const int beside = static_cast<int>(width - height * picture.cx / picture.cy);
    const int above = static_cast<int>(height - width * picture.cy / picture.cx);
    return inflated(view, beside > 2 ? -beside / 2 : 0, above > 2 ? -above / 2 : 0);
}

}  // namespace platform
