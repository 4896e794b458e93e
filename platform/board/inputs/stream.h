// A camera, device or clip that is being read: a thread keeps its newest picture and last sound,
// and opens it again for as long as it takes. Inputs with the same address share one.
#pragma once

#include <atomic>
#include <chrono>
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

    // `trouble` hears why the source gives no pictures, once for each new reason.
    Stream(Source source, Notice trouble);
    // Its end may wait for a name server: ask several to stop, then join them.
    void ask_to_stop() { thread_.request_stop(); }
    bool has_ended() const { return ended_; }
    void join() { thread_.join(); }

    const Source& source() const { return source_; }
    // Null when none came for two seconds.
    std::shared_ptr<const AVFrame> newest() const;
    // True until the first picture or failure, for two seconds at most.
    bool is_starting() const;
    const SoundRing& sound() const { return sound_; }

 private:
    class Reading;

    void run(const std::stop_token& stop);
    void show(std::shared_ptr<const AVFrame> picture);

    const Source source_;
    const Notice trouble_;
    SoundRing sound_;
    mutable std::mutex mutex_;  // guards the next three
    std::shared_ptr<const AVFrame> newest_;
    Clock::time_point arrived_ = Clock::now();
    bool starting_ = true;
    std::atomic<bool> ended_ = false;
    std::jthread thread_;
};

}  // namespace platform::board
