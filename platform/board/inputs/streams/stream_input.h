// An input that shows a stream: only the pictures that are looked at are scaled.
#pragma once

#include <tuple>

#include "platform/board/inputs/input.h"
#include "platform/board/inputs/streams/libav.h"
#include "platform/board/inputs/streams/stream.h"

namespace platform::board {

class StreamInput : public Input {
 public:
    explicit StreamInput(std::shared_ptr<const Stream> stream) : stream_(std::move(stream)) {}

    Picture look(SIZE size) override;
    SIZE scene() const override { return scene_; }
    bool is_awaited() const override { return stream_->is_awaited(); }
    bool has_shown() const override { return static_cast<bool>(last_); }
    void listen(std::span<uint8_t> samples) override { stream_->sound().read(cursor_, samples); }

 private:
    Picture scaled(const AVFrame& frame, SIZE size);

    const std::shared_ptr<const Stream> stream_;
    SoundRing::Cursor cursor_;
    std::weak_ptr<const AVFrame> seen_;  // what `last_` was made from
    Picture last_;
    SIZE scene_{16, 9};
    AvOwned<SwsContext> scaler_;
    // Width, height, format and full range of the frames, and the size that is wanted.
    std::tuple<int, int, int, bool, SIZE> scaler_for_;
};

}  // namespace platform::board
