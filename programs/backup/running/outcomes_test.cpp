#include "programs/backup/running/outcomes.h"

#include <gmock/gmock.h>

#include "common/time/utime.h"

namespace zn {
namespace {

// Else none of its runs would ever be due.
TEST(BakOutcomes, AnEntryOfWhichOnlyAClockAheadKnowsIsLikeANewOne) {
    Background background;
    BakOutcomes outcomes(background);
    outcomes.Follow({u"E:\\"}, 9 * kDay);
    for (const utime now : {2 * kDay, 3 * kDay}) outcomes.begin_anew(now);
    EXPECT_THAT(outcomes.turns()[u"E:\\"], testing::ElementsAre(testing::Pair(2 * kDay, 2 * kDay),
                                                                testing::Pair(9 * kDay, 9 * kDay)));
}

}  // namespace
}  // namespace zn
