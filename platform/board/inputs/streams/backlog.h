// Pictures that a camera has sent and that wait to be decoded. They are decoded on a thread of
// their own, because the thread that reads from the network must not wait: what it doesn't read in
// time is lost, or comes later and later.
#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <stop_token>

#include "platform/board/inputs/streams/libav.h"

namespace platform::board {

class Backlog {
 public:
    struct Picture {
        AvOwned<AVPacket> packet;  // null after the last one, or when asked to stop
        std::chrono::steady_clock::time_point arrived;
    };

    // Takes over what the packet holds.
    void put(AVPacket& packet) {
        // More than any camera sends in a second. Pictures that wait longer are not decoded anyway
        // (see omissions.h).
        constexpr int kMostBytes = 64 << 20;
        const std::lock_guard lock(mutex_);
        Picture picture{AvOwned<AVPacket>(av_packet_alloc()), std::chrono::steady_clock::now()};
        if (!picture.packet || bytes_ + packet.size > kMostBytes) return av_packet_unref(&packet);
        av_packet_move_ref(picture.packet.get(), &packet);
        bytes_ += picture.packet->size;
        pictures_.push_back(std::move(picture));
        changed_.notify_one();
    }

    // No more will come.
    void end() {
        const std::lock_guard lock(mutex_);
        ended_ = true;
        changed_.notify_one();
    }

    // Waits for the next picture.
    Picture take(const std::stop_token& stop) {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, stop, [&] { return ended_ || !pictures_.empty(); });
        if (stop.stop_requested() || pictures_.empty()) return {};
        Picture picture = std::move(pictures_.front());
        pictures_.pop_front();
        bytes_ -= picture.packet->size;
        return picture;
    }

 private:
    std::mutex mutex_;  // guards the rest
    std::condition_variable_any changed_;
    std::deque<Picture> pictures_;
    int64_t bytes_ = 0;
    bool ended_ = false;
};

}  // namespace platform::board
