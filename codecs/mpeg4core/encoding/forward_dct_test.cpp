#include "codecs/mpeg4core/encoding/forward_dct.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <numbers>
#include <random>

namespace zn::mpeg4 {
namespace {

struct TestMacroblock {
    uint8_t samples[384];
    Samples<const uint8_t> view() const { return {{samples, samples + 256, samples + 320}, 16, 8}; }
};

double coefficient(const TestMacroblock& a, const TestMacroblock& b, int block, int u, int v) {
    const auto wanted = a.view().block(block), predicted = b.view().block(block);
    double sum = 0;
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x) {
            const int at = y * wanted.stride + x;
            sum += (wanted.samples[at] - predicted.samples[at]) *
                   std::cos((2 * x + 1) * u * std::numbers::pi / 16) *
                   std::cos((2 * y + 1) * v * std::numbers::pi / 16);
        }
    return sum / 4 * (u ? 1 : std::numbers::sqrt2 / 2) * (v ? 1 : std::numbers::sqrt2 / 2);
}

TEST(ForwardDct, IsTheTransformOnEveryProcessor) {
    std::minstd_rand random(1);
    for (const int range : {256, 20}) {
        TestMacroblock macroblock, prediction;
        for (uint8_t& sample : macroblock.samples)
            sample = static_cast<uint8_t>((random() >> 8) % range);
        for (uint8_t& sample : prediction.samples)
            sample = static_cast<uint8_t>((random() >> 8) % range);
        Coefficients plain[6], wide[6];
        ASSERT_EQ(sse2::transform(macroblock.view(), prediction.view(), 0, 0, plain), 0b111111);
        double worst = 0;
        for (int i = 0; i < 6 * 64; ++i)
            worst = std::max(
                worst, std::abs(plain[i / 64].values[i % 64] / 8.0 -
                                coefficient(macroblock, prediction, i / 64, i % 8, i % 64 / 8)));
        EXPECT_LT(worst, 0.5);
        if (!__builtin_cpu_supports("avx2")) continue;
        ASSERT_EQ(avx2::transform(macroblock.view(), prediction.view(), 0, 0, wide), 0b111111);
        EXPECT_EQ(memcmp(plain, wide, sizeof plain), 0);
    }
}

TEST(ForwardDct, TellsWhichBlocksHaveChanged) {
    for (TransformMacroblock* const transform : {sse2::transform, transform_macroblock}) {
        for (int i = 0; i < 6; ++i) {
            TestMacroblock macroblock{};
            const TestMacroblock flat{};
            const auto block = macroblock.view().block(i);
            const_cast<uint8_t&>(block.samples[3 * block.stride + 4]) = 100;
            Coefficients out[6];
            const auto changed = [&](int squares, int sum) {
                const int lighter = transform(macroblock.view(), flat.view(), squares, sum, out);
                EXPECT_EQ(transform(flat.view(), macroblock.view(), squares, sum, out), lighter);
                return lighter;
            };
            EXPECT_EQ(changed(12'500, 101), 1 << (5 - i));
            EXPECT_EQ(changed(12'501, 100), 1 << (5 - i));
            EXPECT_EQ(changed(12'501, 101), 0);
        }
    }
}

}  // namespace
}  // namespace zn::mpeg4
