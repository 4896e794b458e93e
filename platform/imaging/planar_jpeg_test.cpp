#include "platform/imaging/planar_jpeg.h"

#include <gtest/gtest.h>

#include <vector>

using namespace platform;

TEST(PlanarJpeg, KeepsThePictureWithinTheRoom) {
    constexpr SIZE kSize = {180, 120};
    std::vector<uint8_t> picture(kSize.cx * kSize.cy * 3 / 2), back(picture.size());
    for (size_t i = 0; i < picture.size(); ++i) picture[i] = static_cast<uint8_t>(i / 180);
    std::vector<uint8_t> data(picture.size());
    const int room = static_cast<int>(data.size());
    const int length = compress_picture(picture.data(), kSize, 90, data.data(), room);
    ASSERT_GT(length, 0);
    EXPECT_EQ(compress_picture(picture.data(), kSize, 90, data.data(), length), length);
    EXPECT_EQ(compress_picture(picture.data(), kSize, 90, data.data(), length - 1), 0);

    ASSERT_TRUE(decompress_picture(data.data(), length, back.data(), kSize));
    for (size_t i = 0; i < picture.size(); ++i) ASSERT_NEAR(back[i], picture[i], 8) << i;
    EXPECT_FALSE(decompress_picture(data.data(), length / 2, back.data(), kSize));
    EXPECT_FALSE(decompress_picture(data.data(), length, back.data(), {180, 118}));
}

TEST(PlanarJpeg, RefusesOddSizes) {
    std::vector<uint8_t> picture(16 * 16 * 2), data(2000);
    EXPECT_EQ(compress_picture(picture.data(), {15, 16}, 90, data.data(), 2000), 0);
    const int length = compress_picture(picture.data(), {16, 16}, 90, data.data(), 2000);
    EXPECT_FALSE(decompress_picture(data.data(), length, picture.data(), {15, 16}));
}
