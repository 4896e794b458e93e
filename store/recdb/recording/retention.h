// How long recordings are kept when the setting counts in months.
#pragma once

#include "common/types.h"

namespace zn {

// How long the last `months` months were, in milliseconds. On 15 March 2026, one month is 28 days,
// because it began on 15 February.
int64_t retention_of_months(utime now, int months);

}  // namespace zn
