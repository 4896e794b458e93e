#include "programs/backup/running/outcomes.h"

#include <gmock/gmock.h>

#include "common/time/utime.h"

namespace zn {
namespace {

// The clock is ahead and shows day 9 when the entry is added, so the entry gets a turn for day 9.
// Then the clock is put back to day 2. The turn for day 9 lies in the future now and doesn't count,
// so the entry gets another one for day 2. On day 3 that one counts, and no third one is added.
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
