#include "gui/controls/hours/recorded_day.h"

#include <gtest/gtest.h>

#include "common/time/utime.h"
#include "gui/controls/calendar/days.h"

namespace zn {
namespace {

RecordedDay day_of(CalnDay date) {
    RecordedDay day;
    day.set_day(date.midnight() + 12 * kHour);
    day.set_rows(2);
    return day;
}

TEST(RecordedDay, HasTheLengthOfTheLocalDayAndKeepsTheClock) {
    setenv("TZ", "Europe/Berlin", 1);
    const utime noon = CalnDay{13, 3, 2026}.midnight() + 12 * kHour + 5;
    const RecordedDay spring = day_of({29, 3, 2026}), autumn = day_of({25, 10, 2026});
    EXPECT_EQ(spring.hours(), 23);
    EXPECT_EQ(autumn.hours(), 25);
    EXPECT_EQ(spring.at_same_clock(noon), spring.start() + 11 * kHour + 5);
    EXPECT_EQ(autumn.column_of(autumn.at_same_clock(noon), 250), 130);
    for (int column = 0; column < 777; ++column)
        ASSERT_EQ(autumn.column_of(autumn.time_at(column, 777), 777), column);
    unsetenv("TZ");
}

TEST(RecordedDay, CutsSpansToTheDayAndLeavesSoundOutOfItsExtent) {
    RecordedDay day = day_of({13, 3, 2026});
    const utime midnight = day.start();
    EXPECT_FALSE(day.add(2, midnight, midnight, 0));
    EXPECT_FALSE(day.add(0, midnight, midnight, kTmlnTypeCount));
    EXPECT_FALSE(day.add(0, midnight + 1, midnight, 0));
    day.add(0, midnight - kDay, midnight - 1, 0);
    day.add(0, midnight, midnight + kHour, kTmlnAudio);
    utime first = 0, last = 0;
    EXPECT_FALSE(day.extent(0b01, first, last));
    day.add(0, midnight + 1234, midnight + 5678, 1);
    day.add(1, midnight + kHour, midnight + 2 * kDay, 0);
    ASSERT_TRUE(day.extent(0b01, first, last));
    EXPECT_EQ(last, midnight + 5678);
    ASSERT_TRUE(day.extent(~uint64_t{0}, first, last));
    EXPECT_EQ(std::pair(first, last), std::pair(midnight + 1234, midnight + kDay - 1));
}

TEST(RecordedDay, ShowsTheShortestEventOverContinuousRecording) {
    RecordedDay day = day_of({13, 3, 2026});
    day.add(0, day.start() + 7 * kHour, day.start() + 7 * kHour, 2);
    day.add(0, day.start(), day.start() + 18 * kHour, kTmlnContinuous);
    day.add(0, day.last(), day.last(), 1);
    std::vector<int8_t> columns(8);
    day.draw_video(0, columns);
    EXPECT_EQ(columns, (std::vector<int8_t>{0, 0, 2, 0, 0, 0, RecordedDay::kNothing, 1}));
}

}  // namespace
}  // namespace zn
