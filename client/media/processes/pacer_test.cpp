#include "client/media/processes/pacer.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

using std::chrono::milliseconds;

const Pacer::Clock::time_point kNow = Pacer::Clock::now();

TEST(Pacer, TheSpeedScalesTheWait) {
    for (const auto& [speed, wait] :
         {std::pair{0, 120}, {1, 120}, {3, 120}, {2, 60}, {6, 20}, {-2, 240}, {-8, 960}, {-1, 0}}) {
        for (const bool forward : {true, false}) {
            Pacer pacer;
            pacer.set_speed(speed);
            EXPECT_EQ(pacer.due(5000, forward, kNow), kNow);
            EXPECT_EQ(pacer.due(forward ? 5120 : 4880, forward, kNow) - kNow, milliseconds(wait))
                << speed;
        }
    }
}

TEST(Pacer, AGapTakesASecondAndDelaysAreMadeUp) {
    Pacer pacer;
    pacer.due(5000, true, kNow);
    EXPECT_EQ(pacer.due(5100, true, kNow + milliseconds(300)), kNow + milliseconds(100));
    EXPECT_EQ(pacer.due(90'000, true, kNow), kNow + milliseconds(1000));
    EXPECT_EQ(pacer.due(90'040, true, kNow + milliseconds(1000)), kNow + milliseconds(1040));
    EXPECT_EQ(pacer.due(5000, true, kNow), kNow);

    pacer.set_speed(-8);
    pacer.due(5000, true, kNow);
    EXPECT_EQ(pacer.due(6000, true, kNow), kNow + milliseconds(8000));
}

}  // namespace
}  // namespace zn
