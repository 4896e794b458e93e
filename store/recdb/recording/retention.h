// How long recordings are kept when the setting counts in months.
#pragma once

#include "common/types.h"

namespace zn {

// The milliseconds from the same day `months` months ago to the day of `now`. If that month is too
// short to have this day, the last days of both months count instead: on 30 March 2026, one month
// is the time from 28 February to 31 March.
int64_t retention_of_months(utime now, int months);

}  // namespace zn
