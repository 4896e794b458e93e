/*
 * Checks the speech codec by sending a synthetic hum through encoder and decoder and comparing the
 * shapes of the two waves, as the coding is lossy. Random bytes then stand for broken frames,
 * which must neither fail the call nor leave old sound in the output. A second test checks which
 * types have an encoder or a decoder.
 */
#include "audio/speech/aud_codec.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

namespace zn {
namespace {

std::vector<int16_t> hum(int frames) {
    std::vector<int16_t> samples(frames * 240);
    for (size_t i = 0; i < samples.size(); ++i) {
        // The sum stays within 9000 on either side of zero, so it fits 16 bits.
        samples[i] = 6000 * std::sin(i * 0.09) + 3000 * std::sin(i * 0.27);
    }
    return samples;
}

// Gives 1 for waves of the same shape, whatever their loudness, and about 0 for unrelated ones.
double correlation(const int16_t* a, const int16_t* b, int count) {
    double ab = 0, aa = 0, bb = 0;
    for (int i = 0; i < count; ++i) {
        ab += a[i] * b[i];
        aa += a[i] * a[i];
        bb += b[i] * b[i];
    }
    return ab / std::sqrt(aa * bb);
}

const char* raw(const std::vector<int16_t>& samples) {
    return reinterpret_cast<const char*>(samples.data());
}

TEST(AudCodec, SpeechComesBackAndBrokenFramesAreSilent) {
    constexpr int kFrames = 40, kDelay = 60;
    CAudCodec codec(2);
    std::vector<char> encoded(24 * kFrames);
    EXPECT_EQ(codec.EncodeData(nullptr, nullptr, 480), kAudCodecNotInitialised);
    EXPECT_EQ(codec.DecodeData(nullptr, nullptr, 24), kAudCodecNotInitialised);
    ASSERT_EQ(codec.EncodeInit(1), 0);
    ASSERT_EQ(codec.DecodeInit(1), 0);

    const std::vector<int16_t> spoken = hum(kFrames);
    // The 40 extra bytes lie behind the samples, and are not read because they make no whole
    // frame.
    ASSERT_EQ(codec.EncodeData(raw(spoken), encoded.data(), 480 * kFrames + 40), 0);
    std::vector<int16_t> heard(spoken.size(), 1);
    char* const out = reinterpret_cast<char*>(heard.data());
    ASSERT_EQ(codec.DecodeData(encoded.data(), out, 24 * kFrames), 0);
    // Skips the first ten frames, while the coders settle, and allows for output that comes 60
    // samples, or 7.5 ms, late.
    EXPECT_GT(correlation(&heard[2400 + kDelay], &spoken[2400], 6000), 0.9);

    std::mt19937 random(1);
    for (int i = 0; i < 400; ++i) {
        for (char& byte : encoded) byte = random();
        // Mark 0 belongs to type 2. With another mark the block must be silent, even though an
        // earlier random frame may have left sound there.
        const bool whole = (encoded[0] & 3) == 0;
        ASSERT_EQ(codec.DecodeData(encoded.data(), out, 24), 0);
        if (!whole) {
            EXPECT_EQ(std::vector<int16_t>(heard.begin(), heard.begin() + 240),
                      std::vector<int16_t>(240));
        }
    }
}

TEST(AudCodec, TheShorterFramesCanBeDecodedOnly) {
    EXPECT_EQ(CAudCodec(1).EncodeInit(1), kAudCodecNoCoder);
    EXPECT_EQ(CAudCodec(1).DecodeInit(1), 0);
    EXPECT_EQ(CAudCodec(3).DecodeInit(1), kAudCodecNoCoder);
}

}  // namespace
}  // namespace zn
