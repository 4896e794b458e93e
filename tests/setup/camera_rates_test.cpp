// Tests how the cameras share the board's frames, and how long a disk lasts.
#include "programs/setup/page/cameras/camera_rates.h"

#include <gmock/gmock.h>

#include "media/base/video_formats.h"

namespace zn {
namespace {

using testing::ElementsAre;

constexpr uint16_t kSmall = 0x1112, kLarge = 0x1114;  // 352 and 704 wide

std::vector<int> rates_of(const std::vector<CameraRates>& cameras) {
    std::vector<int> rates;
    for (const CameraRates& camera : cameras) rates.push_back(camera.rate);
    return rates;
}

std::vector<CameraRates> cameras_of(int count, uint16_t resolution) {
    return std::vector<CameraRates>(count, {.rate = 30, .resolution = resolution});
}

TEST(CameraRates, LargerPicturesTakeFramesFromOtherCameras) {
    std::vector<CameraRates> cameras = cameras_of(16, kSmall);
    share_board(cameras, {});
    EXPECT_THAT(rates_of(cameras), testing::Each(30));
    cameras[8].resolution = kLarge;
    share_board(cameras, {});
    EXPECT_THAT(rates_of(cameras),
                ElementsAre(15, 15, 15, 30, 30, 30, 30, 30, 15, 30, 30, 30, 30, 30, 30, 30));
    cameras[8].resolution = kSmall;
    EXPECT_THAT(share_board(cameras, {}), testing::Each(30));
    EXPECT_EQ(cameras[8].rate, 15);

    const std::pair<int, std::vector<int>> cases[] = {
        {16, std::vector(16, 7)}, {8, std::vector(8, 15)}, {5, {15, 15, 30, 30, 30}}};
    for (const auto& [count, expected] : cases) {
        std::vector<CameraRates> all = cameras_of(count, kLarge);
        share_board(all, {});
        EXPECT_EQ(rates_of(all), expected);
    }
}

TEST(CameraRates, TellTheRoomThatRecordingsTake) {
    const std::vector<CameraRates> one = {
        {.rate = 15, .resolution = kLarge, .quality = 0x1103, .hours = 12}, {.used = false}};
    EXPECT_NEAR(gigabytes_a_day(one), 11.75, 0.01);
    const struct {
        double gigabytes, a_day, total;
        int months, days;
        double hours;
    } cases[] = {{1000, 96.768, 248.01, 0, 10, 8.01},
                 {450, 10, 1080, 1, 15, 0},
                 {300, 10, 720, 0, 30, 0},
                 {5, 10, 0, 0, 0, 12},
                 {5, 0, 0, 0, 0, 0}};
    for (const auto& c : cases) {
        const DiskTime time = time_of_disk(c.gigabytes, c.a_day);
        EXPECT_NEAR(time.total_hours, c.total, 0.01);
        EXPECT_EQ(std::pair(time.months, time.days), std::pair(c.months, c.days));
        EXPECT_NEAR(time.hours, c.hours, 0.01);
    }
}

}  // namespace
}  // namespace zn
