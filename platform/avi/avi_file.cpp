#include "platform/avi/avi_file.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "platform/files/file.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

namespace platform {
namespace {

constexpr AVRational kMillisecond{1, 1000};
constexpr int64_t kKeyFrameMs = 1000;
constexpr int kBufferSize = 256 << 10;
constexpr int kIndexBytesOfAChunk = 24;  // 16 in the old index and 8 in the new one
constexpr int kFinestStep = 2, kCoarsestStep = 31;

struct Free {
    void operator()(AVFormatContext* format) const { avformat_free_context(format); }
    void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(SwsContext* converter) const { sws_freeContext(converter); }
    void operator()(AVIOContext* io) const {
        av_free(io->buffer);
        avio_context_free(&io);
    }
};
template <class T>
using Owned = std::unique_ptr<T, Free>;

class Avi final : public AviFile {
 public:
    ~Avi() override { Finish(); }

    bool create(const char16_t* path, const AviFormat& format) {
        return packet_ && frame_ && open_encoder(format) && open_file(path) && add_pictures() &&
               add_sound(format) && (begun_ = avformat_write_header(muxer_.get(), nullptr) >= 0);
    }

    bool WriteAviFrame(const uint8_t* picture, int64_t position_ms) override;
    bool WriteAviAudio(std::span<const uint8_t> samples) override;
    int64_t size() const override {
        return avio_tell(io_.get()) + kIndexBytesOfAChunk * (last_position_ + 1 + sound_chunks_);
    }
    bool Finish() override;

 private:
    enum Stream { kPictures, kSound };

    bool open_encoder(const AviFormat& format);
    bool open_file(const char16_t* path);
    bool add_pictures();
    bool add_sound(const AviFormat& format);
    bool fill_frame(const uint8_t* picture);
    bool write_packet(Stream stream);
    template <class Byte>  // uint8_t, or const uint8_t since FFmpeg 7
    static int write_bytes(void* self, Byte* bytes, int size);
    static int64_t seek(void* self, int64_t offset, int whence);

