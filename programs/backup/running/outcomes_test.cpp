#include "programs/backup/running/outcomes.h"

#include <gmock/gmock.h>

#include "common/time/utime.h"

namespace zn {
namespace {

// An entry without a turn that counts gets one for the present moment. This entry is added on day
// 9, by a clock that is ahead. When the clock is put back to day 2, the turn of day 9 lies in the
// future and doesn't count, so the entry gets one for day 2. That one counts on day 3.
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
