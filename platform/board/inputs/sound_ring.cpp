#include "platform/board/inputs/sound_ring.h"

namespace platform::board {

void SoundRing::write(std::span<const uint8_t> samples) {
    const std::lock_guard lock(mutex_);
    for (const uint8_t sample : samples) ring_[written_++ % ring_.size()] = sample;
}

void SoundRing::read(Cursor& cursor, std::span<uint8_t> samples) const {
    // Sound comes in bursts. Beginning with some in hand gives one pause in place of a crackle.
    constexpr uint64_t kInHand = kBoardSoundRate / 5;
    const std::lock_guard lock(mutex_);
    if (written_ - cursor.position > ring_.size()) cursor.position = written_ - kInHand;
    cursor.flowing = written_ - cursor.position >= (cursor.flowing ? samples.size() : kInHand);
    if (!cursor.flowing) return;
    for (uint8_t& sample : samples) sample = ring_[cursor.position++ % ring_.size()];
}

}  // namespace platform::board