    std::unique_ptr<File> file_;
    int64_t place_ = 0;
    Owned<AVIOContext> io_;
    Owned<AVFormatContext> muxer_;
    Owned<AVCodecContext> encoder_;
    Owned<SwsContext> converter_;
    Owned<AVFrame> frame_{av_frame_alloc()};
    Owned<AVPacket> packet_{av_packet_alloc()};
    bool begun_ = false;
    int64_t last_position_ = -1, next_key_frame_ = 0;
    int64_t samples_ = 0, sound_chunks_ = 0;
};

bool Avi::open_encoder(const AviFormat& format) {
    if (format.compressor < 0 || format.compressor >= std::ssize(kAviCompressors)) return false;
    const AviCompressor& compressor = kAviCompressors[format.compressor];
    const AVCodec* codec = avcodec_find_encoder_by_name(compressor.encoder);
    if (codec) encoder_.reset(avcodec_alloc_context3(codec));
    if (!encoder_) return false;
    const char* code = compressor.code;
    encoder_->codec_tag = MKTAG(code[0], code[1], code[2], code[3]);
    encoder_->width = frame_->width = format.width;
    encoder_->height = frame_->height = format.height;
    frame_->format = encoder_->pix_fmt =
        codec->id == AV_CODEC_ID_MSVIDEO1 ? AV_PIX_FMT_RGB555 : AV_PIX_FMT_YUV420P;
    encoder_->time_base = kMillisecond;
    encoder_->gop_size = 600;  // the largest allowed: WriteAviFrame() asks for key frames by time
    const int quality = std::clamp(format.quality, 0, 100);
    const int step = kCoarsestStep - (kCoarsestStep - kFinestStep) * quality / 100;
    encoder_->flags |= AV_CODEC_FLAG_QSCALE;
    encoder_->global_quality = frame_->quality = step * FF_QP2LAMBDA;
    converter_.reset(sws_getContext(format.width, format.height, AV_PIX_FMT_YUV420P, format.width,
                                    format.height, encoder_->pix_fmt, SWS_BILINEAR, nullptr,
                                    nullptr, nullptr));
    return converter_ && avcodec_open2(encoder_.get(), codec, nullptr) >= 0 &&
           av_frame_get_buffer(frame_.get(), 0) >= 0;
}

// Writes through File, which respects the drive's limit and fails once the drive is detached.
bool Avi::open_file(const char16_t* path) {
    file_ = File::open(path, kFileCreateAlways | kFileShareRead);
    AVFormatContext* muxer = nullptr;
    if (!file_ || avformat_alloc_output_context2(&muxer, nullptr, "avi", nullptr) < 0) return false;
    muxer_.reset(muxer);
    auto* buffer = static_cast<uint8_t*>(av_malloc(kBufferSize));
    if (buffer) io_.reset(avio_alloc_context(buffer, kBufferSize, 1, this, {}, write_bytes, seek));
    if (!io_) av_free(buffer);
    muxer_->pb = io_.get();
    muxer_->flush_packets = 0;
    return io_ != nullptr;
}

template <class Byte>
int Avi::write_bytes(void* self, Byte* bytes, int size) {
    Avi& avi = *static_cast<Avi*>(self);
    const size_t written = avi.file_->write_at(avi.place_, bytes, size);
    avi.place_ += written;
    return written == static_cast<size_t>(size) ? size : AVERROR(EIO);
}

int64_t Avi::seek(void* self, int64_t offset, int whence) {
    return whence == SEEK_SET ? static_cast<Avi*>(self)->place_ = offset : AVERROR(EINVAL);
}

bool Avi::add_pictures() {
    AVStream* stream = avformat_new_stream(muxer_.get(), nullptr);
    if (!stream) return false;
    stream->time_base = kMillisecond;
    av_dict_set(&stream->metadata, "title", "Video Stream", 0);
    return avcodec_parameters_from_context(stream->codecpar, encoder_.get()) >= 0;
}

bool Avi::add_sound(const AviFormat& format) {
    AVStream* stream = avformat_new_stream(muxer_.get(), nullptr);
    if (!stream || (format.bits != 8 && format.bits != 16)) return false;
    stream->time_base = {1, format.sample_rate};
    AVCodecParameters& sound = *stream->codecpar;
    sound.codec_type = AVMEDIA_TYPE_AUDIO;
    sound.codec_id = format.bits == 8 ? AV_CODEC_ID_PCM_U8 : AV_CODEC_ID_PCM_S16LE;
    sound.sample_rate = format.sample_rate;
    av_channel_layout_default(&sound.ch_layout, format.channels);
    sound.bits_per_coded_sample = format.bits;
    sound.block_align = format.channels * format.bits / 8;
    sound.bit_rate = int64_t{8} * sound.block_align * format.sample_rate;
    return sound.block_align > 0;
}

bool Avi::fill_frame(const uint8_t* picture) {
    const int width = frame_->width, pixels = width * frame_->height;
    const uint8_t* const planes[4] = {picture, picture + pixels * 5 / 4, picture + pixels};
    const int strides[4] = {width, width / 2, width / 2};
    return av_frame_make_writable(frame_.get()) >= 0 &&
           sws_scale(converter_.get(), planes, strides, 0, frame_->height, frame_->data,
                     frame_->linesize) > 0;
}

// Each picture gives its packet at once, because none of the compressors holds one back.
bool Avi::WriteAviFrame(const uint8_t* picture, int64_t position_ms) {
    if (!begun_ || position_ms <= last_position_ || !fill_frame(picture)) return false;
    const bool key = position_ms >= next_key_frame_;
    if (key) next_key_frame_ = position_ms + kKeyFrameMs;
    frame_->pict_type = key ? AV_PICTURE_TYPE_I : AV_PICTURE_TYPE_NONE;
    frame_->pts = last_position_ = position_ms;
    if (avcodec_send_frame(encoder_.get(), frame_.get()) < 0 ||
        avcodec_receive_packet(encoder_.get(), packet_.get()) < 0) {
        return false;
    }
    packet_->pts = packet_->dts = position_ms;
    return write_packet(kPictures);
}

bool Avi::WriteAviAudio(std::span<const uint8_t> samples) {
    if (!begun_) return false;
    const int sample_size = muxer_->streams[kSound]->codecpar->block_align;
    const int count = static_cast<int>(samples.size()) / sample_size;
    if (count == 0) return true;
    if (av_new_packet(packet_.get(), count * sample_size) < 0) return false;
    std::copy_n(samples.data(), packet_->size, packet_->data);
    packet_->pts = packet_->dts = samples_;
    packet_->flags = AV_PKT_FLAG_KEY;
    samples_ += count;
    ++sound_chunks_;
    return write_packet(kSound);
}

bool Avi::write_packet(Stream stream) {
    packet_->stream_index = stream;
    const int result = av_write_frame(muxer_.get(), packet_.get());
    av_packet_unref(packet_.get());
    return result >= 0 && io_->error == 0;
}

bool Avi::Finish() {
    if (!std::exchange(begun_, false)) return false;
    const bool whole = av_write_trailer(muxer_.get()) >= 0;
    avio_flush(io_.get());
    file_.reset();
    return whole && io_->error == 0;
}

}  // namespace

AviFile* CreateAviFile(const char16_t* path, const AviFormat& format) {
    auto file = std::make_unique<Avi>();
    return file->create(path, format) ? file.release() : nullptr;
}

}  // namespace platform
