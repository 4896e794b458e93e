#include "common/time/clocks.h"

#include <time.h>

namespace zn {

int64_t hqtime_now_ns() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return now.tv_sec * INT64_C(1'000'000'000) + now.tv_nsec;
}

int64_t hqtime_now_us() { return hqtime_now_ns() / 1'000; }
int64_t hqtime_now_ms() { return hqtime_now_ns() / 1'000'000; }

int64_t hqintv_now() { return hqtime_now_ns(); }
int64_t hqintv_get_ns(int64_t start, int64_t end) { return end - start; }
int64_t hqintv_get_us(int64_t start, int64_t end) { return (end - start) / 1'000; }
int64_t hqintv_get_ms(int64_t start, int64_t end) { return (end - start) / 1'000'000; }

}  // namespace zn
