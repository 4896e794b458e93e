#include "media/base/pixels/plane_scaler.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace zn {
namespace {

using Plane = std::vector<uint8_t>;

// The buffers are no larger than promised, so that the sanitizer sees any step beyond them.
Plane scaled(const Plane& plane, SIZE from, SIZE to, bool vectors = true) {
    const int stride = (to.cx + PlaneScaler::kBlock - 1) & -PlaneScaler::kBlock;
    Plane blocks(stride * to.cy), tight;
    (vectors ? PlaneScaler(from, to) : PlaneScaler(from, to, false))
        .scale(plane.data(), from.cx, blocks.data(), stride);
    for (int y = 0; y < to.cy; ++y) std::copy_n(&blocks[y * stride], to.cx, back_inserter(tight));
    return tight;
}

TEST(PlaneScaler, AnySizeKeepsAPlainColourAndIsTheSameWithoutVectors) {
    std::minstd_rand random(1);
    const auto side = [&] { return static_cast<int>(1 + random() % (random() % 2 ? 20 : 200)); };
    for (int round = 0; round < 150; ++round) {
        const SIZE from{side(), side()}, to{side(), side()};
        SCOPED_TRACE(testing::Message()
                     << from.cx << "x" << from.cy << " " << to.cx << "x" << to.cy);
        Plane plane(from.cx * from.cy, 255);
        ASSERT_EQ(scaled(plane, from, to), Plane(to.cx * to.cy, 255));
        for (uint8_t& sample : plane) sample = random() >> 8;
        ASSERT_EQ(scaled(plane, from, to), scaled(plane, from, to, false));
        ASSERT_EQ(scaled(plane, from, from), plane);
    }
}

TEST(PlaneScaler, ASlopeStaysInItsPlaceAndFineStripesTurnGrey) {
    constexpr int kSide = 128;
    Plane slope, stripes;
    for (int i = 0; i < kSide * kSide; ++i) {
        slope.push_back(i % kSide + i / kSide);
        stripes.push_back((i % kSide + i / kSide) % 2 * 200);
    }
    for (const int side : {15, 50, 64, 87, 300}) {
        const Plane picture = scaled(slope, {kSide, kSide}, {side, side});
        const Plane grey = scaled(stripes, {kSide, kSide}, {side, side});
        for (int y = 1; y < side - 1; ++y) {
            for (int x = 1; x < side - 1; ++x) {
                ASSERT_NEAR(picture[y * side + x], (x + y + 1.0) * kSide / side - 1, 2) << side;
                ASSERT_NEAR(grey[y * side + x], 100, side < kSide ? 10 : 100) << side;
            }
        }
    }
}

}  // namespace
}  // namespace zn
