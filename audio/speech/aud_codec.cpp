/*
 * Encodes and decodes G.723.1 speech with libavcodec, one 30 ms frame at a time. The Init methods
 * build a Coder, which owns the library's context, packet and frame for one direction; the Data
 * methods cut their input into frames and hand these over one by one. Output is cleared before
 * each frame, and a Coder writes to it only on success, so a failed frame stays zero and the call
 * still reports success. Without a successful Init, the Data methods refuse to work.
 */
#include "audio/speech/aud_codec.h"

#include <cstring>

extern "C" {
#include <libavcodec/avcodec.h>
}

namespace zn {
namespace {

constexpr int kSamples = kPcmFrameBytes / 2;

// The frames of each type. The lowest two bits of a frame's first byte are its type's mark.
// DecodeData checks the mark, because the decoder would take only a part of a frame of another
// type, keep the rest, and then refuse the next frame.
constexpr struct FrameKind {
    // The type is the index into the table, so the empty first entry only fills the place of type
    // 0.
    int bytes;
    int mark;
} kFrameKinds[] = {{}, {20, 1}, {24, 0}};

bool is_known(int type) { return type == 1 || type == 2; }

}  // namespace

class CAudCodec::Coder {
 public:
    // Returns null when an allocation or the opening fails. The destructor then frees whatever was
    // allocated, as the library's free functions accept null pointers.
    static std::unique_ptr<Coder> create(const AVCodec* codec) {
        std::unique_ptr<Coder> coder(new Coder(codec));
        AVCodecContext* const context = coder->context_;
        if (!context || !coder->packet_ || !coder->frame_) return nullptr;
        context->sample_rate = 8000;
        context->ch_layout = AV_CHANNEL_LAYOUT_MONO;
        context->sample_fmt = AV_SAMPLE_FMT_S16;
        // 6300 bits a second make 189 bits in 30 ms, which take up 24 bytes, the frame size of
        // type 2.
        context->bit_rate = 6300;
        return avcodec_open2(context, codec, nullptr) == 0 ? std::move(coder) : nullptr;
    }

    ~Coder() {
        avcodec_free_context(&context_);
        av_packet_free(&packet_);
        av_frame_free(&frame_);
    }

    void encode(const char* pcm, char* out, int bytes) {
        av_frame_unref(frame_);
        frame_->nb_samples = kSamples;
        frame_->format = context_->sample_fmt;
        frame_->ch_layout = context_->ch_layout;
        // The library works out the buffer's size from the sample count, format and layout, so
        // these must be set first.
        if (av_frame_get_buffer(frame_, 0) < 0) return;
        memcpy(frame_->data[0], pcm, kPcmFrameBytes);
        if (avcodec_send_frame(context_, frame_) == 0 &&
            avcodec_receive_packet(context_, packet_) == 0 && packet_->size == bytes) {
            memcpy(out, packet_->data, bytes);
        }
    }

    void decode(const char* in, char* pcm, int bytes) {
        av_packet_unref(packet_);
        // The input is copied into a packet of the library's own, because its decoders need spare
        // bytes behind the data, which av_new_packet provides.
        if (av_new_packet(packet_, bytes) < 0) return;
        memcpy(packet_->data, in, bytes);
        if (avcodec_send_packet(context_, packet_) == 0 &&
            avcodec_receive_frame(context_, frame_) == 0 && frame_->nb_samples == kSamples) {
            memcpy(pcm, frame_->data[0], kPcmFrameBytes);
        }
    }

 private:
    explicit Coder(const AVCodec* codec)
        : context_(avcodec_alloc_context3(codec)),
          packet_(av_packet_alloc()),
          frame_(av_frame_alloc()) {}

    AVCodecContext* context_;
    AVPacket* packet_;
    AVFrame* frame_;
};

CAudCodec::CAudCodec(int type) : type_(type) {}
// Defined here and not in the header, because destroying the pointers needs the complete Coder.
CAudCodec::~CAudCodec() = default;

int32_t CAudCodec::EncodeInit(int) {
    // Replaces an earlier encoder together with the state it kept. On failure none is left, and
    // EncodeData refuses to work.
    const AVCodec* const codec = type_ == 2 ? avcodec_find_encoder(AV_CODEC_ID_G723_1) : nullptr;
    encoder_ = codec ? Coder::create(codec) : nullptr;
    return encoder_ ? kAudCodecDone : kAudCodecNoCoder;
}

int32_t CAudCodec::DecodeInit(int) {
    const AVCodec* const codec =
        is_known(type_) ? avcodec_find_decoder(AV_CODEC_ID_G723_1) : nullptr;
    decoder_ = codec ? Coder::create(codec) : nullptr;
    return decoder_ ? kAudCodecDone : kAudCodecNoCoder;
}

int32_t CAudCodec::EncodeExit() {
    encoder_.reset();
    return kAudCodecDone;
}

int32_t CAudCodec::DecodeExit() {
    decoder_.reset();
    return kAudCodecDone;
}

int32_t CAudCodec::EncodeData(const char* pcm, char* out, int32_t pcm_bytes) {
    if (!encoder_) return kAudCodecNotInitialised;
    // A coder exists only for types 1 and 2, so the check above also keeps this index within the
    // table.
    const int bytes = kFrameKinds[type_].bytes;
    for (int32_t i = 0; i < pcm_bytes / kPcmFrameBytes; ++i, pcm += kPcmFrameBytes, out += bytes) {
        memset(out, 0, bytes);
        encoder_->encode(pcm, out, bytes);
    }
    return kAudCodecDone;
}

int32_t CAudCodec::DecodeData(const char* in, char* pcm, int32_t in_bytes) {
    if (!decoder_) return kAudCodecNotInitialised;
    const auto [bytes, mark] = kFrameKinds[type_];
    for (int32_t i = 0; i < in_bytes / bytes; ++i, in += bytes, pcm += kPcmFrameBytes) {
        memset(pcm, 0, kPcmFrameBytes);
        // A frame with the wrong mark never reaches the decoder, and its 30 ms stay silent. For
        // type 1, a first byte of 5 passes, since 5 & 3 is 1.
        if ((*in & 3) == mark) decoder_->decode(in, pcm, bytes);
    }
    return kAudCodecDone;
}

}  // namespace zn
