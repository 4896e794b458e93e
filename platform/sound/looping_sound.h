// Sound output (link znsound): a buffer of two halves that plays round and round. Its owner fills
// the half that has just been played.
//
// It plays on ALSA's default device. Without a card, or when the card goes, it keeps time in
// silence. ZORVANE_SOUND names another ALSA device, or is "none", or the absolute path of a file to
// which all that is played is added in real time: 16 bits, two channels, the format's rate.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

#include "platform/kernel/objects.h"

namespace platform {

struct SoundFormat {
    int samples_per_second;
    int channels;  // 1 or 2
    int bits;      // 8, unsigned, or 16, signed

    size_t frame_bytes() const { return channels * bits / 8; }
    uint8_t silence() const { return bits == 8 ? 0x80 : 0; }
};

class LoopingSound {
 public:
    static constexpr int kFullLeft = -10000, kFullRight = 10000;

    // Filled with silence. Null for a format that is none, or halves that are no whole frames.
    // Halves of less than some 50 ms will stutter.
    static std::unique_ptr<LoopingSound> create(const SoundFormat& format, size_t half_bytes);
    ~LoopingSound();

    // From any thread. What `sound` lacks of a half becomes silence.
    void fill(int half, std::span<const uint8_t> sound);
    // Hundredths of a decibel by which the other side is softer.
    void set_pan(int pan) { pan_ = pan; }

    // For one thread at a time. Each play() starts at the beginning, with the events reset.
    void play();
    void stop();

    // The offset in the buffer of what is being heard, in steps of 10 ms.
    size_t play_cursor() const;
    // Signalled, for one waiter, each time the cursor has left that half.
    ObjectHandle half_played(int half) const { return half_played_[half]; }

 private:
    LoopingSound(const SoundFormat& format, size_t half_bytes);
    void run();
    std::vector<int16_t> take(int64_t first_frame, int64_t frames) const;
    void move_cursor(int64_t heard);

    const SoundFormat format_;
    const int64_t half_frames_;
    const ObjectHandle half_played_[2];
    std::atomic<int> pan_ = 0;
    std::atomic<bool> stopping_ = false;
    std::atomic<int64_t> heard_ = 0;  // frames since play()
    mutable std::mutex mutex_;        // guards buffer_
    std::vector<uint8_t> buffer_;
    std::thread thread_;
};

}  // namespace platform
