// How busy a thread is.
#pragma once

#include <sys/types.h>

#include <cstdint>
#include <optional>

namespace platform {

// The sum of two times: how long a thread of this process has run so far, and how long it has
// waited for a free processor. The rest of the time it slept, or waited for a disk. Empty when the
// system does not tell.
std::optional<int64_t> time_on_processor_us(pid_t thread);

}  // namespace platform
