#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "codecs/testing/loaded_codec.h"

using namespace zn;

namespace {

// A voice that says vowels: harmonics of a pitch that moves, three syllables a second.
std::vector<uint8_t> voice(int samples) {
    std::vector<uint8_t> sound(samples);
    double phase = 0;
    for (int i = 0; i < samples; ++i) {
        const double time = i / 16000.0;
        phase += 2 * std::numbers::pi * (140 + 30 * std::sin(4 * time)) / 16000;
        const double loudness = 0.5 - 0.5 * std::cos(2 * std::numbers::pi * 3 * time);
        double value = 0;
        for (int n = 1; n <= 12; ++n) value += std::sin(n * phase) / (1 + std::abs(n - 4));
        sound[i] = static_cast<uint8_t>(std::lround(128 + 35 * loudness * value));
    }
    return sound;
}

// 1 when the two sound the same but for their loudness.
double correlation(const std::vector<uint8_t>& a, const uint8_t* b) {
    double ab = 0, aa = 0, bb = 0;
    for (size_t i = 0; i < a.size(); ++i) {
        const double x = a[i] - 128, y = b[i] - 128;
        ab += x * y, aa += x * x, bb += y * y;
    }
    return ab / std::sqrt(aa * bb);
}

class Gsm610 : public testing::Test {
 protected:
    void SetUp() override { ASSERT_TRUE(encoder_ && decoder_ && decoder_->Create()); }

    std::unique_ptr<Encoder> encoder_ = zntest::load_codec<Encoder>(u"gsm610audio.enc");
    std::unique_ptr<Decoder> decoder_ = zntest::load_codec<Decoder>(u"gsm610audio.dec");
};

TEST_F(Gsm610, SpeechSurvives) {
    const std::vector<uint8_t> spoken = voice(3 * 16000);
    for (int second = 0; second < 3; ++second) {
        const std::vector<uint8_t> part(&spoken[second * 16000], &spoken[second * 16000] + 16000);
        uint8_t block[1625];
        ASSERT_EQ(encoder_->Encode(part.data(), block, 16000), 13000);
        ASSERT_EQ(decoder_->Decode(block, sizeof block, nullptr, nullptr), 1);
        int32_t size = 0;
        const uint8_t* const heard = decoder_->GetOutput(&size);
        ASSERT_EQ(size, 16000);
        EXPECT_GT(correlation(part, heard), 0.95);
    }
}

TEST_F(Gsm610, RefusesLengthsThatMakeNoSense) {
    const std::vector<uint8_t> sound(40000, 128);
    std::vector<uint8_t> block(10000);
    for (const int length : {32768, 40000, 0, -1, 639})
        EXPECT_EQ(encoder_->Encode(sound.data(), block.data(), length), 0) << length;

    // Pairs of a length in bytes and the number of samples that it gives. The decoder doubles the
    // sample rate, except in blocks of two seconds and more.
    for (const auto& [length, samples] : {std::pair{-1, 0},
                                          {64, 0},
                                          {130, 1280},
                                          {49 * 65, 31360},
                                          {50 * 65, 16000},
                                          {10000, 32000}}) {
        EXPECT_EQ(decoder_->Decode(block.data(), length, nullptr, nullptr), 1);
        int32_t size = -1;
        decoder_->GetOutput(&size);
        EXPECT_EQ(size, samples) << length;
    }
}

}  // namespace
