// A flush may take many seconds while a large file is copied to the same disk, and fifty at the
// same time take as long as one.
#pragma once

#include <algorithm>

#include "platform/kernel/share_work.h"

namespace zn {

// Does flush(0) to flush(count - 1) on as many threads, and returns when all are done.
template <class Flush>
void flush_together(size_t count, const Flush& flush) {
    constexpr size_t kMostHelpers = 63;
    platform::share_work(count, std::clamp<size_t>(count, 1, kMostHelpers + 1) - 1, flush);
}

}  // namespace zn
