// Flushes many files at the same time. A flush may take many seconds while a large file is copied
// to the same disk, but fifty flushes at the same time take as long as one.
#pragma once

#include <algorithm>

#include "common/time/clocks.h"
#include "platform/kernel/share_work.h"

namespace zn {

// Calls flush(0) to flush(count - 1), and returns when all are done. When the first calls take
// long, the remaining ones run at the same time, 64 at most.
template <class Flush>
void flush_together(size_t count, const Flush& flush) {
    constexpr int64_t kLong_us = 100'000;
    constexpr size_t kMostHelpers = 63;
    const int64_t begun = hqtime_now_us();
    size_t done = 0;
    while (done < count && hqtime_now_us() - begun < kLong_us) flush(done++);
    const size_t left = count - done;
    if (left > 0) {
        platform::share_work(left, std::min(left - 1, kMostHelpers),
                             [&](size_t i) { flush(done + i); });
    }
}

}  // namespace zn
