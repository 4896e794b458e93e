// Encodes the recorder's sound.
#include <algorithm>
#include <vector>

#include "codecs/plugin/codec_plugin.h"
#include "codecs/plugin/gsm610_form.h"

namespace zn {

const CodecIdentity kIdentity = {
    {0x634F22C1, 0xA016, 0x429F, {0xAE, 0xC8, 0x87, 0xA0, 0x9C, 0x3A, 0x87, 0x16}},
    {0x3736277A, 0xB0A4, 0x4104, {0xB6, 0x7E, 0xDA, 0xEF, 0x9A, 0xD1, 0xAE, 0x57}},
    u"GSM610Audio encoder",
    u"GSM610Audio codec encoder",
};

namespace {

// Every second sample, without what would sound wrong at the lower rate.
std::vector<gsm_signal> halve_rate(const uint8_t* samples, int count) {
    const auto at = [=](int i) { return samples[std::clamp(i, 0, count - 1)] - 128; };
    std::vector<gsm_signal> half(count / 2);
    for (int i = 0; i < count / 2; ++i) {
        const int middle = 2 * i;
        const int sum = 16 * at(middle) + 9 * (at(middle - 1) + at(middle + 1)) -
                        (at(middle - 3) + at(middle + 3));
        half[i] = static_cast<gsm_signal>(std::clamp(8 * sum, -32768, 32767));
    }
    return half;
}

class Gsm610Encoder : public EncoderPlugin {
 public:
    // What does not fill a pair of frames at the end is left out; a second of sound is 25 pairs.
    int Encode(const uint8_t* source, uint8_t* out, int length) override {
        if (!state_ || !source || !out || length <= 0 || length > 32767) return 0;
        std::vector<gsm_signal> samples = halve_rate(source, length);
        uint8_t* end = out;
        for (size_t at = 0; at + gsm610::kPairSamples <= samples.size();
             at += gsm610::kPairSamples, end += gsm610::kPairBytes) {
            gsm_encode(state_.get(), &samples[at], end);
            gsm_encode(state_.get(), &samples[at + gsm610::kPairSamples / 2], end + 32);
        }
        return static_cast<int>(end - out) * 8;
    }

 private:
    const gsm610::State state_ = gsm610::open();
};

}  // namespace

std::unique_ptr<Codec> make_codec() { return std::make_unique<Gsm610Encoder>(); }

}  // namespace zn
