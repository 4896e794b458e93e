#include "codecs/record_enc/record_encoder.h"

#include <algorithm>
#include <new>
#include <utility>

#include "media/base/video_formats.h"
#include "media/records/codec_types.h"

namespace zn {

const CodecIdentity kIdentity = {
    {0x9067A0DA, 0x18B7, 0x45FF, {0xB7, 0x41, 0x84, 0xE2, 0x89, 0xA2, 0x3C, 0x40}},
    kRecordedFormat,
    u"record encoder",
    u"record codec encoder",
};

std::unique_ptr<Codec> make_codec() { return std::make_unique<RecordEncoder>(); }

namespace {

constexpr int kCoarsest = 31;

}  // namespace

RecordEncoder::RecordEncoder() {
    SetDefVal(kUFirst, 0);
    SetDefVal(kQuality, 90);
}

int RecordEncoder::Create(uint16_t resolution) {
    if (!EncoderPlugin::Create(resolution)) return 0;
    try {
        if (width() > 0) {
            encoder_.emplace(width(), height(), pixel_shape(resolution));
            return 1;
        }
    } catch (const std::bad_alloc&) {
    }
    Destroy();
    return 0;
}

int RecordEncoder::Destroy() {
    encoder_.reset();
    return EncoderPlugin::Destroy();
}

int RecordEncoder::Encode(const uint8_t* source, uint8_t* out, int key) {
    if (!encoder_ || !source || !out) return -1;
    const int pixels = width() * height();
    const uint8_t *u = source + pixels, *v = u + pixels / 4;
    if (!value(kUFirst)) std::swap(u, v);
    const size_t room = pixels * 3 / 2 - 16;
    for (int step = quantiser();; step = std::min(2 * step, kCoarsest)) {
        if (const size_t length = encoder_->encode({source, u, v}, step, key, out, room)) {
            frame_type_ = encoder_->made_key() ? 1 : 2;
            return static_cast<int>(length);
        }
        if (step == kCoarsest) return -1;
    }
}

// The quantiser for a quality in percent: 3 for 96, 12 for 70.
int RecordEncoder::quantiser() const {
    return std::clamp(2 + (100 - value(kQuality)) / 3, 2, kCoarsest);
}

int RecordEncoder::value(int number) const {
    int value = 0;
    GetVal(number, value);
    return value;
}

}  // namespace zn
