#include <fcntl.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include <fstream>
#include <future>

#include "platform/files/root.h"
#include "server/engine/devices/alarms/alarm_input.h"
#include "server/engine/devices/alarms/alarm_serial.h"

namespace zn {
namespace {

using enum AlarmInput::Signal;

TEST(AlarmInput, SignalsBecomeAlarms) {
    const struct {
        int64_t time;
        bool closed;
        AlarmInput::Signal signal;
        bool shown;
    } steps[] = {
        {0, true, kNone, false},  // the first call only learns the state
        {10, false, kNone, false},   {20, true, kNewAlarm, true},    {30, false, kNone, true},
        {900, true, kNone, true},  // within the discard time
        {2000, false, kNone, true},  {3000, true, kSameAlarm, true}, {8000, false, kNone, true},
        {8010, false, kNone, false}, {9000, true, kNewAlarm, true},
    };
    for (bool normally_closed : {false, true}) {
        AlarmInput input;
        input.action = {normally_closed, 1000, 5000};
        for (const auto& step : steps) {
            EXPECT_EQ(input.Check(step.closed != normally_closed, step.time), step.signal)
                << step.time;
            EXPECT_EQ(input.is_shown(), step.shown) << step.time;
        }
    }
}

TEST(AlarmSerial, SpeaksToABoxOverALine) {
    const int line = posix_openpt(O_RDWR | O_NOCTTY);
    ASSERT_EQ(grantpt(line) | unlockpt(line), 0);
    std::ofstream(platform::root_folder() + "/ports") << "COM5: " << ptsname(line) << "\n";

    std::vector<int> alarms;
    std::promise<int> confirmed;
    AlarmSerial box({[&](int input, bool on) { on ? alarms.push_back(input) : void(); },
                     [&](int output) { confirmed.set_value(output); }});
    ASSERT_TRUE(box.OpenPort(5));

    EXPECT_TRUE(box.SendAlarmOut(0, true));
    EXPECT_TRUE(box.SendAlarmOut(3, true));
    uint8_t sent[18];
    for (uint8_t& byte : sent) ASSERT_EQ(read(line, &byte, 1), 1);
    EXPECT_THAT(std::span(sent).last(9), testing::ElementsAre(0xF5, 7, 0, 0, 0, 0, 9, 1, 5));

    box.Start();
    // Noise, inputs 1 and 8, no input, then output 3.
    for (uint8_t byte : {0xF5, 0x33, 0xF5, 2, 0, 0,    0, 1, 2, 0, 0xFA, 0xF5, 2,
                         0,    0,    0,    0, 0, 0xF5, 8, 0, 0, 0, 0,    8}) {
        ASSERT_EQ(write(line, &byte, 1), 1);
    }
    EXPECT_EQ(confirmed.get_future().get(), 3);
    box.Stop();
    EXPECT_THAT(alarms, testing::ElementsAre(1, 8));
    close(line);
}

}  // namespace
}  // namespace zn
