#include "server/engine/network/peers/refusals.h"

#include <gtest/gtest.h>

#include "common/time/utime.h"

namespace zn {
namespace {

TEST(Refusals, WaitLongerAndLongerForOneAddressAndNoOther) {
    Refusals refusals;
    for (int i = 0; i < 10; i++) EXPECT_EQ(refusals.Count(1, 100), 0);
    int64_t last = 0;
    for (int i = 0; i < 20; i++) {
        const int64_t delay = refusals.Count(1, 200);
        EXPECT_GE(delay, std::max<int64_t>(last, 250));
        last = delay;
    }
    EXPECT_EQ(last, 4000);
    EXPECT_EQ(refusals.Count(2, 200), 0);
    EXPECT_EQ(refusals.Count(1, 100'000), 0);
}

TEST(Refusals, OfThousandsOfAddressesTheLogNamesTheFirst) {
    Refusals refusals;
    int named = 0;
    for (int address = 1; address <= 5000; address++) named += refusals.IsNamed(address, 0);
    EXPECT_EQ(named, 99);
    EXPECT_TRUE(refusals.IsNamed(1, 1000));
    EXPECT_TRUE(refusals.IsNamed(5000, 2 * kDay));
}

}  // namespace
}  // namespace zn
