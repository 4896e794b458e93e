#include "codecs/testing/library_codec.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavutil/opt.h>
}

#include <algorithm>
#include <iterator>
#include <stdexcept>

namespace zntest {

namespace {

void check(bool fine, const char* what) {
    if (!fine) throw std::runtime_error(what);
}

// Where the planes Y, U and V begin in a picture, which has them in the order Y, V, U.
struct Planes {
    const int rows[3], columns[3], offsets[3];
    Planes(int width, int height)
        : rows{height, height / 2, height / 2},
          columns{width, width / 2, width / 2},
          offsets{0, width * height * 5 / 4, width * height} {}
};

}  // namespace

LibraryCodec::LibraryCodec(Kind kind, int width, int height, const Options& options)
    : frame_(av_frame_alloc()), packet_(av_packet_alloc()) {
    const AVCodec* codec = kind == kEncoder ? avcodec_find_encoder(AV_CODEC_ID_MPEG4)
                                            : avcodec_find_decoder(AV_CODEC_ID_MPEG4);
    context_ = avcodec_alloc_context3(codec);
    context_->width = frame_->width = width;
    context_->height = frame_->height = height;
    context_->pix_fmt = AV_PIX_FMT_YUV420P;
    frame_->format = AV_PIX_FMT_YUV420P;
    frame_->pts = 0;
    context_->time_base = {1, 25};
    context_->sample_aspect_ratio = {1, 1};
    context_->thread_count = 1;
    context_->flags = AV_CODEC_FLAG_BITEXACT;
    for (const auto& [name, value] : options)
        check(av_opt_set(context_, name.c_str(), value.c_str(), AV_OPT_SEARCH_CHILDREN) >= 0,
              name.c_str());
    check(avcodec_open2(context_, codec, nullptr) >= 0, "no MPEG-4 in libavcodec");
    if (kind == kEncoder) check(av_frame_get_buffer(frame_, 0) >= 0, "no memory");
}

LibraryCodec::~LibraryCodec() {
    av_packet_free(&packet_);
    av_frame_free(&frame_);
    avcodec_free_context(&context_);
}

std::vector<std::vector<uint8_t>> LibraryCodec::encode(const Picture* picture, bool key) {
    if (picture) take(*picture);
    frame_->quality = context_->global_quality;
    frame_->pict_type = key ? AV_PICTURE_TYPE_I : AV_PICTURE_TYPE_NONE;
    check(avcodec_send_frame(context_, picture ? frame_ : nullptr) >= 0, "encoding");
    std::vector<std::vector<uint8_t>> blocks;
    while (avcodec_receive_packet(context_, packet_) >= 0) {
        blocks.emplace_back(packet_->data, packet_->data + packet_->size);
        av_packet_unref(packet_);
    }
    return blocks;
}

void LibraryCodec::take(const Picture& picture) {
    check(av_frame_make_writable(frame_) >= 0, "no memory");
    const Planes planes(frame_->width, frame_->height);
    for (int i = 0; i < 3; ++i)
        for (int y = 0; y < planes.rows[i]; ++y)
            std::copy_n(&picture[planes.offsets[i] + y * planes.columns[i]], planes.columns[i],
                        frame_->data[i] + y * frame_->linesize[i]);
    ++frame_->pts;
}

const AVFrame* LibraryCodec::decode(const std::vector<uint8_t>* block) {
    if (block) {
        packet_->data = const_cast<uint8_t*>(block->data());
        packet_->size = static_cast<int>(block->size());
    }
    avcodec_send_packet(context_, block ? packet_ : nullptr);
    return avcodec_receive_frame(context_, frame_) >= 0 ? frame_ : nullptr;
}

std::vector<std::vector<uint8_t>> encode_scene(int width, int height, int count,
                                               const Options& options) {
    LibraryCodec encoder(LibraryCodec::kEncoder, width, height, options);
    const Scene scene(width, height);
    std::vector<std::vector<uint8_t>> stream;
    const auto add = [&](std::vector<std::vector<uint8_t>> blocks) {
        std::move(blocks.begin(), blocks.end(), std::back_inserter(stream));
    };
    for (int i = 0; i < count; ++i) {
        const Picture picture = scene.picture(i);
        add(encoder.encode(&picture));
    }
    add(encoder.encode(nullptr));
    return stream;
}

Picture to_picture(const AVFrame& frame) {
    Picture picture(frame.width * frame.height * 3 / 2);
    const Planes planes(frame.width, frame.height);
    for (int i = 0; i < 3; ++i)
        for (int y = 0; y < planes.rows[i]; ++y)
            std::copy_n(frame.data[i] + y * frame.linesize[i], planes.columns[i],
                        &picture[planes.offsets[i] + y * planes.columns[i]]);
    return picture;
}

}  // namespace zntest
