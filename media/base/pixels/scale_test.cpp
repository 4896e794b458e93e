#include "media/base/pixels/scale.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "media/base/pixels/converters.h"

using namespace zn;

namespace {

using Bytes = std::vector<uint8_t>;

struct Size {
    int width, height;
};

// 8 x 4 luma, then 4 x 2 of V and U.
const Bytes kPlanar = {
    0,  1,  2,  3,  4,  5,  6,  7,   //
    10, 11, 12, 13, 14, 15, 16, 17,  //
    20, 21, 22, 23, 24, 25, 26, 27,  //
    31, 31, 32, 33, 34, 35, 36, 39,  //
    50, 53, 60, 61, 54, 56, 62, 64,  // V
    90, 90, 90, 90, 91, 91, 91, 91,  // U
};

TEST(Scale, PlanarPicturesByEveryRatio) {
    const struct {
        Size to;
        Bytes expected;
    } cases[] = {
        {{8, 4}, kPlanar},
        {{8, 2}, {5,  6,  7,  8,  9,  10, 11, 12, 25, 26, 27, 28, 29, 30, 31, 33,  //
                  52, 54, 61, 62, 90, 90, 90, 90}},
        {{4, 4}, {0,  2,  4,  6,  10, 12, 14, 16, 20, 22, 24, 26, 31, 32, 34, 37,  //
                  51, 60, 55, 63, 90, 90, 91, 91}},
        {{4, 2}, {5, 7, 9, 11, 25, 27, 29, 32, 53, 61, 90, 90}},
        {{2, 4}, {1, 5, 11, 15, 21, 25, 31, 36, 56, 59, 90, 91}},
        {{2, 2}, {6, 10, 26, 30, 57, 90}},
    };
    for (const auto& c : cases) {
        Bytes out(c.expected.size());
        EXPECT_EQ(
            scaleb_yv12(out.data(), c.to.width, c.to.height, c.to.width, kPlanar.data(), 8, 4, 8),
            1);
        EXPECT_EQ(out, c.expected) << c.to.width << " x " << c.to.height;
    }
}

TEST(Scale, DoublingPutsMeansBetweenAndRepeatsTheEdge) {
    const Bytes in = {0, 10, 21, 31, 7, 9};  // 2 x 2, V, U
    const struct {
        Size to;
        Bytes expected;
    } cases[] = {
        {{2, 4}, {0, 10, 10, 20, 21, 31, 21, 31, 7, 7, 9, 9}},
        {{4, 2}, {0, 5, 10, 10, 21, 26, 31, 31, 7, 7, 9, 9}},
        {{4, 4}, {0, 5, 10, 10, 10, 15, 20, 20, 21, 26, 31, 31, 21, 26, 31, 31,  //
                  7, 7, 7,  7,  9,  9,  9,  9}},
    };
    for (const auto& c : cases) {
        Bytes out(c.expected.size());
        EXPECT_EQ(scaleb_yv12(out.data(), c.to.width, c.to.height, c.to.width, in.data(), 2, 2, 2),
                  1);
        EXPECT_EQ(out, c.expected) << c.to.width << " x " << c.to.height;
    }
}

TEST(Scale, PackedPicturesRoundEachRowFirst) {
    // 8 x 2, as Y U Y V.
    const Bytes in = {0,  50, 1,  80, 2,  53, 3,  81, 4,  60, 5,  90, 6,  61, 8,  90,  //
                      10, 54, 12, 80, 12, 56, 13, 80, 14, 62, 15, 91, 16, 64, 17, 93};
    const struct {
        Size to;
        Bytes expected;
    } cases[] = {
        {{4, 2},
         {0, 51, 2, 80, 4, 60, 7, 90,  //
          11, 55, 12, 80, 14, 63, 16, 92}},
        {{4, 1}, {5, 53, 7, 80, 9, 61, 11, 91}},
        {{2, 2}, {1, 56, 5, 85, 11, 59, 15, 86}},
        {{2, 1}, {6, 57, 10, 85}},
        {{16, 2}, {0,  50, 0,  80, 1,  51, 1,  80, 2,  53, 2,  81, 3,  56, 3,  85,  //
                   4,  60, 4,  90, 5,  60, 5,  90, 6,  61, 7,  90, 8,  61, 8,  90,  //
                   10, 54, 11, 80, 12, 55, 12, 80, 12, 56, 12, 80, 13, 59, 13, 85,  //
                   14, 62, 14, 91, 15, 63, 15, 92, 16, 64, 16, 93, 17, 64, 17, 93}},
    };
    for (const auto& c : cases) {
        Bytes out(c.expected.size());
        EXPECT_EQ(
            scaleb_yuv422(out.data(), c.to.width, c.to.height, 2 * c.to.width, in.data(), 8, 2, 16),
            1);
        EXPECT_EQ(out, c.expected) << c.to.width << " x " << c.to.height;
    }
    // A row between two others is first made as their mean, and then widened.
    const Bytes small = {0, 50, 3, 80, 1, 51, 4, 83};  // 2 x 2
    Bytes out(32);
    EXPECT_EQ(scaleb_yuv422(out.data(), 4, 4, 8, small.data(), 2, 2, 4), 1);
    EXPECT_EQ(out, (Bytes{0, 50, 1, 80, 3, 50, 3, 80, 0, 50, 1, 81, 3, 50, 3, 81,  //
                          1, 51, 2, 83, 4, 51, 4, 83, 1, 51, 2, 83, 4, 51, 4, 83}));
}

TEST(Scale, WritesOnlyThePictureAndOnlyWhenItCan) {
    // Rows of 4 luma and 2 chroma bytes in strides of 6 and 3.
    Bytes out(4 * 6 + 2 * 2 * 3, 255);
    EXPECT_EQ(scaleb_yv12(out.data(), 4, 4, 6, kPlanar.data(), 8, 4, 8), 1);
    for (const size_t gap : {4, 5, 10, 11, 16, 17, 22, 23, 26, 29, 32, 35}) {
        EXPECT_EQ(out[gap], 255) << gap;
        out[gap] = 0;
    }
    EXPECT_EQ(std::count(out.begin(), out.end(), 255), 0);

    Bytes target(64, 255);
    uint8_t* const to = target.data();
    const uint8_t* const from = kPlanar.data();
    EXPECT_EQ(scaleb_yv12(to, 6, 4, 6, from, 8, 4, 8), 0);
    EXPECT_EQ(scaleb_yv12(to, 8, 1, 0, from, 8, 4, 8), 0);
    EXPECT_EQ(scaleb_yv12(nullptr, 4, 2, 4, from, 8, 4, 8), 0);
    EXPECT_EQ(scaleb_yv12(nullptr), 0);
    EXPECT_EQ(scaleb_yuv422(to, 8, 1, 16, from, 8, 2, 16), 0);
    EXPECT_EQ(target, Bytes(64, 255));
}

TEST(Converters, GoByFormatAndResolution) {
    EXPECT_EQ(vcf_cnv_enabled(0x1000, 0x2001), 1);
    EXPECT_EQ(vcf_cnv_enabled(0x2001, 0x1000), 0);
    const Bytes yuyv(160 * 120 * 2, 128);  // the size of resolution 0x0021
    Bytes bgra(160 * 120 * 4);
    EXPECT_EQ(vcf_cnv(0x0021, yuyv.data(), 0x1000, bgra.data(), 0x2001), 1);
    EXPECT_EQ(Bytes(bgra.end() - 4, bgra.end()), (Bytes{130, 130, 130, 0}));
    EXPECT_EQ(vcf_cnv(0x020F, yuyv.data(), 0x1000, bgra.data(), 0x2001), 0);
    EXPECT_EQ(vcf_cnv(0x0021, yuyv.data(), 0x1008, bgra.data(), 0x2001), 0);
}

}  // namespace
