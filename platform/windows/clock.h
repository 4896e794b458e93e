// The clock that timers and the time limits of messages follow.
#pragma once

#include <cstdint>

namespace platform {

// The time in milliseconds, which never jumps when somebody sets the PC's clock.
int64_t message_clock();

// For tests: while a TestClock exists, the clock moves only by its `advance`.
class TestClock {
 public:
    TestClock();
    ~TestClock();
    void advance(int64_t ms);
    static bool rules();
};

}  // namespace platform
