#include "media/image/motion/watchers.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

constexpr uint16_t kResolution = 0x1112;
constexpr int kWidth = 352, kHeight = 240;
constexpr WatchZone kUpperRight{2, 60, {0b10, 0}}, kUpperLeft{2, 60, {0b01, 0}};

// A grey picture whose upper right quarter has the brightness `luma`.
std::vector<uint8_t> picture(uint8_t luma) {
    std::vector<uint8_t> pixels(kWidth * kHeight * 3 / 2, 128);
    for (int y = 0; y < kHeight / 2; y++)
        std::fill_n(&pixels[y * kWidth + kWidth / 2], kWidth / 2, luma);
    return pixels;
}

TEST(Watchers, MotionIsLookedForInTheZoneTenTimesASecond) {
    MotionDetectControl motion;
    const auto look = [&](uint8_t luma, int64_t now, const WatchZone& zone = kUpperRight) {
        return motion.GetMotionDetect(picture(luma).data(), kResolution, zone, now);
    };
    EXPECT_EQ(look(0, 0), 0);
    EXPECT_EQ(look(250, 50), -1);
    EXPECT_EQ(look(250, 100), 1);
    EXPECT_EQ(motion.moved(), BlockRows{0b10});
    EXPECT_TRUE(motion.BeginsEvent(false, 5000, 100));
    EXPECT_EQ(look(250, 200), 0);
    EXPECT_EQ(look(0, 300), 1);
    EXPECT_FALSE(motion.BeginsEvent(false, 5000, 300));

    EXPECT_EQ(look(250, 60'000), 0);  // changed while nobody looked: no motion
    EXPECT_EQ(look(0, 60'100, kUpperLeft), 0);
    EXPECT_EQ(look(250, 60'200, kUpperLeft), 0);
}

TEST(Watchers, AnObjectIsReportedWhenTheZoneChangesTwice) {
    ObjWchControl watch;
    const auto look = [&](uint8_t luma, int64_t now) {
        return watch.GetObjectWatch(picture(luma).data(), kResolution, kUpperRight, now);
    };
    EXPECT_EQ(look(0, 0) + look(250, 100) + look(250, 500) + look(250, 600), 0);
    EXPECT_EQ(look(0, 60'000) + look(0, 60'400), 0);
    EXPECT_EQ(look(250, 61'000), 1);
    EXPECT_EQ(watch.moved(), BlockRows{0b10});
}

}  // namespace
}  // namespace zn
