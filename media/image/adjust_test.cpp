#include "media/image/adjust.h"

#include <gtest/gtest.h>

#include <vector>

using namespace zn;

namespace {

using Bytes = std::vector<uint8_t>;

TEST(Adjust, BrightnessAndContrast) {
    const struct {
        void (*change)(uint8_t*, int, int, int);
        int value, before, after;
    } cases[] = {
        {Bright, 145, 100, 135},  {Bright, 109, 100, 63},    {Bright, 255, 100, 255},
        {Bright, 0, 100, 0},      {Contrast, 19, 0, 128},    {Contrast, 19, 255, 128},
        {Contrast, 235, 100, 53}, {Contrast, 235, 200, 255}, {Contrast, 127, 200, 200},
    };
    for (const auto& c : cases) {
        // 1 x 2 pixels. Each row has one byte more, since rows are multiples of 4 bytes long.
        Bytes bitmap(2 * 4, static_cast<uint8_t>(c.before));
        c.change(bitmap.data(), 1, 2, c.value);
        EXPECT_EQ(bitmap, Bytes(8, static_cast<uint8_t>(c.after))) << c.value << " " << c.before;
    }
}

TEST(Adjust, FiltersTheInnerPixels) {
    Bytes source(3 * 4 * 3, 90), target(source.size(), 1);  // 4 x 3 pixels
    source[3 * 4 + 3] = 120;                                // blue of the first inner pixel
    const auto filtered = [&](const int32_t* kernel) {
        Filtering(source.data(), target.data(), 4, 3, kernel, 3, 3);
        return Bytes(&target[3 * 4], &target[3 * 4] + 12);
    };
    EXPECT_EQ(filtered(FLT_SMOOTH_6), (Bytes{1, 1, 1, 93, 90, 90, 93, 90, 90, 1, 1, 1}));
    EXPECT_EQ(filtered(FLT_SHARP_3), (Bytes{1, 1, 1, 240, 90, 90, 60, 90, 90, 1, 1, 1}));
    EXPECT_EQ(filtered(FLT_SHARP_1), (Bytes{1, 1, 1, 160, 90, 90, 80, 90, 90, 1, 1, 1}));
    const int32_t edges[9] = {0, 0, 0, -1, 1, 0, 0, 0, 0};  // the sum is not divided
    EXPECT_EQ(filtered(edges), (Bytes{1, 1, 1, 30, 0, 0, 0, 0, 0, 1, 1, 1}));
    EXPECT_EQ(Bytes(target.begin(), target.begin() + 12), Bytes(12, 1));
}

TEST(Adjust, MirrorsAndExchangesColours) {
    // 3 x 3 pixels in rows of 12 bytes.
    const Bytes bitmap = {1,  2,  3,  4,  5,  6,  7,  8,  9,  0, 0, 0,  //
                          11, 12, 13, 14, 15, 16, 17, 18, 19, 0, 0, 0,  //
                          21, 22, 23, 24, 25, 26, 27, 28, 29, 0, 0, 0};
    Bytes data = bitmap;
    EXPECT_EQ(FlipImage(data.data(), 3, 3), 1);
    EXPECT_EQ(data[0], 21);
    EXPECT_EQ(data[12], 11);
    EXPECT_EQ(data[24], 1);
    data = bitmap;
    EXPECT_EQ(FlopImage(data.data(), 3, 3), 1);
    EXPECT_EQ(Bytes(data.begin(), data.begin() + 12), (Bytes{7, 8, 9, 4, 5, 6, 1, 2, 3, 0, 0, 0}));
    data = bitmap;
    EXPECT_EQ(Rgb2Bgr(data.data(), 3, 3), 1);
    EXPECT_EQ(Bytes(data.begin(), data.begin() + 12), (Bytes{3, 2, 1, 6, 5, 4, 9, 8, 7, 0, 0, 0}));
    EXPECT_EQ(FlipImage(nullptr, 3, 3), 0);
}

}  // namespace
