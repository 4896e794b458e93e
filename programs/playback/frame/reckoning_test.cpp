// What the console calculates without a window.
#include <gtest/gtest.h>

#include "app/panels/timeline/span_kinds.h"
#include "common/time/utime.h"
#include "gui/controls/calendar/days.h"
#include "programs/playback/display/view_marks.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/keypad.h"
#include "programs/playback/pages/side_panels.h"

namespace zn {
namespace {

utime january(int day) { return CalnDay{day, 1, 2024}.midnight(); }

TEST(Divisions, TurnThroughTheGroupsOfCameras) {
    const struct {
        uint64_t selected;
        int size, cameras;
        uint64_t next;
    } cases[] = {
        {0xFFFF, 4, 16, 0x000F}, {0x000F, 4, 16, 0x00F0}, {0xF000, 4, 16, 0x000F},
        {0x00F0, 4, 10, 0x0300}, {0x0300, 4, 10, 0x000F}, {0x0005, 16, 10, 0x03FF},
    };
    for (const auto& c : cases) EXPECT_EQ(next_camera_group(c.selected, c.size, c.cameras), c.next);
}

TEST(Jog, MovesByTheSquareAndStaysInItsDay) {
    EXPECT_EQ(jogged(january(5) + 12 * kHour, true, 3), january(5) + 12 * kHour + 9 * kSecond);
    EXPECT_EQ(jogged(january(6) - 5 * kSecond, true, 3), january(6) - 1);
    EXPECT_EQ(jogged(january(5) + kHour, false, INT32_MIN), january(5));
}

TEST(RecordLetter, ComesFromTheSpanOfThePicturesAndNotOfTheSound) {
    const PKB_TIMELINE_RSP day{{{3,
                                 {{100, 199, {{kRecContinuous}}},
                                  {150, 900, {{kRecAudio}}},
                                  {200, 300, {{kRecMotion}, {kRecAlarm}}}}}}};
    for (const auto& [time, kinds] : {std::pair(99, 0u), {199, 1}, {200, 6}, {300, 6}, {301, 0}})
        EXPECT_EQ(recorded_for(day, 3, time), kinds) << time;
    EXPECT_EQ(recorded_for(day, 2, 200), 0u);
}

TEST(OldPicture, StaysForTwoSecondsWithoutRecordings) {
    const utime noon = january(5) + 12 * kHour;
    const PKB_TIMELINE_RSP day{{{3,
                                 {{noon, noon + 9 * kSecond, {{kRecContinuous}}},
                                  {noon, noon + kHour, {{kRecAudio}}},
                                  {noon + kMinute, noon + kHour, {{kRecMotion}}}}}}};
    const utime last = noon + 9 * kSecond;
    for (const auto& [seconds, outdated] :
         {std::pair(8, false), {11, false}, {12, true}, {57, true}, {58, false}, {70, false}})
        EXPECT_EQ(is_outdated(day, 3, last, noon + seconds * kSecond), outdated) << seconds;
}

TEST(RecordedPeriod, CountsItsFirstAndItsLastDay) {
    EXPECT_EQ(recorded_day_count({january(1) + 10 * kMinute, january(4) - 10 * kMinute}), 3);
    EXPECT_EQ(recorded_day_count({0, january(4)}), 0);
}

}  // namespace
}  // namespace zn
