// Only for this folder: which devices sound goes to and comes from, and the way there.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "platform/sound/looping_sound.h"

namespace platform {

// ALSA's name for the device that plays; "" when no card is to be used.
std::string alsa_device();

// Takes frames of two 16-bit channels.
class SoundSink {
 public:
    virtual ~SoundSink() = default;
    // Waits until the device has room for them. False when it is gone, or takes nothing any more.
    virtual bool write(std::span<const int16_t> samples) = 0;
    // Frames that were written and are not heard yet.
    virtual int64_t delay() = 0;
};

// Null when no card is to be used, or when it does not open.
std::unique_ptr<SoundSink> open_card(int rate, int latency_ms);
// Takes sound as fast as a card would. If ZORVANE_SOUND names a file, appends the sound to it.
std::unique_ptr<SoundSink> open_timekeeper(int rate);

// Gives 16-bit samples, with the channels of the format for which it was opened.
class SoundSource {
 public:
    virtual ~SoundSource() = default;
    // Waits until all `samples` are filled. False when the device is gone, or gives nothing any
    // more.
    virtual bool read(std::span<int16_t> samples) = 0;
};

// Opens the microphone for a reader who takes `block` frames at a time and may be `blocks` blocks
// late. Null when it does not open.
std::unique_ptr<SoundSource> open_source(const SoundFormat& format, int block, int blocks);
std::unique_ptr<SoundSource> open_silence(const SoundFormat& format);

}  // namespace platform
