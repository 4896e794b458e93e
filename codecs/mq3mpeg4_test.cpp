// The video of capture boards.
#include <gtest/gtest.h>

#include "codecs/testing/library_codec.h"
#include "codecs/testing/loaded_codec.h"
#include "media/base/video_formats.h"

using namespace zn;

namespace {

class BoardVideo : public testing::Test {
 protected:
    void SetUp() override { ASSERT_TRUE(decoder_ && decoder_->Create()); }

    // Empty when the block is refused.
    zntest::Picture decode(const std::vector<uint8_t>& block, uint16_t resolution) {
        const uint16_t before = resolution;
        if (!decoder_->Decode(block.data(), static_cast<int>(block.size()), &resolution, nullptr))
            return {};
        EXPECT_EQ(resolution, before);
        int32_t size = 0;
        const uint8_t* const output = decoder_->GetOutput(&size);
        EXPECT_EQ(size, vdf_calc_size(resolution, 0x1008));
        return {output, output + size};
    }

    std::unique_ptr<Decoder> decoder_ = zntest::load_codec<Decoder>(u"mq3mpeg4.dec");
};

zntest::Picture black(int width, int height) {
    zntest::Picture picture(width * height * 3 / 2, 128);
    std::fill_n(picture.begin(), width * height, 0);
    return picture;
}

TEST_F(BoardVideo, ComesInTheOrderInWhichItIsShown) {
    // The blocks hold I, P, B, P: pictures 0, 2, 1, 3 of the scene. The decoder returns black for
    // the first block, and then the pictures 0, 1 and 2.
    const auto stream = zntest::encode_scene(352, 240, 4, {{"b", "3000000"}, {"bf", "1"}});
    ASSERT_EQ(stream.size(), 4u);
    const zntest::Scene scene(352, 240);
    EXPECT_EQ(decode(stream[0], 0x1112), black(352, 240));
    for (int i = 0; i < 3; ++i)
        EXPECT_GT(zntest::likeness(decode(stream[i + 1], 0x1112), scene.picture(i)), 35) << i;

    int32_t size = 0;
    decoder_->SetVal(Decoder::kPixelFormat, kYuyv);
    decoder_->GetOutput(&size);
    EXPECT_EQ(size, 352 * 240 * 2);
}

TEST_F(BoardVideo, BeginsAnewWithEverySize) {
    const auto large = zntest::encode_scene(360, 240, 2, {{"b", "3000000"}});
    const auto small = zntest::encode_scene(160, 120, 2, {{"b", "1000000"}});
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(decode(large[0], 0x0112), black(360, 240));
        EXPECT_GT(zntest::likeness(decode(large[1], 0x0112), zntest::Scene(360, 240).picture(0)),
                  35);
        EXPECT_EQ(decode(large[0], 0x0121), zntest::Picture());  // larger than announced
        EXPECT_EQ(decode(small[0], 0x0121), black(160, 120));
    }
}

// A board may leave out the last columns when they don't fill a macroblock. Its stream then says
// 352, not 360.
TEST_F(BoardVideo, MayBeNarrowerThanAnnounced) {
    const auto stream = zntest::encode_scene(352, 240, 2, {{"b", "3000000"}});
    decode(stream[0], 0x0112);
    const zntest::Picture decoded = decode(stream[1], 0x0112);
    const zntest::Picture scene = zntest::Scene(352, 240).picture(0);
    ASSERT_EQ(decoded.size(), size_t(360 * 240 * 3 / 2));
    for (int y = 0; y < 240; y += 40) {
        EXPECT_GT(zntest::likeness(&decoded[y * 360], &scene[y * 352], 352), 30);
        EXPECT_EQ(decoded[y * 360 + 352], 0);
    }
}

}  // namespace
