#include "codecs/record_enc/record_encoder.h"

extern "C" {
#include <libavcodec/avcodec.h>
}

#include <algorithm>
#include <cstring>

namespace zn {

const CodecIdentity kIdentity = {
    {0x9067A0DA, 0x18B7, 0x45FF, {0xB7, 0x41, 0x84, 0xE2, 0x89, 0xA2, 0x3C, 0x40}},
    {0x16799A0D, 0x42F9, 0x4271, {0x89, 0x6C, 0x74, 0x54, 0xD2, 0xC2, 0x01, 0xB8}},
    u"record encoder",
    u"record codec encoder",
};

std::unique_ptr<Codec> make_codec() { return std::make_unique<RecordEncoder>(); }

namespace {

constexpr int kCoarsest = 31;

}  // namespace

RecordEncoder::RecordEncoder() { SetDefVal(kQuality, 90); }

int RecordEncoder::Create(uint16_t resolution) {
    if (!EncoderPlugin::Create(resolution)) return 0;
    if (width() > 0 && open()) return 1;
    Destroy();
    return 0;
}

int RecordEncoder::Destroy() {
    close();
    return EncoderPlugin::Destroy();
}

bool RecordEncoder::open() {
    const AVCodec* const codec = avcodec_find_encoder(AV_CODEC_ID_MPEG4);
    context_ = avcodec_alloc_context3(codec);
    frame_ = av_frame_alloc();
    packet_ = av_packet_alloc();
    if (!codec || !context_ || !frame_ || !packet_) return false;

    frame_->format = context_->pix_fmt = AV_PIX_FMT_YUV420P;
    frame_->width = context_->width = width();
    frame_->height = context_->height = height();
    frame_->pts = 0;
    context_->time_base = {1, 25};  // nobody reads these times; they only have to rise
    context_->sample_aspect_ratio = {1, 1};
    context_->thread_count = 1;
    context_->max_b_frames = 0;
    context_->gop_size = 600;  // the most that there is: the recorder says where key frames belong
    // No user data, and each picture has the quality that it asks for.
    context_->flags = AV_CODEC_FLAG_BITEXACT | AV_CODEC_FLAG_QSCALE;
    key_next_ = true;
    return avcodec_open2(context_, codec, nullptr) == 0;
}

void RecordEncoder::close() {
    av_packet_free(&packet_);
    av_frame_free(&frame_);
    avcodec_free_context(&context_);
}

int RecordEncoder::Encode(const uint8_t* source, uint8_t* out, int key) {
    if (!context_ || !source || !out || !take(source)) return -1;
    const int room = width() * height() * 3 / 2 - 16;
    for (int step = quantiser(); encode(step, key || key_next_);
         step = std::min(2 * step, kCoarsest)) {
        key_next_ = packet_->size >= room;
        if (!key_next_) {
            std::memcpy(out, packet_->data, packet_->size);
            frame_type_ = packet_->flags & AV_PKT_FLAG_KEY ? 1 : 2;
            return packet_->size;
        }
        if (step == kCoarsest) break;
    }
    key_next_ = true;
    return -1;
}

// Lent, not copied: without B-pictures libavcodec has done with a picture when its code is there.
bool RecordEncoder::take(const uint8_t* source) {
    uint8_t* plane = const_cast<uint8_t*>(source);
    av_buffer_unref(&frame_->buf[0]);
    frame_->buf[0] = av_buffer_create(
        plane, width() * height() * 3 / 2, [](void*, uint8_t*) {}, nullptr,
        AV_BUFFER_FLAG_READONLY);
    for (const int i : {0, 2, 1}) {
        frame_->data[i] = plane;
        frame_->linesize[i] = i ? width() / 2 : width();
        plane += frame_->linesize[i] * (i ? height() / 2 : height());
    }
    return frame_->buf[0] != nullptr;
}

// Leaves the code in the packet.
bool RecordEncoder::encode(int quantiser, bool key) {
    frame_->quality = quantiser * FF_QP2LAMBDA;
    frame_->pict_type = key ? AV_PICTURE_TYPE_I : AV_PICTURE_TYPE_NONE;
    ++frame_->pts;
    av_packet_unref(packet_);
    return avcodec_send_frame(context_, frame_) == 0 &&
           avcodec_receive_packet(context_, packet_) == 0;
}

// From percent to the quantiser: 96 is 3, 70 is 12.
int RecordEncoder::quantiser() const {
    int quality = 0;
    GetVal(kQuality, quality);
    return std::clamp(2 + (100 - quality) / 3, 2, kCoarsest);
}

}  // namespace zn
