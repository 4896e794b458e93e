// The lines of the sound card's mixer. Without a card they are kept in the program's memory, so
// that sliders and buttons behave.
#pragma once

#include <cstdint>
#include <functional>

namespace platform {

enum class MixerLineKind { kMaster, kWave, kMicrophone, kLineIn, kCd };

// For any thread.
class MixerLine {
 public:
    virtual ~MixerLine() = default;

    virtual uint32_t max_volume() const = 0;  // the least is 0
    virtual uint32_t volume() const = 0;      // of the first channel
    virtual void set_volume(uint32_t volume) = 0;
    virtual bool muted() const = 0;
    virtual void set_muted(bool muted) = 0;

    // To be called once. Until this line is deleted or its card is gone, `changed` is then called
    // on some thread whenever anybody has changed any line of the mixer. `changed` must not use any
    // MixerLine, because the mixer may be locked while it runs.
    virtual void watch(std::function<void()> changed) = 0;
};

// The caller owns the line. Null when the card has none of this kind. Programs look up this
// function by name in the library znsound, so that only programs with sound load the library.
extern "C" MixerLine* zn_open_mixer_line(MixerLineKind kind);

}  // namespace platform
