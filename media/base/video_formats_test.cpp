#include "media/base/video_formats.h"

#include <gtest/gtest.h>

#include <cstring>

using namespace zn;

TEST(VideoFormats, GiveThePictureSize) {
    // The last digit counts the sizes of a family from 1. The families follow each other in one
    // table, so a last digit of 0, as in 0x0200, gives the last size of the family before.
    const struct {
        uint16_t resolution;
        int width, height;
    } cases[] = {
        {0x0004, 720, 480}, {0x0204, 720, 576}, {0x1204, 704, 576}, {0x0024, 640, 480},
        {0x0224, 768, 576}, {0x1001, 176, 120}, {0x0200, 640, 480}, {0x0000, 0, 0},
        {0x020F, 0, 0},     {0x022F, 0, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(frame_size(c.resolution), (SIZE{c.width, c.height})) << std::hex << c.resolution;
        EXPECT_EQ(vdf_calc_size(c.resolution, 0x2001), c.width * c.height * 4);
    }
    EXPECT_EQ(vdf_calc_size(0x0004, 0x1000), 691'200);
    EXPECT_EQ(vdf_calc_size({0x1204, 0x1008}), 608'256);
    EXPECT_EQ(vdf_calc_size(0x0004, 0x1003), 0);
}

TEST(VideoFormats, FindTheCodeOfASize) {
    for (const auto& [size, code] : {std::pair{SIZE{352, 240}, 0x1112},
                                     {SIZE{360, 240}, 0x0112},
                                     {SIZE{160, 120}, 0x0121},
                                     {SIZE{768, 576}, 0x0224},
                                     {SIZE{100, 100}, 0}})
        EXPECT_EQ(resolution_code(size), code) << size.cx;
}

TEST(VideoFormats, ACodeTellsTheShapeOfTheSceneToo) {
    const struct {
        SIZE scene;
        uint16_t resolution;
        SIZE square, pixel;
    } cases[] = {
        {{1920, 1080}, 0x1114, {853, 480}, {40, 33}}, {{640, 480}, 0x1114, {704, 528}, {10, 11}},
        {{768, 576}, 0x1214, {768, 576}, {12, 11}},   {{9, 16}, 0x1112, {352, 626}, {79, 206}},
        {{1, 1}, 0x1113, {704, 704}, {15, 44}},       {{0, 0}, 0x1112, {427, 240}, {40, 33}},
    };
    for (const auto& [scene, resolution, square, pixel] : cases) {
        const uint16_t code = with_shape(with_shape(resolution, {7, 2}), scene);
        EXPECT_EQ(frame_size(code), frame_size(resolution));
        EXPECT_EQ(square_size(code), square) << scene.cx;
        EXPECT_EQ(pixel_shape(code), pixel) << scene.cx;
    }
    EXPECT_EQ(with_shape(0x1114, {16, 9}), 0x1114);
    for (SIZE scene{90, 200}; scene.cx < 1400; ++scene.cx) {
        const SIZE square = square_size(with_shape(0x1114, scene));
        EXPECT_NEAR(1. * square.cx * scene.cy / (square.cy * scene.cx), 1, 0.013) << scene.cx;
    }
}

TEST(VideoFormats, ThePictureWithoutASignalStaysInItsRows) {
    uint32_t words[6] = {1, 1, 1, 1, 1, 1};
    FillNoSigFrame(words, 3, 2, 2);
    EXPECT_EQ(words[2], 1u);
    EXPECT_EQ(words[5], 1u);
    const uint8_t expected[] = {0x20, 0xD4, 0x20, 0x72};
    EXPECT_EQ(std::memcmp(&words[4], expected, 4), 0);
}
