// For this folder alone: which device the sound goes to, and the way there.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace platform {

// ALSA's name for it; "" when no card is to be used.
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

// Null when there is no card.
std::unique_ptr<SoundSink> open_card(int rate, int latency_ms);
// Takes sound as fast as a card would, and adds it to the file if one is named.
std::unique_ptr<SoundSink> open_timekeeper(int rate);

}  // namespace platform
