// How long recordings are kept when the setting counts in months.
#pragma once

#include "common/types.h"

namespace zn {

// How long `months` months are, in milliseconds: the time since the same day that many months ago.
// On 15 March 2026, one month is 28 days, because it began on 15 February. But there is no
// 30 February. So on 30 March, one month is 31 days: from the last day of February to the last day
// of March.
int64_t retention_of_months(utime now, int months);

}  // namespace zn
