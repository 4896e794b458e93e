#include "client/media/decoding/audio_decoder.h"

#include "client/media/decoding/decoder_loading.h"

namespace zn {

AudDecoder::AudDecoder() = default;
AudDecoder::~AudDecoder() = default;

int AudDecoder::Load(const ZNGUID& codec) {
    return codec != ZNGUID{} && ensure_decoder(decoder_, codec);
}

std::span<const uint8_t> AudDecoder::Decode(std::span<const uint8_t> block) {
    if (!decoder_ || block.empty() ||
        !decoder_->Decode(block.data(), static_cast<int32_t>(block.size()), nullptr, nullptr)) {
        return {};
    }
    int32_t size = 0;
    const uint8_t* samples = decoder_->GetOutput(&size);
    if (!samples || size <= 0) return {};
    return {samples, static_cast<size_t>(size)};
}

}  // namespace zn
