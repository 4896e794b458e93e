#include "server/engine/scheduling/actions/alarm_outputs.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

using enum AlarmOutputs::Result;

class AlarmOutputsTest : public testing::Test {
 protected:
    std::string told;
    bool device_works = true;
    AlarmOutputs outputs{[this](int output, bool on) {
        told += (on ? "+" : "-") + std::to_string(output);
        return device_works;
    }};
};

TEST_F(AlarmOutputsTest, AnOutputIsProlongedOnlyToALaterEnd) {
    EXPECT_EQ(outputs.SwitchOn(kEventMotion, 2, 5000, 1, 0), kSwitchedOn);
    EXPECT_EQ(outputs.SwitchOn(kEventAlarmIn, 2, 4000, 1, 1000), kRefused);
    EXPECT_EQ(outputs.SwitchOn(kEventAlarmIn, 2, 100'000, 1, 1000), kProlonged);
    EXPECT_EQ(outputs.SwitchOn(kEventAlarmIn, 16, 1, 1, 0), kRefused);
    outputs.SwitchOff(kEventMotion, 2);
    outputs.Pass(100'999);
    EXPECT_EQ(told, "+2");
    outputs.Pass(101'000);
    EXPECT_EQ(told, "+2-2");
}

TEST_F(AlarmOutputsTest, RetriesAreCounted) {
    outputs.SwitchOn(kEventMotion, 0, 5000, 0, 0);
    device_works = false;
    outputs.SwitchOn(kEventMotion, 1, 1000, 2, 0);
    for (int now = 500; now < 9000; now += 500) outputs.Pass(now);
    EXPECT_EQ(told, "+0+1-0+1+1-1");
}

TEST_F(AlarmOutputsTest, AnOutputThatOnlyItsLastRetrySwitchesOnStaysOnForItsTime) {
    device_works = false;
    outputs.SwitchOn(kEventStorage, 3, 5000, 1, 0);
    device_works = true;
    outputs.Pass(5000);
    outputs.Pass(9999);
    EXPECT_EQ(told, "+3+3");
    outputs.Pass(10'000);
    EXPECT_EQ(told, "+3+3-3");
}

TEST_F(AlarmOutputsTest, TheBeepOfAFullStoreEndsWithItsOutput) {
    outputs.SwitchOn(kEventStorage, 3, 1000, 1, 0);
    outputs.set_storage_beep(true);
    EXPECT_EQ(outputs.held_by(kEventStorage), 3);
    outputs.Pass(1000);
    EXPECT_FALSE(outputs.storage_beep());
    EXPECT_EQ(outputs.held_by(kEventStorage), -1);

    // The same when another alarm has prolonged the output.
    outputs.SwitchOn(kEventStorage, 3, 1000, 1, 2000);
    outputs.set_storage_beep(true);
    outputs.SwitchOn(kEventMotion, 3, 5000, 1, 2500);
    outputs.SwitchOn(kEventStorage, 3, 1000, 1, 3000);
    outputs.Pass(7000);
    EXPECT_TRUE(outputs.storage_beep());
    outputs.Pass(7500);
    EXPECT_FALSE(outputs.storage_beep());
}

}  // namespace
}  // namespace zn
