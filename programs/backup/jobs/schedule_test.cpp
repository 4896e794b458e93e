#include "programs/backup/jobs/schedule.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include "common/time/utime.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

utime at(const char* text) {  // "2026-03-10 03:00:00", local
    SYSTEMTIME local{};
    sscanf(text, "%hu-%hu-%hu %hu:%hu:%hu", &local.wYear, &local.wMonth, &local.wDay, &local.wHour,
           &local.wMinute, &local.wSecond);
    utime time;
    localstm_to_utime(local, time, 1);
    return time;
}

std::string text_of(utime time) {
    ZnStringW text;
    std_utimetostmstr(&text, time, nullptr);
    utime reading = 0, first = 0;
    utime_to_localutime(time, reading);
    localutime_to_utime(reading, first);
    return platform::to_utf8(text.str()) + (time > first ? " (2)" : "");
}

utime clock(int hour, int minute = 0, int second = 0) {
    return hour * kHour + minute * kMinute + second * kSecond;
}

class Schedule : public testing::Test {
 protected:
    Schedule() { setenv("TZ", "Europe/Berlin", 1); }
    ~Schedule() override { unsetenv("TZ"); }
};

constexpr utime kLastSecond = kDay - kSecond;
const BakRule kNight{kBakDaily, {1, 1, 0, clock(7)}, {1, 1, 0, clock(22)}, {1, 1, 0, clock(6)}};
const BakRule kWeekend{kBakWeekly, {1, 1, 3, clock(3)}, {1, 1, 5, clock(18)}, {1, 1, 1, clock(8)}};
const BakRule kAllMonth{kBakMonthly, {1, 1, 0, clock(2)}, {1, 1, 0, 0}, {1, 31, 0, kLastSecond}};

