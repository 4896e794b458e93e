// What keeps a thread from being ready.
#pragma once

#include <sys/types.h>

#include <cstdint>
#include <optional>

namespace platform {

// For how long a thread of this process has been at work so far, or would have been with a
// processor to itself. The rest of the time it slept, or waited for a disk. None where the system
// does not tell.
std::optional<int64_t> time_on_processor_us(pid_t thread);

}  // namespace platform
