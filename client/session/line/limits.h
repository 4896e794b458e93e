// How long a session waits.
#pragma once

#include <chrono>

namespace zn {

struct LineLimits {
    std::chrono::milliseconds answer{8'000};
    std::chrono::milliseconds slow_answer{30'000};  // the log is searched, drives are prepared
    std::chrono::milliseconds idle{10'000};         // without traffic, until a ping is sent
    std::chrono::milliseconds stall{30'000};        // without a byte in the middle of a packet
    std::chrono::milliseconds close{60'000};        // for what must go out before the end
};

// Tests change them. `idle` and `stall` must not change while a session is connected, because its
// receiver thread reads them.
extern LineLimits line_limits;

}  // namespace zn