TEST_F(Schedule, EachRunCopiesTheLatestRangeThatIsOver) {
    const BakRule over_turn{kBakMonthly, {1, 10, 0, clock(3)}, {1, 25, 0, 0}, {1, 5, 0, 0}};
    const BakRule last_day{kBakMonthly, {1, 31, 0, clock(23)}, {1, 1, 0, 0}, {1, 31, 0, clock(22)}};
    const BakRule late_days{
        kBakMonthly, {1, 31, 0, clock(23)}, {1, 31, 0, 0}, {1, 30, 0, clock(22)}};
    const BakRule day_before{
        kBakMonthly, {1, 31, 0, clock(8)}, {1, 1, 0, 0}, {1, 30, 0, kLastSecond}};
    const BakRule day_after{
        kBakMonthly, {1, 30, 0, clock(23)}, {1, 1, 0, clock(8)}, {1, 31, 0, clock(20)}};
    const BakRule same_clock{
        kBakMonthly, {1, 31, 0, clock(8)}, {1, 1, 0, clock(8)}, {1, 30, 0, clock(8)}};
    const BakRule first_morning{kBakMonthly, {1, 1, 0, 0}, {1, 1, 0, 0}, {1, 1, 0, clock(6)}};
    const BakRule stocktaking{
        kBakYearly, {1, 7, 0, clock(4)}, {12, 30, 0, clock(8)}, {1, 6, 0, clock(20)}};
    const BakRule until_two{
        kBakDaily, {1, 1, 0, clock(7)}, {1, 1, 0, clock(1)}, {1, 1, 0, clock(2)}};
    const BakRule soon_after{
        kBakDaily, {1, 1, 0, clock(2, 45)}, {1, 1, 0, clock(22)}, {1, 1, 0, clock(2, 30)}};
    const BakRule at_three{
        kBakDaily, {1, 1, 0, clock(3)}, {1, 1, 0, clock(1)}, {1, 1, 0, clock(2, 30)}};
    const BakRule on_sunday{
        kBakWeekly, {1, 1, 0, clock(3)}, {1, 1, 0, clock(1)}, {1, 1, 0, clock(2)}};
    const BakRule in_the_hour{
        kBakDaily, {1, 1, 0, clock(2, 30)}, {1, 1, 0, clock(22)}, {1, 1, 0, clock(3)}};
    const BakRule same_weekday{
        kBakWeekly, {1, 1, 3, clock(3)}, {1, 1, 1, clock(8)}, {1, 1, 1, clock(6)}};
    const struct {
        const BakRule& rule;
        const char *run, *start, *end;
    } cases[] = {
        {kNight, "2007-05-03 07:00:00", "2007-05-02 22:00:00", "2007-05-03 06:00:00"},
        {kWeekend, "2007-05-09 03:00:00", "2007-05-04 18:00:00", "2007-05-07 08:00:00"},
        // The night to 2026-03-29 lacks the hour from 02:00. Each time in that hour means 03:00.
        {until_two, "2026-03-29 07:00:00", "2026-03-29 01:00:00", "2026-03-29 03:00:00"},
        {at_three, "2026-03-29 03:00:00", "2026-03-29 01:00:00", "2026-03-29 03:00:00"},
        {on_sunday, "2026-03-29 03:00:00", "2026-03-29 01:00:00", "2026-03-29 03:00:00"},
        {in_the_hour, "2026-03-29 03:00:00", "2026-03-27 22:00:00", "2026-03-28 03:00:00"},
        // The night to 2026-10-25 has the hour from 02:00 twice. A range ends in the second one,
        // unless the run starts before that.
        {until_two, "2026-10-25 07:00:00", "2026-10-25 01:00:00", "2026-10-25 02:00:00 (2)"},
        {soon_after, "2026-10-25 02:45:00", "2026-10-24 22:00:00", "2026-10-25 02:30:00"},
        {same_weekday, "2007-05-09 03:00:00", "2007-04-30 08:00:00", "2007-05-07 06:00:00"},
        {over_turn, "2026-03-10 03:00:00", "2026-02-25 00:00:00", "2026-03-05 00:00:00"},
        {over_turn, "2026-04-10 03:00:00", "2026-03-25 00:00:00", "2026-04-05 00:00:00"},
        {kAllMonth, "2026-03-01 02:00:00", "2026-02-01 00:00:00", "2026-02-28 23:59:59"},
        {kAllMonth, "2026-04-01 02:00:00", "2026-03-01 00:00:00", "2026-03-31 23:59:59"},
        {last_day, "2026-02-28 23:00:00", "2026-02-01 00:00:00", "2026-02-28 22:00:00"},
        {late_days, "2026-02-28 23:00:00", "2026-01-31 00:00:00", "2026-02-28 22:00:00"},
        {day_before, "2026-03-31 08:00:00", "2026-03-01 00:00:00", "2026-03-30 23:59:59"},
        {day_before, "2026-04-30 08:00:00", "2026-04-01 00:00:00", "2026-04-30 08:00:00"},
        {day_after, "2026-03-30 23:00:00", "2026-02-01 08:00:00", "2026-02-28 20:00:00"},
        {day_after, "2026-04-30 23:00:00", "2026-03-01 08:00:00", "2026-03-31 20:00:00"},
        {same_clock, "2026-02-28 08:00:00", "2026-02-01 08:00:00", "2026-02-28 08:00:00"},
        {first_morning, "2026-05-01 07:00:00", "2026-05-01 00:00:00", "2026-05-01 06:00:00"},
        {first_morning, "2026-05-01 05:00:00", "2026-04-01 00:00:00", "2026-04-01 06:00:00"},
        {stocktaking, "2027-01-07 04:00:00", "2026-12-30 08:00:00", "2027-01-06 20:00:00"},
    };
    for (const auto& [rule, run, start, end] : cases) {
        const BakRange range = ScheduleRange(at(run), rule);
        EXPECT_EQ(text_of(range.start), start) << run;
        EXPECT_EQ(text_of(range.end), end) << run;
    }
}

TEST_F(Schedule, TheNextStartFollowsTheLocalCalendar) {
    const BakRule at_two{kBakDaily, {1, 1, 0, clock(2)}, {}, {}};
    const BakRule at_four{kBakDaily, {1, 1, 0, clock(4)}, {}, {}};
    const BakRule on_31st{kBakMonthly, {1, 31, 0, clock(23)}, {}, {}};
    const BakRule in_march{kBakYearly, {3, 20, 0, clock(4)}, {}, {}};
    const struct {
        const BakRule& rule;
        utime now;
        const char* start;
    } cases[] = {
        {at_two, at("2026-05-03 02:00:00"), "2026-05-03 02:00:00"},
        {at_two, at("2026-05-03 02:00:00") + 1, "2026-05-04 02:00:00"},
        {at_four, at("2026-10-24 04:00:00") + 1, "2026-10-25 04:00:00"},
        {kWeekend, at("2007-05-09 03:00:00") + 1, "2007-05-16 03:00:00"},
        {kWeekend, at("2007-05-11 12:00:00"), "2007-05-16 03:00:00"},
        {on_31st, at("2026-02-01 00:00:00"), "2026-02-28 23:00:00"},
        {on_31st, at("2026-02-28 23:00:00") + 1, "2026-03-31 23:00:00"},
        {on_31st, at("2026-12-31 23:00:00") + 1, "2027-01-31 23:00:00"},
        {in_march, at("2026-03-05 00:00:00"), "2026-03-20 04:00:00"},
        {in_march, at("2026-03-25 00:00:00"), "2027-03-20 04:00:00"},
    };
    for (const auto& [rule, now, start] : cases)
        EXPECT_EQ(text_of(NextStartTime(now, rule)), start) << text_of(now);
    EXPECT_EQ(NextStartTime(0, at_two), 0);

    EXPECT_EQ(at("2026-10-25 04:00:00") - at("2026-10-24 04:00:00"), 25 * kHour);
    // The night to 2026-03-29 has no 02:00, but still one run.
    const utime short_night = NextStartTime(at("2026-03-28 12:00:00"), at_two);
    EXPECT_EQ(short_night / kDay, at("2026-03-29 12:00:00") / kDay);
    EXPECT_EQ(text_of(NextStartTime(short_night + 1, at_two)), "2026-03-30 02:00:00");
}

