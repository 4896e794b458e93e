#include "services/time/trusted_clock.h"

#include <gtest/gtest.h>

#include "common/time/utime.h"

namespace zn {
namespace {

class TrustedClockTest : public testing::Test {
 protected:
    // Time passes, and then the machine's clock is set ahead by `jump`.
    void Pass(int64_t ms, int64_t jump = 0) {
        steady_ += ms;
        ahead_ += jump;
    }
    // How far the trusted time is ahead of the true one.
    int64_t Ahead() { return clock_.Now() - kNoon - steady_; }
    // The same for SureTime(), which decides which recordings are too old to keep.
    int64_t SurelyAhead() { return clock_.SureTime() - kNoon - steady_; }

    static constexpr utime kNoon = kUnixEpoch + 20'000 * kDay + 12 * kHour;
    int64_t steady_ = 1'000'000, ahead_ = 0;
    bool is_synchronised_ = false;
    TrustedClock clock_{{.is_synchronised = [this] { return is_synchronised_; },
                         .time = [this] { return kNoon + steady_ + ahead_; },
                         .steady = [this] { return steady_; }}};
    using News = TrustedClock::News;
};

TEST_F(TrustedClockTest, AJumpThatIsTakenBackIsNeverFollowed) {
    Pass(kMinute, 4000 * kDay);
    EXPECT_EQ(Ahead(), 0);
    EXPECT_EQ(clock_.TakeReport().news, News::kJumped);
    EXPECT_EQ(SurelyAhead(), 0);
    Pass(299 * kSecond);
    EXPECT_EQ(Ahead(), 0);
    Pass(0, -4000 * kDay);
    EXPECT_EQ(Ahead(), 0);
    EXPECT_EQ(clock_.TakeReport().news, News::kCameBack);
    EXPECT_EQ(clock_.TakeReport().news, News::kNone);
}

TEST_F(TrustedClockTest, AJumpThatLastsOrThatTheSuiteMadeIsBelieved) {
    Pass(0, kDay);
    EXPECT_EQ(Ahead(), 0);
    Pass(5 * kMinute);
    EXPECT_EQ(Ahead(), kDay);
    EXPECT_EQ(clock_.TakeReport().news, News::kBelieved);
    Pass(kSecond, kDay);
    clock_.Believe();
    EXPECT_EQ(Ahead(), 2 * kDay);
    EXPECT_EQ(clock_.TakeReport().news, News::kNone);
}

TEST_F(TrustedClockTest, TheFirstTimeFromAServerIsBelievedAtOnce) {
    Pass(kMinute, 12 * kHour);
    EXPECT_EQ(Ahead(), 0);
    // Some clients of time servers report that the clock is synchronised a little after they have
    // set it.
    is_synchronised_ = true;
    EXPECT_EQ(Ahead(), 12 * kHour);
    EXPECT_EQ(clock_.TakeReport().news, News::kFirstSet);
    EXPECT_EQ(SurelyAhead(), 0);
    Pass(kMinute, 12 * kHour);
    EXPECT_EQ(Ahead(), 12 * kHour);
    EXPECT_EQ(clock_.TakeReport().news, News::kJumped);
}

TEST_F(TrustedClockTest, ForADayAfterAJumpNothingBecomesTooOld) {
    for (const bool by_the_suite : {false, true}) {
        const int64_t before = Ahead();
        Pass(kSecond, 365 * kDay);
        Ahead();
        Pass(5 * kMinute);
        by_the_suite ? clock_.Believe() : void(Ahead());
        Pass(kDay - 1);
        EXPECT_EQ(SurelyAhead(), before);
        Pass(1);
        EXPECT_EQ(SurelyAhead(), before + 365 * kDay);
    }
}

TEST_F(TrustedClockTest, AfterARestAgesCountFromTheLastRecordingForAWhile) {
    clock_.NotePast(kNoon + steady_ - 7 * kDay);
    clock_.DoubtFor(kHour);
    Pass(kHour - 1);
    EXPECT_EQ(SurelyAhead(), -7 * kDay);
    Pass(1);
    EXPECT_EQ(SurelyAhead(), 0);
}

TEST_F(TrustedClockTest, WithoutABatteryAgesCountFromTheLastRecording) {
    clock_.NotePast(kNoon + steady_ + 1000 * kDay);
    Pass(kMinute, 1001 * kDay);
    is_synchronised_ = true;
    EXPECT_EQ(Ahead(), 1001 * kDay);
    clock_.DoubtFor(kHour);
    Pass(kDay - 1);
    EXPECT_EQ(SurelyAhead(), 1000 * kDay) << "the day after a jump is not cut short";
}

TEST_F(TrustedClockTest, ATimeServerThatHasLostTheTimeIsNotBelieved) {
    const auto is_credible = [&](int64_t ahead) {
        return clock_.IsCredible(kNoon + steady_ + ahead);
    };
    for (const int64_t lost : {kUnixEpoch - kNoon, -1024 * 7 * kDay, -2 * kDay, 5000 * kDay}) {
        EXPECT_FALSE(is_credible(lost)) << lost;
    }
    EXPECT_TRUE(is_credible(-2 * kHour)) << "the board's clock had local time";
    EXPECT_TRUE(is_credible(1000 * kDay)) << "the board's clock has no battery";
    Pass(kHour, 1000 * kDay);
    clock_.Believe();
    EXPECT_TRUE(is_credible(0)) << "that was wrong";
    Pass(kHour, -1100 * kDay);
    EXPECT_TRUE(is_credible(-100 * kDay)) << "as it is by now";
    EXPECT_FALSE(is_credible(-400 * kDay));
    clock_.NotePast(kNoon + steady_ - 399 * kDay);
    EXPECT_TRUE(is_credible(-400 * kDay)) << "the PC started with a clock that was ahead";
    Pass(30 * kDay);
    EXPECT_FALSE(is_credible(-410 * kDay));
}

TEST_F(TrustedClockTest, SmallStepsAndStepsBackAreFollowed) {
    for (const int64_t step : {int64_t{kHour}, -kHour, -kDay}) {
        const int64_t before = Ahead();
        Pass(kSecond, step);
        EXPECT_EQ(Ahead(), before + step);
    }
}

}  // namespace
}  // namespace zn
