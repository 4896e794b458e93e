// Plays one sound input on the recorder's own PC.
#pragma once

#include "platform/board/inputs/sound_ring.h"
#include "platform/sound/looping_sound.h"

namespace platform::board {

class Loudspeaker {
 public:
    // Chooses the input that is played; -1: none. Waits for the sound card, so the thread that
    // captures must not call it.
    void choose(int input);
    // Every block of every input passes here. Never waits for the card.
    void hear(int input, std::span<const uint8_t> samples);
    bool is_playing();

 private:
    SoundRing ring_;
    std::mutex mutex_;  // guards the rest
    int input_ = -1;
    std::unique_ptr<LoopingSound> output_;
    SoundRing::Cursor cursor_;
    int playing_half_ = 0;
};

}  // namespace platform::board