// The shop is closed on Sundays, and its PC is switched on at 8.
TEST_F(Schedule, TheNextRunIsTheFirstThatHasNotHadItsTurn) {
    const BakRule yesterday{
        kBakDaily, {1, 1, 0, clock(7)}, {1, 1, 0, clock(8)}, {1, 1, 0, clock(20)}};
    const BakRule last_week{
        kBakWeekly, {1, 1, 1, clock(3)}, {1, 1, 1, 0}, {1, 1, 0, clock(23, 59)}};
    const struct {
        const char* what;
        const BakRule& rule;
        // When each run was due, and when it was noted as dealt with; "" if it was left out.
        std::vector<std::pair<const char*, const char*>> turns;
        const char* now;
        std::string next;
    } cases[] = {
        {"On Monday, the first run is the one that copies Saturday",
         yesterday,
         {{"2026-05-08 07:00:00", "2026-05-08 08:05:00"},
          {"2026-05-09 07:00:00", "2026-05-09 08:05:00"}},
         "2026-05-11 08:00:00",
         "05-10 07:00 of 05-09 08:00"},
        {"A new entry has no runs from before it was entered",
         yesterday,
         {{"2026-05-12 07:30:00", "2026-05-12 07:30:00"}},
         "2026-05-12 08:00:00",
         "05-13 07:00 of 05-12 08:00"},
        {"Without any turn, runs count from now on",
         yesterday,
         {},
         "2026-05-12 08:00:00",
         "05-13 07:00 of 05-12 08:00"},
        {"Turns that were noted with a clock ahead don't count",
         yesterday,
         {{"2026-05-12 07:00:00", "2026-05-12 07:05:00"},
          {"2026-05-13 07:00:00", "2027-06-16 21:45:00"},
          {"2027-06-16 07:00:00", "2027-06-16 07:05:00"},
          {"2027-06-17 07:00:00", ""}},
         "2026-05-13 07:00:00",
         "05-13 07:00 of 05-12 08:00"},
        {"A copy that was made with a clock ahead, of a range that was not over, is made again",
         yesterday,
         {{"2026-05-12 07:00:00", "2026-05-12 07:05:00"},
          {"2026-05-13 07:00:00", "2026-05-12 15:00:00"}},
         "2026-05-13 07:00:00",
         "05-13 07:00 of 05-12 08:00"},
        {"Today's run was left out before its time",
         yesterday,
         {{"2026-05-12 07:00:00", ""}},
         "2026-05-12 02:00:00",
         "05-13 07:00 of 05-12 08:00"},
        {"A missed weekly run is made up for in the middle of the week",
         last_week,
         {{"2026-04-27 03:00:00", "2026-04-27 03:05:00"}},
         "2026-05-06 12:00:00",
         "05-04 03:00 of 04-27 00:00"},
    };
    for (const auto& row : cases) {
        BakTurns turns;
        for (const auto& [start, noted] : row.turns) turns[at(start)] = *noted ? at(noted) : 0;
        const BakRun next = NextRun(row.rule, turns, at(row.now));
        const auto day_and_hour = [](utime time) { return text_of(time).substr(5, 11); };
        EXPECT_EQ(day_and_hour(next.start) + " of " + day_and_hour(next.range.start), row.next)
            << row.what;
    }
}

// The times of the rule stay what a clock on the wall shows.
TEST_F(Schedule, AnotherTimeZoneMovesTheNextRunAndRepeatsNone) {
    setenv("TZ", "UTC", 1);
    const BakTurns turns{{at("2026-05-12 07:00:00"), at("2026-05-12 07:05:00")}};
    const utime noon = at("2026-05-12 12:00:00");
    for (const char* const zone : {"Europe/Berlin", "Asia/Tokyo", "America/New_York"}) {
        setenv("TZ", zone, 1);
        const utime next = NextRun(kNight, turns, noon).start;
        EXPECT_EQ(text_of(next).substr(11), "07:00:00") << zone;
        EXPECT_TRUE(next > turns.begin()->first && next <= noon + kDay) << zone;
    }
}

}  // namespace
}  // namespace zn
