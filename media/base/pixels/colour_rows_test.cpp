#include "media/base/pixels/colour_rows.h"

#include <gtest/gtest.h>

#include <array>
#include <random>
#include <vector>

using namespace zn;

namespace {

using Bytes = std::vector<uint8_t>;

Bytes noise(size_t size) {
    static std::minstd_rand random;
    Bytes bytes(size);
    for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(random() >> 8);
    return bytes;
}

TEST(ColourRows, KnownColours) {
    const struct {
        uint8_t b, g, r, y, u, v;
    } cases[] = {
        {0, 0, 0, 16, 128, 128},  {255, 255, 255, 235, 128, 128}, {0, 0, 255, 81, 90, 239},
        {0, 255, 0, 144, 53, 34}, {255, 0, 0, 40, 239, 109},
    };
    for (const auto& c : cases) {
        const uint8_t pair[] = {c.b, c.g, c.r, c.b, c.g, c.r};
        std::array<uint8_t, 4> yuyv;
        kPlainColourRows.bgr_to_yuyv(pair, yuyv.data(), 2);
        EXPECT_EQ(yuyv, (std::array{c.y, c.u, c.y, c.v}));
    }
    const uint8_t yuyv[] = {235, 128, 255, 128, 81, 90, 16, 239};
    std::array<uint8_t, 12> bgr;
    kPlainColourRows.yuyv_to_bgr(yuyv, bgr.data(), 4);
    EXPECT_EQ(bgr, (std::array<uint8_t, 12>{254, 254, 254, 255, 255, 255, 0, 0, 252, 0, 0, 177}));
}

// Every luma with every chroma, and every colour: no rounding may differ anywhere.
TEST(ColourRows, TheFastFormsGiveTheSameBytesForAllColours) {
    const ColourRows& fast = colour_rows();
    if (&fast == &kPlainColourRows) GTEST_SKIP() << "this processor has no faster form";
    constexpr int kWidth = 512;
    Bytes ramp(2 * kWidth), expected(3 * kWidth), actual(3 * kWidth);
    for (int u = 0; u < 256; ++u) {
        for (int v = 0; v < 256; ++v) {
            for (int y = 0; y < 256; ++y) {
                ramp[2 * y] = static_cast<uint8_t>(y);
                ramp[2 * y + 1] = static_cast<uint8_t>(y % 2 ? v : u);
            }
            kPlainColourRows.yuyv_to_bgr(ramp.data(), expected.data(), 256);
            fast.yuyv_to_bgr(ramp.data(), actual.data(), 256);
            ASSERT_EQ(actual, expected) << "u " << u << ", v " << v;
        }
    }
    Bytes colours(3 * kWidth);
    for (int b = 0; b < 256; ++b) {
        for (int g = 0; g < 256; ++g) {
            for (int x = 0; x < kWidth; ++x) {
                colours[3 * x] = static_cast<uint8_t>(b);
                colours[3 * x + 1] = static_cast<uint8_t>(g);
                colours[3 * x + 2] = static_cast<uint8_t>(x / 2);
            }
            kPlainColourRows.bgr_to_yuyv(colours.data(), expected.data(), kWidth);
            fast.bgr_to_yuyv(colours.data(), actual.data(), kWidth);
            ASSERT_EQ(actual, expected) << "blue " << b << ", green " << g;
        }
    }
}

// The buffers end with the row, so that the sanitizers see a read or write beyond it.
TEST(ColourRows, TheFastFormsConvertRowsOfEveryWidth) {
    const ColourRows& fast = colour_rows();
    const ColourRows& plain = kPlainColourRows;
    for (const int width : {2, 30, 32, 34, 62, 176, 180, 704}) {
        SCOPED_TRACE(width);
        const size_t w = width;
        const Bytes y0 = noise(w), y1 = noise(w), u = noise(w / 2), v = noise(w / 2);
        const uint8_t* const y[] = {y0.data(), y1.data()};
        const auto to_bgr = [&](const ColourRows& rows) {
            std::array out = {Bytes(3 * w), Bytes(3 * w), Bytes(4 * w), Bytes(4 * w)};
            uint8_t* const to[] = {out[0].data(), out[1].data()};
            rows.planar_to_bgr(y, u.data(), v.data(), to, width);
            uint8_t* const opaque[] = {out[2].data(), out[3].data()};
            rows.planar_to_bgra(y, u.data(), v.data(), opaque, width);
            return out;
        };
        EXPECT_EQ(to_bgr(fast), to_bgr(plain));

        for (const size_t pixel_size : {3, 4}) {
            const Bytes upper = noise(pixel_size * w), lower = noise(pixel_size * w);
            const uint8_t* const in[] = {upper.data(), lower.data()};
            const auto to_planar = [&](const ColourRows& rows) {
                std::array out = {Bytes(w), Bytes(w), Bytes(w / 2), Bytes(w / 2)};
                uint8_t* const luma[] = {out[0].data(), out[1].data()};
                (pixel_size == 3 ? rows.bgr_to_planar : rows.bgrx_to_planar)(
                    in, luma, out[2].data(), out[3].data(), width);
                return out;
            };
            EXPECT_EQ(to_planar(fast), to_planar(plain));
        }

        const auto convert = [&](auto function, const Bytes& in, size_t size) {
            Bytes out(size);
            function(in.data(), out.data(), width);
            return out;
        };
        const Bytes yuyv = noise(2 * w), bgr = noise(3 * w), bgrx = noise(4 * w);
        EXPECT_EQ(convert(fast.yuyv_to_bgr, yuyv, 3 * w), convert(plain.yuyv_to_bgr, yuyv, 3 * w));
        EXPECT_EQ(convert(fast.yuyv_to_bgrx, yuyv, 4 * w),
                  convert(plain.yuyv_to_bgrx, yuyv, 4 * w));
        EXPECT_EQ(convert(fast.bgr_to_yuyv, bgr, 2 * w), convert(plain.bgr_to_yuyv, bgr, 2 * w));
        EXPECT_EQ(convert(fast.bgr_to_rgb, bgr, 3 * w), convert(plain.bgr_to_rgb, bgr, 3 * w));
        EXPECT_EQ(convert(fast.bgrx_to_yuyv, bgrx, 2 * w),
                  convert(plain.bgrx_to_yuyv, bgrx, 2 * w));
    }
}

}  // namespace
