#include "platform/board/inputs/streams/stream_input.h"

#include <algorithm>

extern "C" {
#include <libavutil/opt.h>
}

namespace platform::board {
namespace {

// Brings the colours of high definition (BT.709) to those that the suite records (BT.601). At O3,
// the compiler converts many samples at once, which takes a fifth of the time.
[[gnu::optimize("O3")]] void to_standard_colours(const Picture& picture) {
    constexpr int kMiddle = 128, kHalf = 512, kShift = 10;  // factors are 1024ths
    const auto [width, height] = picture.plane_size(1);
    uint8_t *u = picture.plane(1), *v = picture.plane(2);
    for (int row = 0; row < height; ++row) {
        uint8_t* const upper = picture.plane(0) + 4 * row * width;
        uint8_t* const lower = upper + 2 * width;
        for (int x = 0; x < width; ++x, ++u, ++v) {
            const int blue = *u - kMiddle, red = *v - kMiddle;
            const int light = (102 * blue + 196 * red + kHalf) >> kShift;
            for (uint8_t* y : {upper + 2 * x, upper + 2 * x + 1, lower + 2 * x, lower + 2 * x + 1})
                *y = std::clamp(*y + light, 0, 255);
            *u = std::clamp(((1014 * blue - 113 * red + kHalf) >> kShift) + kMiddle, 0, 255);
            *v = std::clamp(((1007 * red - 74 * blue + kHalf) >> kShift) + kMiddle, 0, 255);
        }
    }
}

// Whether the picture can be used as it is, neither scaled nor converted. This is so for some
// capture cards, and for some cameras whose second stream has just the size that is recorded.
bool is_ready(const AVFrame& frame, SIZE size) {
    return SIZE{frame.width, frame.height} == size && frame.format == AV_PIX_FMT_YUV420P &&
           frame.color_range != AVCOL_RANGE_JPEG && frame.colorspace != AVCOL_SPC_BT709;
}

// The shape of the picture. Its pixels are square unless the frame says otherwise.
SIZE scene_of(const AVFrame& frame) {
    const AVRational pixel = frame.sample_aspect_ratio;
    const bool told = pixel.num > 0 && pixel.den > 0;
    SIZE scene;
    av_reduce(&scene.cx, &scene.cy, int64_t{frame.width} * (told ? pixel.num : 1),
              int64_t{frame.height} * (told ? pixel.den : 1), INT16_MAX);
    return scene;
}

Picture as_it_is(const std::shared_ptr<const AVFrame>& frame) {
    const auto& data = frame->data;
    const auto& steps = frame->linesize;
    return Picture({frame->width, frame->height}, {data[0], data[1], data[2]},
                   {steps[0], steps[1], steps[2]}, frame);
}

}  // namespace

Picture StreamInput::look(SIZE size) {
    const std::shared_ptr<const AVFrame> frame = stream_->newest();
    if (!frame) return {};
    if (frame != seen_.lock() || last_.size() != size)
        last_ = is_ready(*frame, size) ? as_it_is(frame) : scaled(*frame, size);
    seen_ = frame;
    scene_ = scene_of(*frame);
    return last_;
}

Picture StreamInput::scaled(const AVFrame& frame, SIZE size) {
    const bool full_range = frame.color_range == AVCOL_RANGE_JPEG;
    const std::tuple wanted(frame.width, frame.height, frame.format, full_range, size);
    if (!scaler_ || scaler_for_ != wanted) {
        scaler_for_ = wanted;
        scaler_.reset(sws_alloc_context());
        if (!scaler_) return {};
        const std::pair<const char*, int> options[] = {{"srcw", frame.width},
                                                       {"srch", frame.height},
                                                       {"src_format", frame.format},
                                                       {"src_range", full_range},
                                                       {"dstw", size.cx},
                                                       {"dsth", size.cy},
                                                       {"dst_format", AV_PIX_FMT_YUV420P},
                                                       {"sws_flags", SWS_BILINEAR}};
        for (const auto& [name, value] : options) av_opt_set_int(scaler_.get(), name, value, 0);
        if (sws_init_context(scaler_.get(), nullptr, nullptr) < 0) {
            scaler_.reset();
            return {};
        }
    }
    const Picture picture(size);
    uint8_t* const planes[4] = {picture.plane(0), picture.plane(1), picture.plane(2)};
    const int steps[4] = {size.cx, size.cx / 2, size.cx / 2};
    const int rows =
        sws_scale(scaler_.get(), frame.data, frame.linesize, 0, frame.height, planes, steps);
    if (rows != size.cy) return {};
    if (frame.colorspace == AVCOL_SPC_BT709) to_standard_colours(picture);
    return picture;
}

}  // namespace platform::board
