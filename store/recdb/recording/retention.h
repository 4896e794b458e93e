// How long recordings are kept when the setting counts in months.
#pragma once

#include "common/types.h"

namespace zn {

// The milliseconds from the same day `months` months ago to the day of `now`. If that month has no
// such day, counts from its last day to the last day of this month: on 30 March 2026, one month is
// the time from 28 February to 31 March.
int64_t retention_of_months(utime now, int months);

}  // namespace zn
