#include "common/time/timers.h"

#include <gtest/gtest.h>

#include <atomic>
#include <semaphore>

namespace zn {
namespace {

TEST(Timers, CallUntilStoppedAlsoFromWithin) {
    static std::counting_semaphore<> called(0);
    const Param outside = tmStartTimer(1, [](Param, Param user) { called.release(user); }, 1);
    called.acquire();
    called.acquire();
    EXPECT_EQ(tmStopTimer(outside), 1);
    EXPECT_EQ(tmStopTimer(outside), 0);

    static std::atomic<int> stopped = -1;
    tmStartTimer(
        1, [](Param timer, Param) { stopped = tmStopTimer(timer), stopped.notify_one(); }, 0);
    stopped.wait(-1);
    EXPECT_EQ(stopped, 1);
    EXPECT_EQ(tmStartTimer(0, [](Param, Param) {}, 0), 0);
    EXPECT_EQ(tmStopTimer(0), 0);
}

}  // namespace
}  // namespace zn
