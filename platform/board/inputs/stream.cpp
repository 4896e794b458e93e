#include "platform/board/inputs/stream.h"

#include <dlfcn.h>
#include <sys/stat.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "platform/board/inputs/libav.h"
#include "platform/board/pause.h"

extern "C" {
#include <libavdevice/version_major.h>
#include <libavutil/imgutils.h>
}

namespace platform::board {
namespace {

using namespace std::chrono_literals;

constexpr auto kSignalLostAfter = 2s;
// Until the first picture: a camera may send a key frame only every few seconds.
constexpr auto kOpeningLimit = 20s;
constexpr auto kSilenceLimit = 5s;
constexpr auto kFirstPause = 250ms, kLongestPause = 4000ms;

// More than any camera sends. A small packet can hold a picture that takes gigabytes, and cameras
// are on the network.
constexpr int64_t kMostPixels = 8192 * 8192;
// What the pictures that one decoder holds may take, and any single piece of what is received.
constexpr int64_t kMostBytes = 300 << 20;
constexpr int kTooLarge = AVERROR(EMSGSIZE);

const AVInputFormat* device_format() {
    static const AVInputFormat* const format = [] {
        void* library = dlopen("libavdevice.so." AV_STRINGIFY(LIBAVDEVICE_VERSION_MAJOR), RTLD_NOW);
        void* register_all = library ? dlsym(library, "avdevice_register_all") : nullptr;
        if (register_all) reinterpret_cast<void (*)()>(register_all)();
        return av_find_input_format("v4l2");
    }();
    return format;
}

std::string reason_for(int error) {
    if (error == AVERROR_EXIT) return "it does not answer";
    if (error == AVERROR_EOF) return "the stream has ended";
    if (error == AVERROR_STREAM_NOT_FOUND) return "it has no pictures";
    if (error == kTooLarge) return "its pictures are too large";
    char text[AV_ERROR_MAX_STRING_SIZE];
    return av_make_error_string(text, sizeof text, error);
}

// Gives a decoder room for a picture, and counts it until nobody has the picture any more.
int get_counted_picture(AVCodecContext* decoder, AVFrame* frame, int flags) {
    const auto held = static_cast<std::shared_ptr<std::atomic<int64_t>>*>(decoder->opaque);
    const int64_t bytes = av_image_get_buffer_size(static_cast<AVPixelFormat>(frame->format),
                                                   frame->width, frame->height, 1);
    if (bytes < 0 || *held->get() + bytes > kMostBytes) return AVERROR(ENOMEM);
    if (const int error = avcodec_default_get_buffer2(decoder, frame, flags)) return error;

    // It goes with the frame's own buffers.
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

// Finding out what a source sends decodes its first pictures.
int find_streams(AVFormatContext* format) {
    std::vector<AVDictionary*> options(format->nb_streams);
    for (AVDictionary*& each : options) av_dict_set_int(&each, "max_pixels", kMostPixels, 0);
    const int error = avformat_find_stream_info(format, options.data());
    for (AVDictionary*& each : options) av_dict_free(&each);
    return error;
}

// The pictures or the sound of an open source.
struct Track {
    int index = -1;
    std::shared_ptr<std::atomic<int64_t>> held = std::make_shared<std::atomic<int64_t>>(0);
    AvOwned<AVCodecContext> decoder;

    int open(AVFormatContext* format, AVMediaType type) {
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
        if (error >= 0) index = found;
        return error;
    }

    // A damaged packet is passed over. Null gives what the decoder still holds.
    template <typename Take>
    void decode(const AVPacket* packet, Take take) {
        avcodec_send_packet(decoder.get(), packet);
        for (;;) {
            AvOwned<AVFrame> frame(av_frame_alloc());
            if (!frame || avcodec_receive_frame(decoder.get(), frame.get()) < 0) return;
            take(std::move(frame));
        }
    }
};

}  // namespace

// From one opening of the source to its end or failure.
class Stream::Reading {
 public:
    Reading(Stream& stream, const std::stop_token& stop) : stream_(stream), stop_(stop) {}

