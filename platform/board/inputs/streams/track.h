// The pictures or the sound of an open source, and what decodes them.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "platform/board/inputs/streams/libav.h"

namespace platform::board {

// The largest picture that is decoded, which is more than any camera sends. Cameras are on the
// network, and a small packet could hold a picture that takes gigabytes.
constexpr int64_t kMostPixels = 8192 * 8192;
// The most bytes for all pictures of one decoder that are still in use. Also the most that the
// decoding library may allocate in one piece.
constexpr int64_t kMostBytes = 300 << 20;
constexpr int kTooLarge = AVERROR(EMSGSIZE);

struct Track {
    int index = -1;
    AVStream* stream = nullptr;  // stays valid when the source announces more streams
    std::shared_ptr<std::atomic<int64_t>> held = std::make_shared<std::atomic<int64_t>>(0);
    AvOwned<AVCodecContext> decoder;
    AvOwned<AVFrame> next;  // the decoder has not filled it yet

    // Chooses the best stream of this type and opens its decoder. Returns a negative error on
    // failure.
    int open(AVFormatContext* format, AVMediaType type);

    // Calls `take` with each frame that the packet completes. Skips a damaged packet. Null gives
    // what the decoder still holds.
    template <typename Take>
    void decode(const AVPacket* packet, Take take) {
        avcodec_send_packet(decoder.get(), packet);
        for (;; take(std::move(next))) {
            if (!next) next.reset(av_frame_alloc());
            if (!next || avcodec_receive_frame(decoder.get(), next.get()) < 0) return;
        }
    }
};

}  // namespace platform::board
