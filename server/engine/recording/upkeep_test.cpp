#include "server/engine/recording/upkeep.h"

#include <gtest/gtest.h>

#include "common/time/utime.h"
#include "config/records/system.h"
#include "store/recdb/test_database.h"

namespace zn {
namespace {

TEST(Retention, WithoutASwitchOrAPeriodAllIsKept) {
    const auto period = [](uint8_t on, uint8_t unit, uint16_t count) {
        return retention_period(
            {.bUseDBAutoDel = on, .uRetentionType = unit, .uRetentionTime = count},
            kUnixEpoch + 20'000 * kDay + kHour);
    };
    EXPECT_EQ(period(1, 1, 6), 6 * kHour);
    EXPECT_EQ(period(1, 3, 60'000), 420'000 * kDay);
    EXPECT_GT(period(1, 4, 2), 58 * kDay);
    EXPECT_EQ(period(0, 2, 6), 0);
    for (uint8_t unit = 0; unit < 6; unit++) EXPECT_EQ(period(1, unit, 0), 0);
}

TEST(Retention, ReachesACameraThatRecordsNothingAnyMore) {
    using zntest::kNoon;
    zntest::TestDatabase database;
    database.engine->SetRetention(1, kHour, 1, 1);
    ZNBWrite* const writer = database.Writer(0);
    for (const utime time : {kNoon, kNoon + kSecond}) {
        const zntest::TestFrame frame(time);
        ASSERT_EQ(writer->WriteFrame(&frame), kStoreOk);
    }
    writer->EndSpans();  // its file stays open

    RetentionWatch watch;
    database.engine->GuardRetention([] { return kNoon; });
    watch.DeleteWhatIsTooOld(*database.engine, kNoon + 365 * kDay);
    database.engine->GuardRetention(nullptr);
    watch.DeleteWhatIsTooOld(*database.engine, kNoon + kHour);
    EXPECT_EQ(database.Timeline(0).size(), 1u);
    watch.DeleteWhatIsTooOld(*database.engine, kNoon + kHour + kMinute);
    EXPECT_EQ(database.Timeline(0).size(), 0u);
    tagZNBFRAME frame;
    EXPECT_NE(database.Reader(0)->ReadVideo(&frame, kNoon, 1, 0), kStoreOk);
}

TEST(RestartOnce, IsDueWhenTheStoreRefusesAllPicturesThoughADriveWorks) {
    // Each line is a run of the recorder, and each letter a second of it:
    //   r  a picture is recorded            l  this PC is too slow, and loses all pictures
    //   x  the store refuses all pictures   f  it does so because its drives are too small
    //   !  the same, and a restart is due   d  it does so while no drive works
    constexpr std::string_view kRuns[] = {
        "xxxxxxxxxxxxxx!xxxxxxxxxxxxxxxxxxxx",
        "xxxxxxxxxxxxxxxxxxxxlrxxxxxxxxxxxxxx!",
        "rxxxxxxxxxxxxxxrxxxxxxxxxxxxxxdxxxxxxxxxxxxxx!",
        "rxxxxxxx  xxxxxxx  !",  // nothing is to be recorded for two seconds
        "rllllllllllllllllllllffffffffffffffffffff",
    };
    for (const std::string_view run : kRuns) {
        RestartOnce restart;
        Recordings::Tally pictures;
        for (size_t second = 0; second < run.size(); second++) {
            const char what = run[second];
            if (what == 'r') pictures = {pictures.recorded + 1, pictures.lost, kStoreOk};
            if (what == 'f') pictures.refusal = kStoreTooSmall;
            if (what == 'x' || what == '!' || what == 'd') pictures.refusal = kStoreMissing;
            pictures.lost += what != 'r' && what != ' ';
            EXPECT_EQ(restart.IsDue(pictures, [&] { return what != 'd'; }), what == '!')
                << run.substr(0, second + 1);
        }
    }
}

}  // namespace
}  // namespace zn
