// The decoder object of the plug-ins that read MPEG-4.
#pragma once

#include <new>
#include <optional>
#include <utility>
#include <vector>

#include "codecs/mpeg4core/mpeg4_core.h"
#include "codecs/plugin/codec_plugin.h"
#include "media/base/video_formats.h"

namespace zn {

class Mpeg4Decoder : public DecoderPlugin {
 public:
    // Which picture GetOutput gives: the one whose turn it is to be shown, or the one that was
    // decoded last.
    enum Order { kAsShown, kAsSent };
    explicit Mpeg4Decoder(Order order) : order_(order) { SetDefVal(kPixelFormat, kDecodedYvu); }

    // `resolution` tells the size; when the size changes, a new stream begins. Sets the shape bits
    // of `resolution` to what the stream says.
    int Decode(const uint8_t* data, int32_t length, uint16_t* resolution, uint8_t**) override {
        if (!data || length <= 0 || !resolution) return 0;
        const SIZE size = frame_size(*resolution);
        if (size.cx <= 0 || size.cy <= 0) return 0;
        try {
            if (!core_ || size != size_) begin(size);
            if (core_->decode(data, length) != mpeg4::Refusal::kNone) return 0;
        } catch (const std::bad_alloc&) {
            core_.reset();
            return 0;
        }
        is_new_ = true;
        const SIZE pixel = core_->layer().pixel;
        *resolution = with_shape(resolution_code(size), {size.cx * pixel.cx, size.cy * pixel.cy});
        return 1;
    }

    uint8_t* GetOutput(int32_t* size) override {
        // Copied only now: when a player seeks a time, nobody asks for the pictures on the way.
        if (core_ && std::exchange(is_new_, false)) {
            const mpeg4::Picture& picture = order_ == kAsShown ? core_->shown() : core_->decoded();
            picture.copy_to(output_.data(), size_.cx, size_.cy);
        }
        int format = kDecodedYvu;
        GetVal(kPixelFormat, format);
        const int length =
            core_ ? vdf_calc_size(resolution_code(size_), static_cast<uint16_t>(format)) : 0;
        // The picture is planar 4:2:0 whatever the format. Callers may copy `size` bytes, so the
        // output is at least as long as the format says.
        if (output_.size() < static_cast<size_t>(length)) output_.resize(length);
        if (size) *size = length;
        return output_.empty() ? nullptr : output_.data();
    }

 private:
    void begin(SIZE size) {
        output_.resize(size.cx * size.cy * 3 / 2);
        core_.emplace(size.cx, size.cy);
        size_ = size;
    }

    const Order order_;
    SIZE size_{};
    std::optional<mpeg4::Mpeg4Core> core_;
    std::vector<uint8_t> output_;
    bool is_new_ = false;  // the core's picture is not in the output yet
};

}  // namespace zn
