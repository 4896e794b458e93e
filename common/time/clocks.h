// A clock that never steps, for measuring and pacing.
#pragma once

#include <cstdint>

namespace zn {

int64_t hqtime_now_ms();
int64_t hqtime_now_us();
int64_t hqtime_now_ns();

// A raw value of the counter, and the time between two such values.
int64_t hqintv_now();
int64_t hqintv_get_ms(int64_t start, int64_t end);
int64_t hqintv_get_us(int64_t start, int64_t end);
int64_t hqintv_get_ns(int64_t start, int64_t end);

}  // namespace zn
