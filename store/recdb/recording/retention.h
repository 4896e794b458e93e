// How long recordings are kept when the setting counts in months.
#pragma once

#include "common/types.h"

namespace zn {

// How long `months` months are, in milliseconds: the time since the same day that many months ago.
// On 15 March 2026, one month is 28 days, because it began on 15 February. When the earlier month
// has no such day, the time between the last days of both months counts: on 30 March, one month is
// the 31 days from 28 February to 31 March.
int64_t retention_of_months(utime now, int months);

}  // namespace zn
