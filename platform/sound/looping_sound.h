// Sound output (library znsound): a buffer of some blocks, two or more, that plays round and round.
// Its owner fills each block once it has been played.
//
// It plays on ALSA's default device. Without a card, or when the card goes, it keeps time in
// silence. ZORVANE_SOUND names another ALSA device, or is "none", or the absolute path of a file to
// which all that is played is added in real time: 16 bits, two channels, the format's rate.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

#include "platform/kernel/objects.h"

namespace platform {

class SoundSink;

struct SoundFormat {
    int samples_per_second;
    int channels;  // 1 or 2
    int bits;      // 8, unsigned, or 16, signed

    bool is_valid() const;
    size_t frame_bytes() const { return channels * bits / 8; }
    uint8_t silence() const { return bits == 8 ? 0x80 : 0; }
};

class LoopingSound {
 public:
    static constexpr int kFullLeft = -10000, kFullRight = 10000, kSilent = -10000;

    // False for a format that is not valid, and when the card does not open.
    static bool can_play(const SoundFormat& format);

    // Filled with silence. Null for a format that is not valid, or blocks that are no whole frames.
    //
    // The owner may wait for block_played(). With two blocks, each should then last at least 50 ms,
    // otherwise the sound stutters. Or he gives the function `played`, which is called on the
    // sound's own thread in place of the event. What it fills is heard in order, however busy the
    // PC is. `played` must not stop the sound.
    static std::unique_ptr<LoopingSound> create(const SoundFormat& format, size_t block_bytes,
                                                int blocks = 2,
                                                std::function<void(int block)> played = {});
    ~LoopingSound();

    // Any thread may call it. What `sound` lacks of a block becomes silence.
    void fill(int block, std::span<const uint8_t> sound);
    // Both are in hundredths of a decibel. The pan makes the other side softer, and a volume below
    // 0 makes both sides softer.
    void set_pan(int pan) { pan_ = pan; }
    void set_volume(int volume) { volume_ = volume; }

    // For one thread at a time. Each play() starts at the beginning, with the events reset. False
    // when the card does not open: time passes all the same, in silence. False also when the system
    // has no thread for it: then no time passes.
    bool play();
    void stop();

    // The offset in the buffer, in bytes, of what is being heard. It moves every 10 ms, or every
    // 40 ms with `played`.
    size_t play_cursor() const;
    // Signalled, for one waiter, each time the cursor has left that block.
    ObjectHandle block_played(int block) const { return events_[block]; }

 private:
    LoopingSound(const SoundFormat& format, size_t block_bytes, int blocks,
                 std::function<void(int block)> played);
    void run(std::unique_ptr<SoundSink> sink);
    std::vector<int16_t> take(int64_t first_frame, int64_t frames) const;
    void move_cursor(int64_t heard);

    const SoundFormat format_;
    const int64_t block_frames_;
    const int blocks_;
    const std::function<void(int block)> played_;
    const int64_t most_ahead_;  // frames that the card may have and that are not heard yet
    std::vector<ObjectHandle> events_;
    std::atomic<int> pan_ = 0, volume_ = 0;
    std::atomic<bool> stopping_ = false;
    std::atomic<int64_t> heard_ = 0;  // frames since play()
    mutable std::mutex mutex_;        // guards buffer_
    std::vector<uint8_t> buffer_;
    std::thread thread_;
};

}  // namespace platform
