/*
 * Runs the four built-in kinds over one picture whose lines start with known bytes, and compares
 * the first byte of selected lines. It also checks that null comes back for a picture with one
 * field and for a missing plug-in.
 */
#include "client/media/display/drawing/deinterlacer.h"

#include <gtest/gtest.h>

#include "media/base/video_formats.h"

namespace zn {
namespace {

TEST(Deinterlacer, EachKindKeepsItsLines) {
    constexpr VIDDATFMT kFull{0x1114, kDecodedYvu};
    constexpr int kWidth = 704, kHeight = 480;
    std::vector<uint8_t> picture(vdf_calc_size(kFull));
    for (const auto& [y, value] :
         {std::pair{0, 10}, {1, 100}, {2, 20}, {3, 200}, {4, 30}, {478, 7}, {479, 9}}) {
        picture[y * kWidth] = value;
    }
    picture[kWidth * kHeight] = 50;
    // Chroma lines are half as wide, so this is the second one. Only kind 1 copies it over the
    // first; blending leaves chroma alone.
    picture[kWidth * kHeight + kWidth / 2] = 60;
    // For each kind the first byte of lines 0 to 3, of the last line, and of the chroma.
    const std::vector<int> expected[] = {{100, 100, 200, 200, 9, 60},
                                         {10, 10, 20, 20, 7, 50},
                                         {10, 10, 105, 200, 9, 50},
                                         {10, 15, 20, 25, 7, 50}};
    Deinterlacer deinterlacer;
    for (int kind = 1; kind <= 4; ++kind) {
        deinterlacer.set_kind(kind);
        const SharedBytes changed = deinterlacer.apply(picture, kFull);
        std::vector<int> lines;
        for (const int y : {0, 1, 2, 3, kHeight - 1, kHeight})
            lines.push_back(changed->at(y * kWidth));
        EXPECT_EQ(lines, expected[kind - 1]) << kind;
    }
    EXPECT_FALSE(deinterlacer.apply(picture, {0x1112, kDecodedYvu}));
    deinterlacer.set_kind(5);  // kDeintPlugin, but there is no plug-in
    EXPECT_FALSE(deinterlacer.apply(picture, kFull));
}

}  // namespace
}  // namespace zn
