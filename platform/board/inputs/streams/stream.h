// A camera, device or clip that is being read: a thread keeps its newest picture and last sound.
// After a failure, the thread tries to open it again until that works. Inputs with the same address
// share one Stream.
#pragma once

#include <atomic>
#include <chrono>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

#include "platform/board/inputs/sound_ring.h"
#include "platform/board/inputs/source.h"

struct AVFrame;

namespace platform::board {

class Stream {
 public:
    using Clock = std::chrono::steady_clock;

    // Calls `trouble` with the reason why the source gives no pictures, once for each new reason.
    // Also calls it when this PC is too slow to decode all pictures, at most once an hour.
    Stream(Source source, Notice trouble);
    // To be called once. False when there is no thread for it.
    [[nodiscard]] bool start();
    // The thread may wait for its camera before it ends. To end several streams, ask all of them to
    // stop before joining the first, so that they wait at the same time.
    void ask_to_stop() { thread_.request_stop(); }
    bool has_ended() const { return ended_; }
    void join() { thread_.join(); }

    const Source& source() const { return source_; }
    // Null without a signal: when no picture came for two seconds, or for longer if the camera
    // sends pictures more seldom.
    std::shared_ptr<const AVFrame> newest() const;
    // True while a missing picture does not mean a lost signal yet: for two seconds after the
    // start, and for two seconds after a network camera has sent a picture, because a slow PC may
    // still be decoding it. False after a failure.
    bool is_awaited() const;
    const SoundRing& sound() const { return sound_; }

 private:
    class Reading;

    void run(const std::stop_token& stop);
    void hear();  // notes that the camera sends
    // Shows the picture from the time `from` until the next one, or for as long as `patience`.
    void show(std::shared_ptr<const AVFrame> picture, Clock::time_point from,
              Clock::duration patience);
    void leave_out();  // notes that this PC is too slow for a picture

    const Source source_;
    const Notice trouble_;
    SoundRing sound_;
    struct Shown {
        std::shared_ptr<const AVFrame> picture;
        Clock::time_point from, until;
    };
    mutable std::mutex mutex_;  // guards the next two
    // The picture to show now, and after it those that are due later.
    mutable std::deque<Shown> shown_;
    Clock::time_point awaited_until_ = Clock::now() + std::chrono::seconds(2);
    // Nobody is told of a slow PC in the first seconds, because a start is always a rush.
    Clock::time_point tell_slow_ = Clock::now() + std::chrono::seconds(10);
    std::atomic<bool> ended_ = false;
    // Whether the source is a live camera's HLS play list. Only `thread_` uses this.
    bool is_live_list_ = false;
    std::jthread thread_;
};

}  // namespace platform::board
