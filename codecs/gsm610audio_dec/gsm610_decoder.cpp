// Decodes recorded and live sound.
#include <algorithm>
#include <vector>

#include "codecs/plugin/codec_plugin.h"
#include "codecs/plugin/gsm610_form.h"
#include "media/records/codec_types.h"

namespace zn {

const CodecIdentity kIdentity = {
    {0x9EFA4EF8, 0xA1C3, 0x4058, {0x8A, 0x8D, 0x57, 0x47, 0xB5, 0xEA, 0x51, 0x7B}},
    kSoundFormat,
    u"GSM610Audiog decoder",
    u"GSM610Audiog codec decoder",
};

namespace {

constexpr int kRoom = 32000;  // samples of the output

uint8_t to_sample(int value) {
    return static_cast<uint8_t>(std::clamp(((value + 128) >> 8) + 128, 0, 255));
}

class Gsm610Decoder : public DecoderPlugin {
 public:
    // Takes whole pairs of frames, as many as the output has room for.
    int Decode(const uint8_t* data, int32_t length, uint16_t*, uint8_t**) override {
        using gsm610::kPairSamples;
        size_ = 0;
        if (!state_) return 0;
        const int pairs =
            data ? std::clamp(length / gsm610::kPairBytes, 0, kRoom / kPairSamples) : 0;
        for (int i = 0; i < pairs; ++i) {
            // gsm_decode takes a pointer to bytes that aren't const, but doesn't change them.
            auto* const pair = const_cast<uint8_t*>(data) + i * gsm610::kPairBytes;
            gsm_signal* const first = &samples_[i * kPairSamples];
            gsm_decode(state_.get(), pair, first);
            gsm_decode(state_.get(), pair + 33, first + kPairSamples / 2);
        }
        store(pairs * kPairSamples);
        return 1;
    }

    uint8_t* GetOutput(int32_t* size) override {
        if (size) *size = size_;
        return output_.data();
    }

 private:
    // Doubles the rate, with samples in between on a smooth curve. Blocks of two seconds and more,
    // which the recorder never makes, keep their rate.
    void store(int count) {
        const auto at = [=, this](int i) { return int{samples_[std::clamp(i, 0, count - 1)]}; };
        if (count >= kRoom / 2) {
            std::transform(samples_.begin(), samples_.begin() + count, output_.begin(), to_sample);
            size_ = count;
            return;
        }
        for (int i = 0; i < count; ++i) {
            const int between = 9 * (at(i) + at(i + 1)) - (at(i - 1) + at(i + 2));
            output_[2 * i] = to_sample(at(i));
            output_[2 * i + 1] = to_sample(between / 16);
        }
        size_ = 2 * count;
    }

    const gsm610::State state_ = gsm610::open();
    std::vector<gsm_signal> samples_ = std::vector<gsm_signal>(kRoom);  // of the last block
    std::vector<uint8_t> output_ = std::vector<uint8_t>(kRoom, 128);
    int32_t size_ = 0;
};

}  // namespace

std::unique_ptr<Codec> make_codec() { return std::make_unique<Gsm610Decoder>(); }

}  // namespace zn
