#include "platform/board/inputs/sound_ring.h"

#include <algorithm>

namespace platform::board {

void SoundRing::write(std::span<const uint8_t> samples) {
    const std::lock_guard lock(mutex_);
    for (const uint8_t sample : samples) ring_[written_++ % ring_.size()] = sample;
}

void SoundRing::read(Cursor& cursor, std::span<uint8_t> samples) const {
    // Sound comes in bursts. So a listener begins only when kInHand samples are waiting beyond
    // those that it takes. Then it hears one pause in place of a crackle.
    constexpr uint64_t kInHand = kBoardSoundRate / 6, kMostInHand = kBoardSoundRate / 5;
    const std::lock_guard lock(mutex_);
    if (written_ - cursor.position > ring_.size())
        cursor.position = written_ - kInHand - samples.size();
    cursor.flowing = written_ - cursor.position >= (cursor.flowing ? 0 : kInHand) + samples.size();
    if (!cursor.flowing) return;
    for (uint8_t& sample : samples) sample = ring_[cursor.position++ % ring_.size()];

    // After a pause of the network, all that it held up comes in a rush. Some of that is skipped,
    // because the sound would otherwise stay late for good.
    cursor.heard += samples.size();
    cursor.spare = std::min(cursor.spare, written_ - cursor.position);
    if (cursor.heard < 3 * kBoardSoundRate) return;
    if (cursor.spare > kMostInHand) cursor.position += cursor.spare - kInHand / 2;
    cursor.heard = 0;
    cursor.spare = UINT64_MAX;
}

}  // namespace platform::board