    // Gives the error that ended it.
    int run() {
        int error = open();
        const AvOwned<AVPacket> packet(av_packet_alloc());
        while (error >= 0) {
            error = av_read_frame(format_.get(), packet.get());
            if (is_over()) {
                // A read that is given up yields what the parser held back: a camera that hangs
                // would seem to be there again.
                error = AVERROR_EXIT;
            } else if (error == AVERROR(EAGAIN)) {
                // A device is asked, not waited for: nothing could interrupt that wait.
                pause_until(Clock::now() + 5ms, stop_);
                error = 0;
            } else if (error >= 0) {
                take(*packet);
                av_packet_unref(packet.get());
            }
        }
        if (is_clip_ && error != AVERROR_EXIT) play_out();
        return error;
    }

    bool had_pictures() const { return had_pictures_; }
    bool is_clip() const { return is_clip_; }

 private:
    bool is_over() const { return stop_.stop_requested() || Clock::now() > deadline_; }

    int open() {
        int error = open_format();
        if (error >= 0) error = find_streams(format_.get());
        if (error >= 0) error = video_.open(format_.get(), AVMEDIA_TYPE_VIDEO);
        if (error < 0) return error;
        audio_.open(format_.get(), AVMEDIA_TYPE_AUDIO);  // pictures go on without it
        // A file on a web server is a clip too.
        is_clip_ =
            stream_.source_.kind == Source::Kind::kClip || (format_->pb && format_->duration > 0);
        return 0;
    }

    int open_format() {
        const Source& source = stream_.source_;
        const bool device = source.kind == Source::Kind::kDevice;
        const bool network = source.kind == Source::Kind::kNetwork;
        struct stat info;
        if (!network && stat(source.address.c_str(), &info) != 0) return AVERROR(errno);
        // Opening a pipe could wait for ever.
        if (!network && !(device ? S_ISCHR(info.st_mode) : S_ISREG(info.st_mode))) {
            return AVERROR_INVALIDDATA;
        }
        if (device && !device_format()) return AVERROR_DEMUXER_NOT_FOUND;

        AVFormatContext* format = avformat_alloc_context();
        if (!format) return AVERROR(ENOMEM);
        format->interrupt_callback = {
            [](void* self) -> int { return static_cast<Reading*>(self)->is_over(); }, this};
        format->max_analyze_duration = AV_TIME_BASE;
        format->fps_probe_size = 0;
        if (device) format->flags |= AVFMT_FLAG_NONBLOCK;
        AVDictionary* options = nullptr;
        av_dict_set(&options, "protocol_whitelist", network ? kNetworkProtocols : "file", 0);
        av_dict_set(&options, "rtsp_flags", "prefer_tcp", 0);
        const int error = avformat_open_input(&format, source.address.c_str(),
                                              device ? device_format() : nullptr, &options);
        av_dict_free(&options);
        format_.reset(format);
        return error;
    }

    void take(const AVPacket& packet) {
        if (packet.stream_index == video_.index) {
            video_.decode(&packet, [&](auto frame) { take_picture(std::move(frame)); });
        } else if (packet.stream_index == audio_.index) {
            audio_.decode(&packet, [&](auto frame) { take_sound(*frame); });
        }
    }

    // The pictures that the decoder holds back, and the time of the last one.
    void play_out() {
        video_.decode(nullptr, [&](auto frame) { take_picture(std::move(frame)); });
        if (had_pictures_) pause_until(due_ + picture_time(), stop_);
    }

    std::chrono::microseconds picture_time() const {
        const AVRational rate =
            av_guess_frame_rate(format_.get(), format_->streams[video_.index], nullptr);
        if (rate.num <= 0 || rate.den <= 0) return 40ms;
        return std::clamp<std::chrono::microseconds>(1000000us * rate.den / rate.num, 1ms, 1s);
    }

