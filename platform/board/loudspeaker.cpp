#include "platform/board/loudspeaker.h"

#include <utility>

namespace platform::board {
namespace {

constexpr SoundFormat kFormat{kBoardSoundRate, 1, 8};
// Half of the output's buffer, in samples: as long as several blocks of sound. So while one half
// plays, hear() is called at least once, and fills the other.
constexpr size_t kHalf = kBoardSoundRate / 8;

}  // namespace

void Loudspeaker::choose(int input) {
    std::unique_ptr<LoopingSound> output;
    {
        const std::lock_guard lock(mutex_);
        output_.swap(output);
    }
    // Ends the old output before the new one is made, because many cards play only one sound at a
    // time. This waits for the card, so it is done outside the lock.
    output.reset();
    if (input >= 0) output = LoopingSound::create(kFormat, kHalf);
    if (output) output->play();
    const std::lock_guard lock(mutex_);
    input_ = input;
    output_.swap(output);
    playing_half_ = 0;
}

void Loudspeaker::hear(int input, std::span<const uint8_t> samples) {
    const std::lock_guard lock(mutex_);
    if (input != input_ || !output_) return;
    ring_.write(samples);
    const int half = output_->play_cursor() / kHalf;
    if (std::exchange(playing_half_, half) == half) return;
    std::vector<uint8_t> next(kHalf, kFormat.silence());
    ring_.read(cursor_, next);
    output_->fill(1 - half, next);
}

bool Loudspeaker::is_playing() {
    const std::lock_guard lock(mutex_);
    return output_ != nullptr;
}

}  // namespace platform::board
