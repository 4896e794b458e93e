// Recordings, from the recorder's encoder to the consoles' decoder.
#include <gmock/gmock.h>

#include <algorithm>
#include <random>

#include "codecs/testing/loaded_codec.h"
#include "codecs/testing/scene.h"
#include "media/base/video_formats.h"

using namespace zn;

namespace {

class Recording : public testing::Test {
 protected:
    void SetUp() override {
        ASSERT_TRUE(encoder_ && decoder_);
        ASSERT_EQ(decoder_->Create(), 1);
    }

    void create(uint16_t resolution, int quality) {
        resolution_ = resolution;
        ASSERT_EQ(encoder_->Create(resolution), 1);
        ASSERT_EQ(encoder_->SetVal(Encoder::kQuality, quality), 1);
    }

    // Returns the length of the picture's code, or a negative number when there is none.
    int encode(const zntest::Picture& picture, int key) {
        block_.resize(picture.size());
        const int size = encoder_->Encode(picture.data(), block_.data(), key);
        block_.resize(std::max(size, 0));
        return size;
    }

    // The likeness of the decoded picture to the original.
    double decode(const zntest::Picture& original) {
        uint16_t resolution = resolution_;
        const int size = static_cast<int>(block_.size());
        if (decoder_->Decode(block_.data(), size, &resolution, nullptr) != 1) return 0;
        EXPECT_EQ(frame_size(resolution), frame_size(resolution_));
        return zntest::likeness(decoder_->GetOutput(nullptr), original.data(), original.size());
    }

    std::unique_ptr<Encoder> encoder_ = zntest::load_codec<Encoder>(u"record.enc");
    std::unique_ptr<Decoder> decoder_ = zntest::load_codec<Decoder>(u"record.dec");
    uint16_t resolution_ = 0;
    std::vector<uint8_t> block_;
};

TEST_F(Recording, KeepsAMinute) {
    create(0x1112, 90);
    const zntest::Scene scene(352, 240);
    int64_t bytes = 0;
    double worst = 100;
    for (int i = 0; i < 600; ++i) {
        const zntest::Picture picture = scene.picture(i);
        const int size = encode(picture, i % 20 == 0);
        ASSERT_GT(size, 0);
        ASSERT_EQ(encoder_->GetFrameType(), i % 20 == 0 ? 1 : 2);
        bytes += size;
        worst = std::min(worst, decode(picture));
    }
    EXPECT_GT(worst, 32);
    EXPECT_LT(bytes / 600, 352 * 240 * 3 / 2 / 20);
}

TEST_F(Recording, FitsEverySize) {
    for (const int resolution : {0x0111, 0x0112, 0x1204, 0x0224}) {
        SCOPED_TRACE(resolution);
        create(static_cast<uint16_t>(resolution), 94);
        const SIZE size = frame_size(resolution_);
        const zntest::Scene scene(size.cx, size.cy);
        for (int i = 0; i < 3; ++i) {
            const zntest::Picture picture = scene.picture(i);
            ASSERT_GT(encode(picture, 0), 0);
            EXPECT_EQ(encoder_->GetFrameType(), i ? 2 : 1);
            EXPECT_GT(decode(picture), 35);
        }
    }
}

TEST_F(Recording, FollowsTheQuality) {
    create(0x1112, 96);
    const zntest::Picture picture = zntest::Scene(352, 240).picture(0);
    int last = static_cast<int>(picture.size());
    for (const int quality : {96, 90, 70, 1}) {
        encoder_->SetVal(Encoder::kQuality, quality);
        const int size = encode(picture, 1);
        EXPECT_LT(size, last * 9 / 10) << quality;
        last = size;
    }
    encoder_->Create(resolution_);
    int quality = 0;
    encoder_->GetVal(Encoder::kQuality, quality);
    EXPECT_EQ(quality, 90);
}

TEST_F(Recording, TellsTheShapeOfItsScene) {
    const uint16_t narrow = with_shape(0x1112, {4, 3});
    for (const uint16_t code : {uint16_t{0x1112}, narrow}) {
        create(code, 90);
        ASSERT_GT(encode(zntest::Scene(352, 240).picture(0), 1), 0);
        uint16_t resolution = 0x1112;
        ASSERT_TRUE(
            decoder_->Decode(block_.data(), static_cast<int>(block_.size()), &resolution, nullptr));
        EXPECT_EQ(resolution, code);
    }
}

// At the best quality, the code of noise would be longer than the picture itself. So the encoder
// lowers the quality until the code fits.
TEST_F(Recording, StaysWithinTheRoomOfThePicture) {
    create(0x0121, 100);
    std::minstd_rand random(1);
    for (int i = 0; i < 3; ++i) {
        zntest::Picture noise(160 * 120 * 3 / 2);
        std::ranges::generate(noise, [&] { return static_cast<uint8_t>(random() >> 8); });
        const int size = encode(noise, i == 0);
        EXPECT_GT(size, 0);
        EXPECT_LT(size, static_cast<int>(noise.size()) - 16);
        EXPECT_EQ(encoder_->GetFrameType(), i ? 2 : 1);
        EXPECT_GT(decode(noise), 12);
    }
}

TEST_F(Recording, RefusesWhatItCannotUse) {
    const zntest::Picture picture = zntest::Scene(352, 240).picture(0);
    EXPECT_LT(encode(picture, 1), 0);  // not created
    EXPECT_EQ(encoder_->Create(0), 0);
    EXPECT_EQ(encoder_->Create(0x020F), 0);  // names no size

    create(0x1112, 90);
    ASSERT_GT(encode(picture, 1), 0);
    const int size = static_cast<int>(block_.size());
    uint16_t resolution = 0x1112, none = 0;
    EXPECT_EQ(decoder_->GetOutput(nullptr), nullptr);
    EXPECT_EQ(decoder_->Decode(block_.data(), size, nullptr, nullptr), 0);
    EXPECT_EQ(decoder_->Decode(block_.data(), size, &none, nullptr), 0);
    EXPECT_EQ(decoder_->Decode(nullptr, size, &resolution, nullptr), 0);
    EXPECT_EQ(decoder_->Decode(block_.data(), 0, &resolution, nullptr), 0);
    EXPECT_EQ(decoder_->Decode(picture.data(), 1000, &resolution, nullptr), 0);
    EXPECT_GT(decode(picture), 35);
}

}  // namespace