    // Waits for a clip's picture to be due. Times that are missing or jump count as the next one.
    void keep_pace(int64_t stamp) {
        const AVRational base = format_->streams[video_.index]->time_base;
        std::chrono::microseconds step = picture_time();
        if (stamp != AV_NOPTS_VALUE && stamp_ && stamp > *stamp_) {
            const double seconds = (1.0 * stamp - *stamp_) * av_q2d(base);
            if (seconds <= 1) step = std::chrono::microseconds(std::llround(seconds * 1e6));
        }
        stamp_ = stamp == AV_NOPTS_VALUE ? std::nullopt : std::optional(stamp);
        const auto now = Clock::now();
        due_ = had_pictures_ ? std::max(due_ + step, now - 1s) : now;
        pause_until(due_, stop_);
    }

    void take_picture(AvOwned<AVFrame> frame) {
        if (is_clip_) keep_pace(frame->best_effort_timestamp);
        had_pictures_ = true;
        deadline_ = Clock::now() + kSilenceLimit;
        stream_.show(std::move(frame));
    }

    void take_sound(AVFrame& frame) {
        const AvOwned<AVFrame> mono(av_frame_alloc());
        if (!resampler_) resampler_.reset(swr_alloc());
        if (!mono || !resampler_) return;
        if (frame.ch_layout.order == AV_CHANNEL_ORDER_UNSPEC) {
            av_channel_layout_default(&frame.ch_layout, frame.ch_layout.nb_channels);
        }
        av_channel_layout_default(&mono->ch_layout, 1);
        mono->sample_rate = kBoardSoundRate;
        mono->format = AV_SAMPLE_FMT_U8;
        if (swr_convert_frame(resampler_.get(), mono.get(), &frame) < 0) {
            resampler_.reset();  // the form has changed: the next frame sets up a new one
            return;
        }
        stream_.sound_.write({mono->data[0], static_cast<size_t>(mono->nb_samples)});
    }

    Stream& stream_;
    const std::stop_token stop_;
    Clock::time_point deadline_ = Clock::now() + kOpeningLimit;
    AvOwned<AVFormatContext> format_;
    Track video_, audio_;
    AvOwned<SwrContext> resampler_;
    bool is_clip_ = false, had_pictures_ = false;
    Clock::time_point due_;         // of the last picture
    std::optional<int64_t> stamp_;  // the clip's own time for it
};

Stream::Stream(Source source, Notice trouble)
    : source_(std::move(source)),
      trouble_(std::move(trouble)),
      thread_([this](const std::stop_token& stop) {
          run(stop);
          ended_ = true;
      }) {}

std::shared_ptr<const AVFrame> Stream::newest() const {
    const std::lock_guard lock(mutex_);
    return Clock::now() - arrived_ < kSignalLostAfter ? newest_ : nullptr;
}

bool Stream::is_starting() const {
    const std::lock_guard lock(mutex_);
    return starting_ && Clock::now() - arrived_ < kSignalLostAfter;
}

void Stream::show(std::shared_ptr<const AVFrame> picture) {
    const std::lock_guard lock(mutex_);
    newest_.swap(picture);
    arrived_ = Clock::now();
    starting_ = false;
}

void Stream::run(const std::stop_token& stop) {
    av_log_set_level(AV_LOG_QUIET);  // its lines hold addresses, and those hold passwords
    av_max_alloc(kMostBytes);
    auto pause = kFirstPause;
    int told = 0;
    while (!stop.stop_requested()) {
        int error;
        {
            Reading reading(*this, stop);
            error = reading.run();
            if (reading.had_pictures()) pause = kFirstPause, told = 0;
            if (reading.had_pictures() && reading.is_clip() && error != AVERROR_EXIT) continue;
        }
        if (stop.stop_requested()) return;
        {
            const std::lock_guard lock(mutex_);
            starting_ = false;
        }
        if (std::exchange(told, error) != error) trouble_(reason_for(error));
        pause_until(Clock::now() + pause, stop);
        pause = std::min(pause * 2, kLongestPause);
    }
}

}  // namespace platform::board
