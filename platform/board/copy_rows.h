// Copies a part of a picture: `rows` rows of `width` bytes. A step is the distance in bytes from
// the start of a row to the start of the next.
#pragma once

#include <cstdint>
#include <cstring>

namespace platform {

inline void copy_rows(uint8_t* to, int to_step, const uint8_t* from, int from_step, int width,
                      int rows) {
    // Rows without gaps between them are copied at once, which takes half the time.
    if (to_step == width && from_step == width) width *= rows, rows = 1;
    for (; rows > 0; --rows, to += to_step, from += from_step) std::memcpy(to, from, width);
}

}  // namespace platform
