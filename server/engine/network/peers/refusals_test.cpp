/*
 * Plays logins against Refusals with times in milliseconds given by hand: one address that
 * guesses, many consoles at one address, and many addresses that guess.
 */
#include "server/engine/network/peers/refusals.h"

#include <gtest/gtest.h>

#include "common/time/utime.h"
#include "server/engine/context/log/log_repeats.h"

namespace zn {
namespace {

// An attacker ignores the waits after wrong guesses, and opens a connection for each guess.
TEST(Refusals, OneAddressGetsLessThanOneGuessASecondAndNoOtherWaits) {
    constexpr int64_t kBegin = 100'000, kHour = 3'600'000;
    Refusals refusals;
    int examined = 0;
    // Once the pauses have grown to 4 seconds, three places allow 3 logins in 4 seconds. That
    // makes about 2,700 an hour, well below the limit of 3,600.
    for (int64_t now = kBegin; now < kBegin + kHour; now += 10)
        examined += refusals.TakePlace(1, now).has_value();
    EXPECT_LT(examined, 3600);
    EXPECT_FALSE(refusals.TakePlace(1, kBegin + kHour));
    EXPECT_EQ(refusals.TakePlace(2, kBegin + kHour), 0);
    EXPECT_EQ(refusals.TakePlace(1, kBegin + kHour + 61'000), 0) << "after a minute's rest";
}

TEST(Refusals, AHundredConsolesBehindOneRouterLogInAtOnce) {
    Refusals refusals;
    for (int console = 0; console < 100; console++) {
        // Accept takes the refusal back, so the count never passes one and no place is kept.
        // Without it, the 14th console would have to wait 250 ms.
        EXPECT_EQ(refusals.TakePlace(1, 100'000), 0);
        refusals.Accept(1);
    }
}

TEST(Refusals, ManyGuessingAddressesDoNotFillTheLog) {
    Refusals refusals;
    LogRepeats repeats;
    int lines = 0;
    for (int round = 0; round < 1000; round++) {
        for (int address = 0; address < 5000; address++) {
            const std::u16string text = u"refused " + platform::format(u"%d", address);
            // The texts come in the same order in each round, so the first one that is not told
            // ends the round.
            if (!refusals.IsTold(text, round)) break;
            lines += !repeats.KeepsBack({kLogNormal, kLogNetwork, text}, round);
        }
    }
    EXPECT_LE(lines, 64 * LogRepeats::kKeptAMinute);
    EXPECT_TRUE(refusals.IsTold(u"refused 0", 1000));
    // After more than a day the set is emptied, and there is room for a text that was never told.
    EXPECT_TRUE(refusals.IsTold(u"refused 5000", 2 * kDay));
}

}  // namespace
}  // namespace zn
