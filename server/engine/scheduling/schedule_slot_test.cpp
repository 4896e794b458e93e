#include "server/engine/scheduling/schedule_slot.h"

#include <gtest/gtest.h>

#include "common/time/utime.h"
#include "server/engine/scheduling/event_types.h"

namespace zn {
namespace {

TEST(ScheduleSlot, AHolidayGoesByTheTablesOfSunday) {
    const SYSTEMTIME wednesday{2025, 1, 3, 1, 10, 25, 0, 0};
    cfgSET_RECSCHD modes;
    cfgSET_CAMSCHD presets_in_force;
    modes.items.resize(3);
    modes.items[2].tables.resize(2);
    modes.items[2].tables[1].uIdx[62] = kRecordPreAlarm | kRecordPos | kRecordObjectWatch;
    presets_in_force.items.resize(3);
    presets_in_force.items[2].uIdx[62] = 1;
    presets_in_force.items[0].uIdx[62] = 9;
    const cfgSET_CAMABILITY presets{
        .items = {{.frames = {{.uFrameRate = 10}}}, {.frames = {{.uFrameRate = 3}}}}};

    EXPECT_EQ(allowed_at({wednesday, true}, modes, 1), kRecPrealarm | kRecPos | kRecObjectWatch);
    EXPECT_EQ(allowed_at({wednesday, false}, modes, 1), 0u);
    EXPECT_EQ(profile_at({wednesday, true}, presets_in_force, presets, 0).rate, 3);
    EXPECT_EQ(profile_at({wednesday, false}, presets_in_force, presets, 0).rate, 10);
}

TEST(ScheduleSlot, RecordsAlsoWithSettingsThatNoConsoleSaves) {
    const ScheduleSlot slot({2025, 1, 3, 1, 0, 5, 0, 0}, false);
    const cfgSET_RECSCHD modes{.items = {{.tables = {{{kRecordAlways | kRecordPreAlarm}}}}}};
    EXPECT_EQ(allowed_at(slot, modes, 0), kRecContinuous);

    const cfgSET_CAMABILITY presets{.items = {{.frames = {{.uFrameRate = 0, .uFrameRateX = 0}}}}};
    for (const int camera : {0, 1}) {  // the preset has no entry for the second
        const PictureProfile profile = profile_at(slot, {}, presets, camera);
        EXPECT_EQ(profile.rate, 1);
        EXPECT_EQ(profile.emergency_rate, 1);
    }
}

// At night, the first camera records motion.
TEST(ScheduleSlot, ANightWithoutMotionIsQuietOnlyWhereNothingElseWasToBeRecorded) {
    constexpr int kEight = 8 * 6;
    cfgSET_RECSCHD schedule;
    schedule.items.resize(3);
    for (cfgSET_RECSCHD_ITEM& day : schedule.items) {
        day.tables.resize(2);
        for (auto& table : day.tables) std::ranges::fill(table.uIdx, kRecordAlways);
        std::fill_n(day.tables[0].uIdx, kEight, kRecordMotion);
    }
    utime midnight = 0;
    localutime_to_utime(kUnixEpoch + 20'000 * kDay, midnight);
    const auto was_to = [&](uint64_t cameras, int hours) {
        return was_to_record(cameras, midnight, midnight + hours * kHour, schedule, {});
    };
    EXPECT_FALSE(was_to(0b01, 8));
    EXPECT_TRUE(was_to(0b01, 9) && was_to(0b11, 8));
    EXPECT_FALSE(was_to(0b100, 9));  // it has no table
}

TEST(ScheduleSlot, TheLimitKeepsTheRateOnAverage) {
    RateLimit limit;
    limit.SetRate(5, 0);
    int taken = 0;
    for (int now = 1000; now <= 10'000; now += 33) taken += limit.IsRecordingTimeAvailable(now);
    EXPECT_EQ(taken, 50);
    limit.SetRate(0, 0);
    EXPECT_FALSE(limit.IsRecordingTimeAvailable(99'000));
}

}  // namespace
}  // namespace zn
