#include "codecs/mpeg4core/encoding/mpeg4_encoder.h"

#include <gmock/gmock.h>

#include <random>

#include "codecs/mpeg4core/mpeg4_core.h"
#include "codecs/testing/library_codec.h"

namespace zn::mpeg4 {
namespace {

using zntest::likeness;

zntest::Picture noise(int width, int height, unsigned seed) {
    std::minstd_rand random(seed);
    zntest::Picture picture(width * height * 3 / 2);
    std::ranges::generate(picture, [&] { return static_cast<uint8_t>(random() >> 8); });
    return picture;
}

// An encoder, and the two decoders in which its pictures must look the same.
class Line {
 public:
    Line(int width, int height)
        : width_(width),
          height_(height),
          encoder_(width, height),
          own_(width, height),
          library_(zntest::LibraryCodec::kDecoder, width, height, {{"flags", "+low_delay"}}) {}

    // Encodes a picture and shows it in both decoders. Returns the length of the code, or 0 when
    // the picture did not fit.
    size_t send(const zntest::Picture& picture, int quantiser, bool key) {
        code_.resize(picture.size());
        const uint8_t* const v = picture.data() + width_ * height_;
        code_.resize(encoder_.encode({picture.data(), v + width_ * height_ / 4, v}, quantiser, key,
                                     code_.data(), code_.size() - 16));
        if (code_.empty()) return 0;
        EXPECT_EQ(encoder_.made_key(), key);
        EXPECT_EQ(own_.decode(code_.data(), code_.size()), Refusal::kNone);
        shown_.resize(picture.size());
        own_.decoded().copy_to(shown_.data(), width_, height_);
        const AVFrame* const frame = library_.decode(&code_);
        EXPECT_TRUE(frame);
        if (frame) elsewhere_ = zntest::to_picture(*frame);
        return code_.size();
    }
    const zntest::Picture& shown() const { return shown_; }
    const zntest::Picture& elsewhere() const { return elsewhere_; }

 private:
    const int width_, height_;
    Mpeg4Encoder encoder_;
    Mpeg4Core own_;
    zntest::LibraryCodec library_;
    std::vector<uint8_t> code_;
    zntest::Picture shown_, elsewhere_;
};

TEST(Mpeg4Encoder, LooksTheSameEverywhereInEverySizeAndQuality) {
    const struct {
        int width, height, quantiser;
        double least;
    } cases[] = {{160, 120, 2, 42},  {180, 144, 3, 40}, {192, 144, 31, 24}, {360, 240, 5, 37},
                 {384, 288, 12, 31}, {704, 480, 5, 37}, {768, 576, 8, 34}};
    for (const auto& [width, height, quantiser, least] : cases) {
        SCOPED_TRACE(width);
        Line line(width, height);
        const zntest::Scene scene(width, height);
        for (int i = 0; i < 4; ++i) {
            const zntest::Picture picture = scene.picture(5 * i);
            EXPECT_GT(line.send(picture, quantiser, i == 0), 0u);
            EXPECT_GT(likeness(line.shown(), picture), least) << i;
            EXPECT_GT(likeness(line.shown(), line.elsewhere()), 45) << i;
        }
    }
}

TEST(Mpeg4Encoder, LooksTheSameEverywhereWhereNothingCanBePredicted) {
    constexpr int kWidth = 176, kHeight = 144;
    for (const auto& [quantiser, least] : {std::pair{10, 28}, {31, 17}}) {
        Line line(kWidth, kHeight);
        for (int i = 0; i < 3; ++i) {
            const zntest::Picture picture = noise(kWidth, kHeight, i + 1);
            EXPECT_GT(line.send(picture, quantiser, i == 0), 0u);
            EXPECT_GT(likeness(line.shown(), picture), least);
            EXPECT_GT(likeness(line.shown(), line.elsewhere()), 45);
        }
    }
}

// Decoders round differently, and the encoder cannot know what each of them shows.
TEST(Mpeg4Encoder, AThousandDependentPicturesDoNotDriftApart) {
    constexpr int kWidth = 176, kHeight = 120;
    Line line(kWidth, kHeight);
    const zntest::Scene scene(kWidth, kHeight);
    for (int i = 0; i <= 1000; ++i) line.send(scene.picture(i), 5, i == 0);
    EXPECT_GT(likeness(line.shown(), scene.picture(1000)), 37);
    EXPECT_GT(likeness(line.shown(), line.elsewhere()), 45);
}

TEST(Mpeg4Encoder, ADimFigureInTheDarkIsSeen) {
    constexpr int kWidth = 176, kHeight = 144, kDark = 25, kDim = 28;
    Line line(kWidth, kHeight);
    zntest::Picture picture(kWidth * kHeight * 3 / 2, 128);
    std::fill_n(picture.begin(), kWidth * kHeight, kDark);
    line.send(picture, 10, true);
    for (int y = 32; y < 96; ++y) std::fill_n(picture.begin() + y * kWidth + 64, 32, kDim);
    line.send(picture, 10, false);
    EXPECT_NEAR(line.shown()[64 * kWidth + 80], kDim, 1);
    EXPECT_NEAR(line.shown()[64 * kWidth + 20], kDark, 1);
    EXPECT_GT(likeness(line.shown(), line.elsewhere()), 45);
}

TEST(Mpeg4Encoder, AThinLineIsWhereItHasMoved) {
    constexpr int kWidth = 176, kHeight = 144, kGrey = 128, kWhite = 230;
    Line line(kWidth, kHeight);
    for (int x = 40; x < 44; ++x) {
        zntest::Picture picture(kWidth * kHeight * 3 / 2, kGrey);
        for (int y = 0; y < kHeight; ++y) picture[y * kWidth + x] = kWhite;
        line.send(picture, 5, x == 40);
        EXPECT_GT(likeness(line.shown(), picture), 40) << x;
    }
}

// The next pictures still depend on the one before the picture that did not fit.
TEST(Mpeg4Encoder, APictureThatDoesNotFitLeavesNoTrace) {
    constexpr int kWidth = 160, kHeight = 120;
    Line line(kWidth, kHeight);
    const zntest::Scene scene(kWidth, kHeight);
    line.send(scene.picture(0), 5, true);
    for (const bool key : {false, true}) {
        EXPECT_EQ(line.send(noise(kWidth, kHeight, 1), 1, key), 0u);
        const zntest::Picture next = scene.picture(1 + key);
        EXPECT_GT(line.send(next, 5, false), 0u);
        EXPECT_GT(likeness(line.shown(), next), 35);
    }
}

}  // namespace
}  // namespace zn::mpeg4
