#include "platform/board/inputs/stream_input.h"

extern "C" {
#include <libavutil/opt.h>
}

namespace platform::board {

Picture StreamInput::look(SIZE size) {
    const std::shared_ptr<const AVFrame> frame = stream_->newest();
    if (!frame) return {};
    if (frame != seen_.lock() || last_.size() != size) last_ = scaled(*frame, size);
    seen_ = frame;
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
    return rows == size.cy ? picture : Picture();
}

}  // namespace platform::board
