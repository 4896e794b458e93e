// Live video for consoles on the network: the recorder's encoder, the consoles' decoder, and blocks
// that no encoder made.
#include <gmock/gmock.h>

#include <algorithm>
#include <cstring>
#include <numeric>
#include <random>

#include "codecs/plugin/live_block.h"
#include "codecs/testing/loaded_codec.h"
#include "codecs/testing/scene.h"
#include "media/base/video_formats.h"
#include "platform/imaging/planar_jpeg.h"

using namespace zn;

namespace {

constexpr int kWidth = 352, kHeight = 240;

class LiveVideo : public testing::Test {
 protected:
    void SetUp() override { ASSERT_TRUE(encoder_ && decoder_ && decoder_->Create()); }

    // Empty when the block is refused.
    zntest::Picture decode(const std::vector<uint8_t>& block) {
        uint16_t resolution = 0;
        if (!decoder_->Decode(block.data(), static_cast<int>(block.size()), &resolution, nullptr))
            return {};
        const uint8_t* const picture = decoder_->GetOutput(nullptr);
        return {picture, picture + vdf_calc_size(resolution, 0x1008)};
    }

    std::unique_ptr<Encoder> encoder_ = zntest::load_codec<Encoder>(u"live.enc");
    std::unique_ptr<Decoder> decoder_ = zntest::load_codec<Decoder>(u"enginew1.dec");
};

std::vector<uint8_t> make_block(const BlockHeader& header,
                                const std::vector<MacroblockEntry>& entries = {},
                                const zntest::Picture& picture = {}, SIZE size = {}) {
    std::vector<uint8_t> block(sizeof header + entries.size() * sizeof(MacroblockEntry));
    std::memcpy(block.data(), &header, sizeof header);
    if (!entries.empty())
        std::memcpy(&block[sizeof header], entries.data(), block.size() - sizeof header);
    if (picture.empty()) return block;
    std::vector<uint8_t> jpeg(1 << 20);
    jpeg.resize(platform::compress_picture(picture.data(), size, 95, jpeg.data(), 1 << 20));
    block.insert(block.end(), jpeg.begin(), jpeg.end());
    return block;
}

BlockHeader header(uint16_t type, int count = 0) {
    return {20, 0x1001, 1, type, kWidth, kHeight, 0, count};
}

// A picture of one brightness, without colour.
zntest::Picture flat(int width, int height, uint8_t luma) {
    zntest::Picture picture(width * height * 3 / 2, 128);
    std::fill_n(picture.begin(), width * height, luma);
    return picture;
}

TEST_F(LiveVideo, ShowsAMinute) {
    ASSERT_EQ(encoder_->Create(0x1112), 1);
    const zntest::Scene scene(kWidth, kHeight);
    int64_t bytes = 0;
    int changes = 0;
    double worst = 100;
    std::vector<uint8_t> block;
    for (int i = 0; i < 600; ++i) {
        const zntest::Picture picture = scene.picture(i);
        block.resize(picture.size());
        const int length = encoder_->Encode(picture.data(), block.data(), i % 30 == 0);
        ASSERT_GT(length, 0);
        ASSERT_TRUE(encoder_->GetFrameType() == 1 || i % 30);
        changes += encoder_->GetFrameType() == 2;
        block.resize(length);
        bytes += length;
        // Like a slow console, the test skips every third block, unless it is a whole picture.
        if (i % 3 == 2 && encoder_->GetFrameType() == 2) continue;
        worst = std::min(worst, zntest::likeness(decode(block), picture));
        EXPECT_EQ(decoder_->GetFrameType(), encoder_->GetFrameType());
    }
    EXPECT_GT(worst, 32);
    EXPECT_GT(changes, 0);
    EXPECT_LT(bytes / 600, kWidth * kHeight * 3 / 2 / 10);
}

TEST_F(LiveVideo, IgnoresNoiseAndLeavesNoTrailOfWhatMoved) {
    ASSERT_EQ(encoder_->Create(0x1112), 1);
    std::minstd_rand random(1);
    const auto film = [&](int left, bool key) {
        zntest::Picture picture = flat(kWidth, kHeight, 100);
        for (int y = 50; y < 150; ++y) std::fill_n(&picture[y * kWidth + left], 30, 130);
        for (uint8_t& sample : picture) sample += (random() >> 8) % 17 - 8;  // 5 levels RMS
        std::vector<uint8_t> block(picture.size());
        block.resize(encoder_->Encode(picture.data(), block.data(), key));
        return block;
    };
    // The encoder makes a whole picture each second. On a busy machine, a second may pass between
    // these two blocks, and both are whole pictures: then the test tries again.
    std::vector<uint8_t> whole, changes;
    for (int tries = 0; tries < 20 && encoder_->GetFrameType() != 2; ++tries) {
        whole = film(50, true);
        changes = film(200, false);
    }
    EXPECT_LT(changes.size(), whole.size() / 4);
    decode(whole);
    const zntest::Picture shown = decode(changes);
    for (int y = 50; y < 150; ++y) {
        const auto mean = [&](int x) {
            return std::accumulate(&shown[y * kWidth + x], &shown[y * kWidth + x + 30], 0) / 30;
        };
        EXPECT_NEAR(mean(50), 100, 5) << y;
        EXPECT_NEAR(mean(200), 130, 5) << y;
    }
}

TEST_F(LiveVideo, FitsTheRoomOfThePictureAndOfTheStream) {
    std::minstd_rand random(1);
    for (const int resolution : {0x0121, 0x0111, 0x0224}) {
        ASSERT_EQ(encoder_->Create(static_cast<uint16_t>(resolution)), 1);
        encoder_->SetVal(Encoder::kQuality, 100);
        const SIZE size = frame_size(static_cast<uint16_t>(resolution));
        zntest::Picture noise(size.cx * size.cy * 3 / 2);
        std::ranges::generate(noise, [&] { return static_cast<uint8_t>(random() >> 8); });
        std::vector<uint8_t> block(noise.size());
        const int length = encoder_->Encode(noise.data(), block.data(), 1);
        EXPECT_GT(length, 0);
        EXPECT_LT(length, std::min(static_cast<int>(noise.size()) - 16, 400'000));
        block.resize(length);
        EXPECT_GT(zntest::likeness(decode(block), noise), 10);
    }
    EXPECT_EQ(encoder_->Create(0x020F), 0);
    std::vector<uint8_t> block(100);
    EXPECT_LT(encoder_->Encode(block.data(), block.data(), 1), 0);
}

TEST_F(LiveVideo, ChangesCountFromTheLastWholePicture) {
    const auto whole = make_block(header(1), {}, flat(kWidth, kHeight, 50), {kWidth, kHeight});
    const auto corners = make_block(header(2, 2), {{0, 0}, {21, 14}}, flat(16, 32, 200), {16, 32});
    const auto other = make_block(header(2, 2), {{3, 3}, {500, 500}}, flat(16, 32, 100), {16, 32});
    const zntest::Picture before = decode(whole);
    EXPECT_GT(zntest::likeness(before, flat(kWidth, kHeight, 50)), 50);

    zntest::Picture expected = before;
    for (int y = 0; y < 16; ++y) {
        std::fill_n(&expected[y * kWidth], 16, 200);
        std::fill_n(&expected[(kHeight - 16 + y) * kWidth + kWidth - 16], 16, 200);
    }
    EXPECT_EQ(decode(corners), expected);
    EXPECT_EQ(decode(make_block(header(3))), expected);
    EXPECT_EQ(decode(make_block(header(2))), expected);  // nothing to paste

    expected = before;
    for (int y = 48; y < 64; ++y) std::fill_n(&expected[y * kWidth + 48], 16, 100);
    EXPECT_EQ(decode(other), expected);
}

TEST_F(LiveVideo, CutsMacroblocksAtTheEdge) {
    BlockHeader narrow = header(1);
    narrow.width = 360;
    decode(make_block(narrow, {}, flat(360, kHeight, 50), {360, kHeight}));
    narrow.frame_type = 2;
    narrow.macroblock_count = 1;
    const auto picture = decode(make_block(narrow, {{22, 0}}, flat(16, 16, 200), {16, 16}));
    ASSERT_EQ(picture.size(), size_t(360 * kHeight * 3 / 2));
    EXPECT_EQ(std::count(picture.begin(), picture.begin() + 360 * kHeight, 200), 8 * 16);
    EXPECT_EQ(picture[359], 200);
}

TEST_F(LiveVideo, RefusesHeadersThatMakeNoSense) {
    const std::vector<MacroblockEntry> all(331);
    EXPECT_FALSE(decode(make_block(header(2, 330), {all.begin(), all.end() - 1})).empty());
    EXPECT_TRUE(decode(make_block(header(2, 331), all)).empty());
    EXPECT_TRUE(decode(make_block(header(2, 330))).empty());  // without the entries

    const auto refused = [this](auto change) {
        BlockHeader changed = header(3);
        change(changed);
        return decode(make_block(changed)).empty();
    };
    EXPECT_FALSE(refused([](BlockHeader&) {}));
    EXPECT_TRUE(refused([](BlockHeader& h) { h.header_length = 24; }));
    EXPECT_TRUE(refused([](BlockHeader& h) { h.variant = 0x1000; }));
    EXPECT_TRUE(refused([](BlockHeader& h) { h.version = 2; }));
    EXPECT_TRUE(refused([](BlockHeader& h) { h.frame_type = 0; }));
    EXPECT_TRUE(refused([](BlockHeader& h) { h.frame_type = 4; }));
    EXPECT_TRUE(refused([](BlockHeader& h) { h.width = 0; }));
    EXPECT_TRUE(refused([](BlockHeader& h) { h.height = -16; }));
    EXPECT_TRUE(refused([](BlockHeader& h) { h.width = 32000; }));
    EXPECT_TRUE(refused([](BlockHeader& h) { h.macroblock_count = -1; }));
    EXPECT_EQ(decoder_->Decode(nullptr, 100, nullptr, nullptr), 0);
}

// Damaged data, and data of another size than the header says, leave the picture as it was.
TEST_F(LiveVideo, SurvivesDamagedPictures) {
    const zntest::Picture scene = zntest::Scene(kWidth, kHeight).picture(0);
    const auto good = make_block(header(1), {}, scene, {kWidth, kHeight});
    const zntest::Picture before = decode(good);
    EXPECT_EQ(decode(make_block(header(1), {}, flat(720, 576, 0), {720, 576})), before);
    EXPECT_EQ(decode(make_block(header(2, 1), {{0, 0}}, flat(16, 32, 0), {16, 32})), before);
    auto torn = make_block(header(1), {}, flat(kWidth, kHeight, 0), {kWidth, kHeight});
    torn.resize(torn.size() - 100);
    EXPECT_EQ(decode(torn), before);

    std::minstd_rand random(1);
    for (int round = 0; round < 100; ++round) {
        std::vector<uint8_t> block = good;
        if (round % 2) block.resize(random() % block.size());
        for (int i = 0; i < 5 && !block.empty(); ++i)
            block[random() % block.size()] = static_cast<uint8_t>(random());
        decode(block);
    }
    EXPECT_EQ(decode(good), before);
}

}  // namespace
