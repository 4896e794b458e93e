// How long recordings are kept when the setting counts in months.
#pragma once

#include "common/types.h"

namespace zn {

// Milliseconds back to the same day, `months` months before the day of `now`. Where that month has
// no such day: the length of the months in between and of this one.
int64_t retention_of_months(utime now, int months);

}  // namespace zn
