#include "server/engine/context/log/log_repeats.h"

#include <gmock/gmock.h>

#include "common/time/utime.h"

namespace zn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(LogRepeats, SumsUpRepeatsOnceAMinute) {
    LogRepeats repeats;
    const LogEntry refused{kLogNormal, kLogNetwork, u"refused"}, other{kLogNormal, kLogDb, u"db"};
    const auto sum = [&](const char16_t* text) { return LogEntry{kLogNormal, kLogNetwork, text}; };
    int kept_back = 0;
    for (int i = 0; i < 500; i++) kept_back += repeats.KeepsBack(refused, i);
    EXPECT_EQ(kept_back, 500 - LogRepeats::kKeptAMinute);
    EXPECT_FALSE(repeats.KeepsBack(other, 500));
    EXPECT_THAT(repeats.TakeSums(kMinute - 1), IsEmpty());
    EXPECT_THAT(repeats.TakeSums(kMinute), ElementsAre(sum(u"refused (490 more times)")));
    for (int i = 0; i < LogRepeats::kKeptAMinute; i++)
        EXPECT_FALSE(repeats.KeepsBack(refused, kMinute));
    EXPECT_TRUE(repeats.KeepsBack(refused, kMinute));
    EXPECT_THAT(repeats.TakeSums(2 * kMinute), ElementsAre(sum(u"refused (1 more times)")));
    EXPECT_THAT(repeats.TakeSums(3 * kMinute), IsEmpty());
}

TEST(LogRepeats, KeepsTheSumWhenManyOtherEntriesFollow) {
    LogRepeats repeats;
    for (int i = 0; i < 20; i++) repeats.KeepsBack({kLogNormal, kLogNetwork, u"first"}, 0);
    for (int i = 0; i < 1000; i++) {
        EXPECT_FALSE(repeats.KeepsBack({kLogNormal, kLogNetwork, platform::format(u"%d", i)}, 0));
    }
    EXPECT_EQ(repeats.TakeSums(0).at(0).text, u"first (10 more times)");
}

}  // namespace
}  // namespace zn
