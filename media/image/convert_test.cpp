#include "media/image/convert.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <numeric>

#include "media/image/testing/scene.h"

using namespace zn;
using zntest::Scene;

namespace {

using Bytes = std::vector<uint8_t>;

// 1, 2, 3 ...
Bytes counted(int size, int first = 1) {
    Bytes bytes(size);
    std::iota(bytes.begin(), bytes.end(), static_cast<uint8_t>(first));
    return bytes;
}

int largest_difference(const Bytes& a, const Bytes& b) {
    int largest = 0;
    for (size_t i = 0; i < a.size(); ++i) largest = std::max(largest, std::abs(a[i] - b[i]));
    return largest;
}

// Each of the two conversions truncates, and so is off by up to 1. The second one also starts from
// colours that are off already.
TEST(Convert, PicturesComeBackWithinTheRoundingOfTheFormulas) {
    for (const uint16_t resolution : {0x1004, 0x0001, 0x0204}) {
        Scene scene(resolution);
        const int width = scene.size.cx, height = scene.size.cy, size = width * height;
        const Bytes yv12 = scene.frame({{40, 40, 60, 30}});
        Bytes rgb(size * 3), back(yv12.size());
        YV12_to_RGB24(yv12.data(), rgb.data(), width, height, 0);
        RGB24_to_YV12(rgb.data(), back.data(), width, height);
        EXPECT_LE(largest_difference(yv12, back), 2);

        Bytes yuyv(size * 2), rgb2(size * 3), yuyv2(size * 2);
        YUV420_to_YUV422_V(&yv12[0], &yv12[size * 5 / 4], &yv12[size], yuyv.data(), width, height);
        YUV422_to_RGB24(yuyv.data(), rgb2.data(), width, height, 0);
        EXPECT_EQ(rgb2, rgb);
        RGB24_to_YUV422(rgb2.data(), yuyv2.data(), width, height);
        EXPECT_LE(largest_difference(yuyv, yuyv2), 2);
        YUYV_to_YV12(yuyv.data(), back.data(), width, height);
        EXPECT_EQ(back, yv12);
    }
}

TEST(Convert, FlippedPicturesStandBottomUp) {
    Scene scene(0x0021);
    const int width = scene.size.cx, height = scene.size.cy, row = 3 * width;
    const Bytes yv12 = scene.frame();
    Bytes yuyv(width * height * 2), up(row * height), down(row * height), down2(row * height);
    YUV420_to_YUV422_V(&yv12[0], &yv12[width * height * 5 / 4], &yv12[width * height], yuyv.data(),
                       width, height);
    YV12_to_RGB24(yv12.data(), up.data(), width, height, 0);
    YV12_to_RGB24(yv12.data(), down.data(), width, height, 1);
    YUV422_to_RGB24(yuyv.data(), down2.data(), width, height, 1);
    for (int y = 0; y < height; ++y) {
        const auto first = up.begin() + y * row;
        ASSERT_TRUE(std::equal(first, first + row, down.begin() + (height - 1 - y) * row)) << y;
    }
    EXPECT_EQ(down2, down);
}

// Strides may be longer than the rows, and a picture may fill only the upper part of the target.
TEST(Convert, StridesAndAHigherTarget) {
    const int width = 4, height = 2;
    Bytes rgb32(2 * 20, 255), yv12(12 * 4 + 2 * 6 * 2, 7);
    const SIZE target = {0, 4};
    RGB32_to_YV12(rgb32.data(), yv12.data(), width, height, nullptr, &target, 20, 12);
    Bytes expected(yv12.size(), 7);
    std::fill_n(&expected[0], 4, 235);
    std::fill_n(&expected[12], 4, 235);
    std::fill_n(&expected[48], 2, 128);
    std::fill_n(&expected[60], 2, 128);
    EXPECT_EQ(yv12, expected);

    Bytes yuyv(2 * 10, 7);
    RGB32_to_YUV422(rgb32.data(), yuyv.data(), width, height, 20, 10);
    EXPECT_EQ(yuyv, (Bytes{235, 128, 235, 128, 235, 128, 235, 128, 7, 7,  //
                           235, 128, 235, 128, 235, 128, 235, 128, 7, 7}));
}

TEST(Convert, FieldsAreWoven) {
    // Fields of 4 x 4 luma, 2 x 2 chroma; the frame is 4 x 8.
    const Bytes y_a = counted(16, 1), y_b = counted(16, 101), u_a = {20, 21, 22, 23},
                u_b = {30, 31, 32, 33}, v_a = {40, 41, 42, 43}, v_b = {50, 51, 52, 53};
    Bytes luma;
    for (int row = 0; row < 4; ++row) {
        luma.insert(luma.end(), &y_a[4 * row], &y_a[4 * row] + 4);
        luma.insert(luma.end(), &y_b[4 * row], &y_b[4 * row] + 4);
    }
    const Bytes u = {20, 21, 30, 31, 22, 23, 32, 33}, v = {40, 41, 50, 51, 42, 43, 52, 53};
    const auto joined = [&](const Bytes& first, const Bytes& second) {
        Bytes all = luma;
        all.insert(all.end(), first.begin(), first.end());
        all.insert(all.end(), second.begin(), second.end());
        return all;
    };
    Bytes out(48);
    YV12_D1(y_a.data(), u_a.data(), v_a.data(), y_b.data(), u_b.data(), v_b.data(), out.data(), 4,
            8);
    EXPECT_EQ(out, joined(v, u));
    I420_D1(y_a.data(), u_a.data(), v_a.data(), y_b.data(), u_b.data(), v_b.data(), out.data(), 4,
            8);
    EXPECT_EQ(out, joined(u, v));
    YV12(luma.data(), u.data(), v.data(), out.data(), 4, 8);
    EXPECT_EQ(out, joined(v, u));
    I420(luma.data(), u.data(), v.data(), out.data(), 4, 8);
    EXPECT_EQ(out, joined(u, v));
}

TEST(Convert, PlanarToPacked) {
    // 2 x 4: luma 1 to 8, two rows of chroma.
    const Bytes y = counted(8), u = {10, 11}, v = {20, 21};
    Bytes out(16);
    YUV420_to_YUV422_V(y.data(), u.data(), v.data(), out.data(), 2, 4);
    EXPECT_EQ(out, (Bytes{1, 10, 2, 20, 3, 10, 4, 20, 5, 11, 6, 21, 7, 11, 8, 21}));
    out.assign(8, 0);
    YUV420_to_YUV422_H(y.data(), u.data(), v.data(), out.data(), 2, 4);
    EXPECT_EQ(out, (Bytes{1, 10, 2, 20, 3, 11, 4, 21}));

    // Two fields of 2 x 4 in a frame of 2 x 8: a row of chroma serves two rows of the frame.
    const Bytes even = {1, 2, 3, 4, 5, 6, 7, 8, 10, 11, 20, 21};
    const Bytes odd = {51, 52, 53, 54, 55, 56, 57, 58, 60, 61, 70, 71};
    out.assign(32, 0);
    YUV420_to_YUV422_Intlac(odd.data(), even.data(), out.data(), 2, 8);
    EXPECT_EQ(out, (Bytes{1, 10, 2, 20, 51, 10, 52, 20, 3, 60, 4, 70, 53, 60, 54, 70,  //
                          5, 11, 6, 21, 55, 11, 56, 21, 7, 61, 8, 71, 57, 61, 58, 71}));
}

TEST(Convert, RowsAreDoubled) {
    const Bytes source = counted(12);
    Bytes out(24);
    HalfD1ToD1_RGB24(out.data(), source.data(), 2, 4);
    EXPECT_EQ(out, (Bytes{1, 2, 3, 4,  5,  6,  1, 2, 3, 4,  5,  6,  //
                          7, 8, 9, 10, 11, 12, 7, 8, 9, 10, 11, 12}));
}

TEST(Convert, ScalesToAnySize) {
    const Bytes source = {0, 50, 90, 80, 100, 60, 100, 90};  // 4 x 1
    Bytes out(12);
    YUV422_SCALE_TRANS(source.data(), out.data(), 4, 1, 6, 1);
    // Luma is taken at the source's positions 0, 2/3, 4/3 ... Chroma is taken at 0, 2/3 and 4/3,
    // counted in samples of chroma. The source has only two of these, 0 and 1, so position 4/3
    // gives sample 1.
    EXPECT_EQ(out, (Bytes{0, 50, 60, 80, 93, 56, 100, 86, 100, 60, 100, 90}));
    out.assign(12, 7);
    YUV422_SCALE_TRANS(source.data(), out.data(), 1026, 1, 6, 1);
    YUV422_SCALE_TRANS(source.data(), out.data(), 4, 1, 6, 0);
    EXPECT_EQ(out, Bytes(12, 7));
}

}  // namespace
