// The time stamps of pictures. They follow the machine's clock, but rise from picture to picture
// even when it is set back by a little. A real step back goes into the stamps, and the store
// decides what becomes of it.
#pragma once

#include "common/types.h"

namespace zn {

constexpr utime kClockJitter = 500;

constexpr utime next_stamp(utime last, utime now) {
    return now <= last && last - now <= kClockJitter ? last + 1 : now;
}

}  // namespace zn
