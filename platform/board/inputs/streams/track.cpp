#include "platform/board/inputs/streams/track.h"

extern "C" {
#include <libavutil/imgutils.h>
}

namespace platform::board {
namespace {

// Gives a decoder room for a picture, and counts it until nobody has the picture any more.
int get_counted_picture(AVCodecContext* decoder, AVFrame* frame, int flags) {
    const auto held = static_cast<std::shared_ptr<std::atomic<int64_t>>*>(decoder->opaque);
    const int64_t bytes = av_image_get_buffer_size(static_cast<AVPixelFormat>(frame->format),
                                                   frame->width, frame->height, 1);
    if (bytes < 0 || *held->get() + bytes > kMostBytes) return AVERROR(ENOMEM);
    if (const int error = avcodec_default_get_buffer2(decoder, frame, flags)) return error;

    // Goes when the frame's own buffers go, and then subtracts its bytes.
    struct Share {
        std::shared_ptr<std::atomic<int64_t>> held;
        int64_t bytes;
    };
    auto share = std::make_unique<Share>(*held, bytes);
    AVBufferRef*& mark = frame->buf[AV_NUM_DATA_POINTERS - 1];
    mark = av_buffer_create(
        reinterpret_cast<uint8_t*>(share.get()), sizeof(Share),
        [](void*, uint8_t* data) {
            const std::unique_ptr<Share> ended(reinterpret_cast<Share*>(data));
            *ended->held -= ended->bytes;
        },
        nullptr, 0);
    if (!mark) return AVERROR(ENOMEM);
    *share.release()->held += bytes;
    return 0;
}

}  // namespace

int Track::open(AVFormatContext* format, AVMediaType type) {
    const AVCodec* codec = nullptr;
    const int found = av_find_best_stream(format, type, -1, -1, &codec, 0);
    if (found < 0) return found;
    decoder.reset(avcodec_alloc_context3(codec));
    if (!decoder) return AVERROR(ENOMEM);
    const AVCodecParameters& sent = *format->streams[found]->codecpar;
    if (int64_t{sent.width} * sent.height > kMostPixels) return kTooLarge;
    int error = avcodec_parameters_to_context(decoder.get(), &sent);
    decoder->max_pixels = kMostPixels;
    if (type == AVMEDIA_TYPE_VIDEO) {
        decoder->opaque = &held;
        decoder->get_buffer2 = get_counted_picture;
    }
    if (error >= 0) error = avcodec_open2(decoder.get(), codec, nullptr);
    if (error >= 0) index = found, stream = format->streams[found];
    return error;
}

}  // namespace platform::board
