#include "platform/sound/microphone.h"

#include <algorithm>
#include <cstring>

#include "platform/sound/sound_device.h"

namespace platform {
namespace {

// Long blocks are read in pieces, so that a reader who is to stop does not keep others waiting.
constexpr int kPiecesASecond = 10;

void put_samples(std::span<const int16_t> samples, int bits, uint8_t* block) {
    if (bits == 16) {
        memcpy(block, samples.data(), samples.size_bytes());
    } else {
        std::ranges::transform(samples, block, [](int16_t sample) { return (sample >> 8) + 0x80; });
    }
}

}  // namespace

std::unique_ptr<Microphone> Microphone::open(const SoundFormat& format, size_t block_bytes,
                                             int blocks) {
    if (!format.is_valid() || blocks < 1) return nullptr;
    const size_t frames = block_bytes / format.frame_bytes();
    const size_t longest = format.samples_per_second / kPiecesASecond;
    auto source = open_source(format, std::clamp<size_t>(frames, 1, longest), std::max(blocks, 2));
    if (!source) return nullptr;
    return std::unique_ptr<Microphone>(new Microphone(format, std::move(source)));
}

Microphone::Microphone(const SoundFormat& format, std::unique_ptr<SoundSource> source)
    : format_(format), source_(std::move(source)) {}

Microphone::~Microphone() = default;

bool Microphone::read(std::span<uint8_t> block) {
    if (block.size() % format_.frame_bytes() != 0) return false;
    const size_t longest = format_.samples_per_second / kPiecesASecond * format_.frame_bytes();
    while (!block.empty()) {
        if (cancelled_) return false;
        const size_t bytes = std::min(block.size(), longest);
        samples_.resize(bytes * 8 / format_.bits);
        if (!source_->read(samples_)) {
            source_ = open_silence(format_);
            continue;
        }
        put_samples(samples_, format_.bits, block.data());
        block = block.subspan(bytes);
    }
    return true;
}

}  // namespace platform
