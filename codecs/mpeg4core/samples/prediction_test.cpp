#include "codecs/mpeg4core/samples/prediction.h"

#include <gtest/gtest.h>

namespace zn::mpeg4 {
namespace {

constexpr int kSize = 64;

// A picture that gets lighter by 2 from column to column, so that half samples show as odd numbers.
Picture slope() {
    Picture picture(kSize, kSize);
    for (const int i : {0, 1, 2}) {
        const Plane& plane = picture.plane(i);
        for (int y = 0; y < plane.height; ++y)
            for (int x = 0; x < plane.width; ++x)
                plane.origin[y * plane.stride + x] = static_cast<uint8_t>(100 + 2 * x);
    }
    picture.extend_margins();
    return picture;
}

// How far the block at column 1, row 1 moved, in half samples.
int moved(const Picture& picture, int plane) {
    const Plane& samples = picture.plane(plane);
    const int at = plane ? 8 : 16;
    return samples.origin[at * samples.stride + at] - (100 + 2 * at);
}

TEST(Prediction, HalvesVectorsForChroma) {
    const Picture reference = slope();
    Picture target(kSize, kSize);
    const Prediction prediction{target, reference, 1, 1, Mode::kRoundUp};
    for (const auto& [luma, chroma] : {std::pair{3, 1}, {4, 2}, {6, 3}, {-1, -1}, {-4, -2}}) {
        prediction.whole({static_cast<int16_t>(luma), 0});
        EXPECT_EQ(moved(target, 0), luma);
        EXPECT_EQ(moved(target, 1), chroma) << luma;
        EXPECT_EQ(moved(target, 2), chroma) << luma;
    }
}

TEST(Prediction, TakesTheMeanOfFourVectorsForChroma) {
    const Picture reference = slope();
    Picture target(kSize, kSize);
    const Prediction prediction{target, reference, 1, 1, Mode::kRoundUp};
    for (const auto& [sum, chroma] : {std::pair{3, 1}, {17, 2}, {-15, -2}, {2, 0}, {16, 2}}) {
        prediction.quarters({{static_cast<int16_t>(sum), 0}, {}, {}, {}});
        EXPECT_EQ(moved(target, 0), sum);
        EXPECT_EQ(moved(target, 1), chroma) << sum;
    }
}

TEST(Prediction, RoundsHalfSamplesAsThePictureSays) {
    Picture reference(kSize, kSize), target(kSize, kSize);
    const Plane& from = reference.plane(0);
    const Plane& to = target.plane(0);
    from.origin[0] = 10;
    from.origin[1] = 11;
    for (const auto& [mode, value] : {std::pair{Mode::kRoundUp, 11}, {Mode::kRoundDown, 10}}) {
        predict_block(to, from, 0, 0, 16, 16, {1, 0}, mode);
        EXPECT_EQ(to.origin[0], value);
    }
    to.origin[0] = 20;
    predict_block(to, from, 0, 0, 16, 16, {0, 0}, Mode::kAverage);
    EXPECT_EQ(to.origin[0], 15);
}

TEST(Prediction, ReachesIntoTheMarginButNotFurther) {
    const Picture reference = slope();
    Picture target(kSize, kSize);
    const Plane& to = target.plane(0);
    predict_block(to, reference.plane(0), 0, 0, 16, 16, {-2 * 16, 0}, Mode::kRoundUp);
    EXPECT_EQ(to.origin[0], 100);
    predict_block(to, reference.plane(0), 16, 0, 16, 16, {-2 * 56, 0}, Mode::kRoundUp);
    EXPECT_EQ(to.origin[16], 0);
    // The vectors of an ordinary encoder may point to samples below the picture.
    predict_block(to, reference.plane(0), 0, kSize - 8, 8, 8, {0, 2 * 16}, Mode::kRoundUp);
    EXPECT_EQ(to.origin[(kSize - 8) * to.stride], 100);
}

}  // namespace
}  // namespace zn::mpeg4
