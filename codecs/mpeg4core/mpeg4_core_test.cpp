#include "codecs/mpeg4core/mpeg4_core.h"

#include <gmock/gmock.h>

#include <random>

#include "codecs/testing/library_codec.h"

namespace zn::mpeg4 {
namespace {

using zntest::Options;
using Stream = std::vector<std::vector<uint8_t>>;

zntest::Picture tight(const Picture& picture, int width, int height) {
    zntest::Picture samples(width * height * 3 / 2);
    picture.copy_to(samples.data(), width, height);
    return samples;
}

struct Case {
    const char* name;
    int width, height;
    Options options;
};
void PrintTo(const Case& value, std::ostream* out) { *out << value.name; }

class Streams : public testing::TestWithParam<Case> {};

TEST_P(Streams, DecodeAsLibavcodecDoes) {
    const auto& [name, width, height, options] = GetParam();
    zntest::LibraryCodec peer(zntest::LibraryCodec::kDecoder, width, height, {});
    Mpeg4Core core(width, height);
    std::vector<zntest::Picture> shown, expected;
    const auto expect = [&](const AVFrame* frame) {
        if (frame) expected.push_back(zntest::to_picture(*frame));
    };
    for (const auto& block : zntest::encode_scene(width, height, 12, options)) {
        ASSERT_EQ(core.decode(block.data(), block.size()), Refusal::kNone);
        shown.push_back(tight(core.shown(), width, height));
        expect(peer.decode(&block));
    }
    expect(peer.decode(nullptr));

    // The first block doesn't show its picture yet, so shown[0] is black, and the last picture is
    // missing.
    ASSERT_EQ(expected.size(), shown.size());
    for (size_t i = 1; i < shown.size(); ++i)
        EXPECT_GT(zntest::likeness(shown[i], expected[i - 1]), 45) << "picture " << i;
}

INSTANTIATE_TEST_SUITE_P(
    Options, Streams,
    testing::Values(
        Case{"i_and_p", 352, 240, {{"b", "500000"}}},
        Case{"user_data", 176, 144, {{"b", "300000"}, {"flags", "-bitexact"}}},
        Case{"own_pixel_shape", 176, 144, {{"b", "300000"}, {"aspect", "7/5"}}},
        Case{"odd_size", 180, 120, {{"b", "100000"}, {"bf", "1"}}},
        Case{
            "b_with_four_vectors", 360, 240, {{"b", "300000"}, {"bf", "2"}, {"flags", "+mv4+aic"}}},
        Case{"weighted", 176, 144, {{"b", "300000"}, {"bf", "2"}, {"mpeg_quant", "1"}}},
        Case{"interlaced", 352, 240, {{"b", "500000"}, {"bf", "2"}, {"flags", "+ildct+ilme+aic"}}},
        Case{"long_vectors", 352, 240, {{"b", "500000"}, {"bf", "1"}, {"me_range", "200"}}}),
    [](const auto& info) { return info.param.name; });

// Damage of any kind ends with the next key picture.
TEST(Mpeg4Core, SurvivesDamagedBlocks) {
    constexpr int kWidth = 80, kHeight = 64;
    const Stream good = zntest::encode_scene(kWidth, kHeight, 6, {{"b", "200000"}});
    Mpeg4Core undamaged(kWidth, kHeight);
    for (const auto& block : good) undamaged.decode(block.data(), block.size());
    const zntest::Picture expected = tight(undamaged.decoded(), kWidth, kHeight);

    std::minstd_rand random(5);
    for (const Options& options :
         {Options{{"b", "200000"}}, Options{{"bf", "2"}, {"flags", "+ildct+ilme+mv4+aic"}}}) {
        const Stream stream = zntest::encode_scene(kWidth, kHeight, 6, options);
        for (int round = 0; round < 100; ++round) {
            Mpeg4Core core(kWidth, kHeight);
            for (std::vector<uint8_t> block : stream) {
                if (random() % 4 == 0) block.resize(random() % block.size());
                for (size_t i = random() % 4; i && !block.empty(); --i)
                    block[random() % block.size()] ^= 1 << random() % 8;
                core.decode(block.data(), block.size());
            }
            for (const auto& block : good)
                ASSERT_EQ(core.decode(block.data(), block.size()), Refusal::kNone);
            ASSERT_EQ(tight(core.decoded(), kWidth, kHeight), expected);
        }
    }
}

TEST(Mpeg4Core, RefusesPicturesWithoutTheirReference) {
    const Stream small = zntest::encode_scene(80, 64, 2, {}),
                 large = zntest::encode_scene(176, 144, 1, {});
    const Stream packets = zntest::encode_scene(80, 64, 1, {{"ps", "100"}});
    Mpeg4Core core(80, 64);
    const std::pair<std::vector<uint8_t>, Refusal> blocks[] = {
        {small[1], Refusal::kNoReference}, {small[0], Refusal::kNone},
        {small[1], Refusal::kNone},        {large[0], Refusal::kSize},
        {small[1], Refusal::kNoReference}, {packets[0], Refusal::kTool}};
    for (const auto& [block, refusal] : blocks)
        EXPECT_EQ(core.decode(block.data(), block.size()), refusal);
}

// How long a field lasts is found at the first B-picture after a key picture. That B-picture may be
// lost.
TEST(Mpeg4Core, FindsTheTimeOfFieldsAgainAfterALostBlock) {
    constexpr int kWidth = 352, kHeight = 240;
    const Stream stream =
        zntest::encode_scene(kWidth, kHeight, 4, {{"bf", "2"}, {"flags", "+ildct+ilme"}});
    Mpeg4Core whole(kWidth, kHeight), lossy(kWidth, kHeight);
    for (const int i : {0, 1, 3}) lossy.decode(stream[i].data(), stream[i].size());
    for (const auto& block : stream) {
        whole.decode(block.data(), block.size());
        lossy.decode(block.data(), block.size());
        EXPECT_EQ(zntest::likeness(tight(lossy.decoded(), kWidth, kHeight),
                                   tight(whole.decoded(), kWidth, kHeight)),
                  100);
    }
}

TEST(Mpeg4Core, ShowsThePictureBeforeWhereDataIsMissing) {
    const Stream stream = zntest::encode_scene(176, 144, 2, {{"b", "500000"}});
    Mpeg4Core core(176, 144);
    core.decode(stream[0].data(), stream[0].size());
    const zntest::Picture before = tight(core.decoded(), 176, 144);
    ASSERT_EQ(core.decode(stream[1].data(), 10), Refusal::kNone);
    const zntest::Picture torn = tight(core.decoded(), 176, 144);
    EXPECT_THAT(std::vector(torn.begin() + 176 * 16, torn.begin() + 176 * 144),
                testing::ElementsAreArray(before.begin() + 176 * 16, before.begin() + 176 * 144));
}

}  // namespace
}  // namespace zn::mpeg4
