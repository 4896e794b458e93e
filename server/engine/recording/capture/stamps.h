// The times that pictures are stamped with: the machine's, but rising from picture to picture
// through the small corrections of its clock. What becomes of a real step back, the store decides.
#pragma once

#include "common/types.h"

namespace zn {

constexpr utime kClockJitter = 500;

constexpr utime next_stamp(utime last, utime now) {
    return now <= last && last - now <= kClockJitter ? last + 1 : now;
}

}  // namespace zn
