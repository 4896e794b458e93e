// Sound input (library znsound): whole blocks, one after the other.
//
// They come from ALSA's default device. When it goes, silence follows at the same pace.
// ZORVANE_MICROPHONE names another ALSA device, or is "none", which is silent, or the absolute path
// of a file with 16-bit samples of the format's rate and channels. It is heard once, in real time.
#pragma once

#include "platform/sound/looping_sound.h"

namespace platform {

class SoundSource;

class Microphone {
 public:
    // Null for a format that is not valid, and when the device does not open. Sound is taken from
    // the first read on. A reader may lose sound when he is late by more than `blocks` blocks or
    // `blocks` * 0.1 s, whichever is less.
    static std::unique_ptr<Microphone> open(const SoundFormat& format, size_t block_bytes,
                                            int blocks);
    ~Microphone();

    // Waits until the block is full. False after cancel(), or when the block is no whole number of
    // frames.
    bool read(std::span<uint8_t> block);
    // Ends reads for good, from any thread.
    void cancel() { cancelled_ = true; }

 private:
    Microphone(const SoundFormat& format, std::unique_ptr<SoundSource> source);

    const SoundFormat format_;
    std::unique_ptr<SoundSource> source_;
    std::vector<int16_t> samples_;
    std::atomic<bool> cancelled_ = false;
};

}  // namespace platform
