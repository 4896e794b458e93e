#include "programs/backup/running/outcomes.h"

#include <gmock/gmock.h>

#include "common/time/utime.h"

namespace zn {
namespace {

// An entry's latest turn says up to which moment its runs are done with: the next run is the first
// one after that. Without a turn, the next run would always be the first one from now on, and so
// never become due. That is why a new entry gets a turn for the present moment. A turn that was
// noted at a time later than now doesn't count, because the clock was ahead then.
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
