// The clock that timers and the time limits of messages follow.
#pragma once

#include <cstdint>

namespace platform {

// Milliseconds; it never steps.
int64_t message_clock();

// For tests: while one of these lives, the clock stands still but for what it is moved on.
class TestClock {
 public:
    TestClock();
    ~TestClock();
    void advance(int64_t ms);
    static bool rules();
};

}  // namespace platform
