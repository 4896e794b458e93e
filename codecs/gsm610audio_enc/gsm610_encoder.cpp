// Encodes the recorder's sound.
#include <algorithm>

#include "codecs/plugin/codec_plugin.h"
#include "codecs/plugin/gsm610_form.h"
#include "media/records/codec_types.h"

namespace zn {

const CodecIdentity kIdentity = {
    {0x634F22C1, 0xA016, 0x429F, {0xAE, 0xC8, 0x87, 0xA0, 0x9C, 0x3A, 0x87, 0x16}},
    kSoundFormat,
    u"GSM610Audio encoder",
    u"GSM610Audio codec encoder",
};

namespace {

// A sample at half the rate. Frequencies that would sound wrong there are filtered out.
gsm_signal halve_rate(const uint8_t* samples, int count, int middle) {
    const auto at = [=](int i) { return samples[std::clamp(i, 0, count - 1)] - 128; };
    const int sum =
        16 * at(middle) + 9 * (at(middle - 1) + at(middle + 1)) - (at(middle - 3) + at(middle + 3));
    return static_cast<gsm_signal>(std::clamp(8 * sum, -32768, 32767));
}

class Gsm610Encoder : public EncoderPlugin {
 public:
    // Sound that does not fill a pair of frames at the end is left out; a second of sound is 25
    // pairs.
    int Encode(const uint8_t* source, uint8_t* out, int length) override {
        using gsm610::kPairSamples;
        if (!state_ || !source || !out || length <= 0 || length > 32767) return 0;
        const int pairs = length / 2 / kPairSamples;
        for (int pair = 0; pair < pairs; ++pair, out += gsm610::kPairBytes) {
            gsm_signal samples[kPairSamples];
            for (int i = 0; i < kPairSamples; ++i)
                samples[i] = halve_rate(source, length, 2 * (pair * kPairSamples + i));
            gsm_encode(state_.get(), samples, out);
            gsm_encode(state_.get(), samples + kPairSamples / 2, out + 32);
        }
        return pairs * gsm610::kPairBytes * 8;
    }

 private:
    const gsm610::State state_ = gsm610::open();
};

}  // namespace

std::unique_ptr<Codec> make_codec() { return std::make_unique<Gsm610Encoder>(); }

}  // namespace zn
