#include "programs/backup/running/outcomes.h"

#include <gmock/gmock.h>

#include "common/time/utime.h"

namespace zn {
namespace {

// A turn is a moment up to which an entry's backups are done with. A new entry of the schedule gets
// one for the present moment, here day 9. Then the clock is set back to day 2. The turn of day 9
// doesn't count there, so the entry gets one for day 2. On day 3, that one counts.
TEST(BakOutcomes, AnEntryThatWasNotedOnlyWhileTheClockWasAheadCountsAsNew) {
    Background background;
    BakOutcomes outcomes(background);
    outcomes.Follow({u"E:\\"}, 9 * kDay);
    for (const utime now : {2 * kDay, 3 * kDay}) outcomes.begin_anew(now);
    EXPECT_THAT(outcomes.turns()[u"E:\\"], testing::ElementsAre(testing::Pair(2 * kDay, 2 * kDay),
                                                                testing::Pair(9 * kDay, 9 * kDay)));
}

// The latest night is copied first, so the earlier one ends last.
TEST(BakOutcomes, TheNextConsoleStillShowsThatAnEarlierNightHasFailed) {
    ASSERT_TRUE(add_backup_outcomes({{.entry = u"F:\\", .due = 2, .time = 3},
                                     {.entry = u"F:\\", .due = 1, .time = 4, .failure = u"full"}}));
    Background background;
    EXPECT_TRUE(BakOutcomes(background).last(u"F:\\")->has_failed());
}

}  // namespace
}  // namespace zn
