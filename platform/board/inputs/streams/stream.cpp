#include "platform/board/inputs/streams/stream.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <optional>
#include <string_view>
#include <utility>

#include "platform/board/inputs/streams/backlog.h"
#include "platform/board/inputs/streams/omissions.h"
#include "platform/board/inputs/streams/opening.h"
#include "platform/board/inputs/streams/track.h"
#include "platform/board/pause.h"
#include "platform/kernel/make_thread.h"

namespace platform::board {
namespace {

using namespace std::chrono_literals;

// How long we wait for the first picture: a camera may send a key frame only every few seconds.
constexpr auto kOpeningLimit = 20s;
constexpr auto kLongestH265Group = 60s;
// How long the end of a session may take. The camera has to be told of it: one that takes only one
// viewer would otherwise refuse the next.
constexpr auto kClosingLimit = 500ms;
constexpr auto kFirstPause = 250ms, kLongestPause = 4000ms;
// Cameras lock out a PC that often tries a wrong password.
constexpr auto kPauseAfterRefusal = 60s;

// The signal is lost when no picture comes for this time, or for twice the time between the last
// two if that is longer, but at most 10 s.
constexpr auto kSignalLostAfter = 2s;
constexpr auto kSilenceLimit = 5s;  // after that, the camera is asked again

// The most of a clip that is read before it is due.
constexpr auto kLongestAhead = 1000ms;
constexpr int kMostPixelsAhead = 1'400'000;  // 2 MB

// H.264 and H.265 pictures that do not name their colours have those usual for them: BT.709 in high
// definition.
void complete_colours(AVFrame& frame, AVCodecID codec) {
    const bool modern = codec == AV_CODEC_ID_H264 || codec == AV_CODEC_ID_HEVC;
    const bool high_definition = frame.width >= 1280 || frame.height > 576;
    if (frame.colorspace == AVCOL_SPC_UNSPECIFIED && modern && high_definition)
        frame.colorspace = AVCOL_SPC_BT709;
}

// A camera that sends the size of a television, such as 704 x 576, has squeezed a 16:9 picture into
// it, mostly for its second stream, and seldom says so.
void complete_shape(AVFrame& frame) {
    const int width = frame.width, height = frame.height;
    const bool is_pressed = (width == 352 || width == 704 || width == 720) &&
                            (height == 240 || height == 288 || height == 480 || height == 576);
    const AVRational pixel = frame.sample_aspect_ratio;
    if (is_pressed && (pixel.num == 0 || pixel.num == pixel.den))
        frame.sample_aspect_ratio = {16 * height, 9 * width};
}

}  // namespace

// Reads the source from one opening to its end or failure. A thread of its own decodes the pictures
// of a network camera. Sound is decoded at once: it costs little, and need not wait for pictures.
class Stream::Reading {
 public:
    Reading(Stream& stream, const std::stop_token& stop) : stream_(stream), stop_(stop) {}
    ~Reading() {
        closing_ = true;
        deadline_ = Clock::now() + kClosingLimit;
        format_.reset();
    }

    // Returns the error that ended it.
    int run() {
        int error = open();
        const bool live = stream_.source_.kind == Source::Kind::kNetwork && !is_clip_;
        std::thread decoder;
        if (error >= 0 && live && !make_thread(decoder, [this] { decode_backlog(); }))
            error = kNoThread;
        const AvOwned<AVPacket> packet(av_packet_alloc());
        while (error >= 0) {
            error = av_read_frame(format_.get(), packet.get());
            if (is_over()) {
                // Ignores the packet. When av_read_frame is interrupted, it may still return one
                // that its parser had held back. With that, a camera that hangs would seem to be
                // there again.
                error = AVERROR_EXIT;
            } else if (error == AVERROR(EAGAIN)) {
                // We ask the device again and again, because a wait for it could not be
                // interrupted.
                pause_until(Clock::now() + 5ms, stop_);
                error = 0;
            } else if (error >= 0) {
                if (packet->stream_index == audio_.index) {
                    audio_.decode(packet.get(), [&](auto frame) { take_sound(*frame); });
                } else if (packet->stream_index == video_.index) {
                    if (live) stream_.hear();
                    live ? backlog_.put(*packet) : decode(packet.get());
                }
                av_packet_unref(packet.get());
            }
        }
        backlog_.end();
        if (decoder.joinable()) decoder.join();
        if (is_clip_ && error != AVERROR_EXIT) play_out();
        return error;
    }

    bool had_pictures() const { return had_pictures_; }
    bool is_clip() const { return is_clip_; }

 private:
    bool is_over() const {
        return (stop_.stop_requested() && !closing_) || Clock::now() > deadline_.load();
    }

    int open() {
        const AVIOInterruptCB interrupt{
            [](void* self) -> int { return static_cast<Reading*>(self)->is_over(); }, this};
        int error = open_source(stream_.source_, interrupt, format_);
        if (error >= 0) error = video_.open(format_.get(), AVMEDIA_TYPE_VIDEO);
        if (error < 0) return error;
        audio_.open(format_.get(), AVMEDIA_TYPE_AUDIO);  // pictures go on without it
        const bool is_list = std::string_view(format_->iformat->name).starts_with("hls");
        const bool is_whole = format_->pb && format_->duration > 0;
        // Refuses a play list that was live before and is complete now: the camera has ended it,
        // and its last seconds would be played again and again.
        stream_.is_live_list_ |= is_list && !is_whole;
        if (stream_.is_live_list_ && is_whole) return AVERROR_EOF;
        // A file on a web server is played like a clip. So is every play list, even a camera's,
        // because it brings several seconds at once.
        is_clip_ = stream_.source_.kind == Source::Kind::kClip || is_whole || is_list;
        // H.265 pictures before the first key picture are left out, because they would be decoded
        // to a grey mess. Other decoders hold them back themselves.
        if (video_.decoder->codec_id == AV_CODEC_ID_HEVC) {
            omissions_.longest_group = kLongestH265Group;
            omissions_.wait_for_key(Clock::now());
            deadline_ = Clock::now() + kLongestH265Group + kOpeningLimit;
        }
        return 0;
    }

    void decode(AVPacket* packet) {
        // A device's pictures lie in its own memory. This is gone when the device is unplugged,
        // while the last picture may still be shown. So the packet loses its owner here, which
        // makes the decoder copy it.
        AVBufferRef* const owner = packet->buf;
        if (stream_.source_.kind == Source::Kind::kDevice) packet->buf = nullptr;
        video_.decode(packet, [&](auto frame) { take_picture(std::move(frame)); });
        packet->buf = owner;
    }

    void decode_backlog() {
        for (Backlog::Picture next; (next = backlog_.take(stop_)).packet;) {
            const auto now = Clock::now();
            if (!omissions_.leaves_out(next.arrived, next.packet->flags & AV_PKT_FLAG_KEY, now)) {
                decode(next.packet.get());
            } else if (had_pictures_) {
                deadline_ = now + kSilenceLimit;
                stream_.leave_out();
            }
        }
    }

    // Shows the pictures that the decoder still holds back, and gives the last one its time.
    void play_out() {
        video_.decode(nullptr, [&](auto frame) { take_picture(std::move(frame)); });
        if (had_pictures_) pause_until(due_ + picture_time(), stop_);
    }

    std::chrono::microseconds picture_time() const {
        const AVRational rate = av_guess_frame_rate(format_.get(), video_.stream, nullptr);
        if (rate.num <= 0 || rate.den <= 0) return 40ms;
        return std::clamp<std::chrono::microseconds>(1000000us * rate.den / rate.num, 1ms, 1s);
    }

    // When a clip's picture is due. When its time is missing or jumps, it follows the last one at
    // the usual distance.
    Clock::time_point next_due(int64_t stamp) {
        const AVRational base = video_.stream->time_base;
        std::chrono::microseconds step = picture_time();
        if (stamp != AV_NOPTS_VALUE && stamp_ && stamp > *stamp_) {
            const double seconds = (1.0 * stamp - *stamp_) * av_q2d(base);
            if (seconds <= 1) step = std::chrono::microseconds(std::llround(seconds * 1e6));
        }
        stamp_ = stamp == AV_NOPTS_VALUE ? std::nullopt : std::optional(stamp);
        const auto now = Clock::now();
        return had_pictures_ ? std::max(due_ + step, now - 1s) : now;
    }

    // Waits until a clip's picture is due soon. Several are read together, since waking a thread
    // for each costs as much as reading it. Sound is heard as it is read, so a clip with sound is
    // not read ahead.
    void keep_pace(const AVFrame& frame) {
        due_ = next_due(frame.best_effort_timestamp);
        const int64_t pixels = std::max<int64_t>(1, int64_t{frame.width} * frame.height);
        const int64_t pictures = audio_.index < 0 ? kMostPixelsAhead / pixels : 0;
        const auto ahead = std::min<Clock::duration>(kLongestAhead, pictures * picture_time());
        if (due_ > Clock::now() + ahead) pause_until(due_ - ahead / 5, stop_);
    }

    // The network may bring two pictures at once, then none. At full rate, the board fetches the
    // newest picture about every kTurn, so each is shown for that long: otherwise the board would
    // miss the first. But no picture is held back for longer than kLongestDelay.
    Clock::time_point next_shown() const {
        constexpr auto kTurn = 36ms, kLongestDelay = 100ms;
        const auto now = Clock::now();
        return std::clamp(last_picture_ + kTurn, now, now + kLongestDelay);
    }

    void take_picture(AvOwned<AVFrame> frame) {
        if (is_clip_) keep_pace(*frame);
        complete_colours(*frame, video_.decoder->codec_id);
        // Some files tell the shape of the pixels only outside of the pictures.
        frame->sample_aspect_ratio =
            av_guess_sample_aspect_ratio(format_.get(), video_.stream, frame.get());
        if (stream_.source_.kind == Source::Kind::kNetwork && !is_clip_) complete_shape(*frame);
        const auto from = is_clip_ ? due_ : next_shown();
        // Only the second picture tells how often the camera sends one.
        Clock::duration patience = kSilenceLimit;
        if (had_pictures_)
            patience =
                std::clamp<Clock::duration>(2 * (from - last_picture_), kSignalLostAfter, 10s);
        had_pictures_ = true;
        last_picture_ = from;
        deadline_ = from + std::max<Clock::duration>(patience, kSilenceLimit);
        stream_.show(std::move(frame), from, patience);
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
    std::atomic<Clock::time_point> deadline_ = Clock::now() + kOpeningLimit;
    AvOwned<AVFormatContext> format_;
    Track video_, audio_;
    AvOwned<SwrContext> resampler_;
    Backlog backlog_;
    Omissions omissions_;
    bool is_clip_ = false, had_pictures_ = false, closing_ = false;
    Clock::time_point last_picture_;
    Clock::time_point due_;         // when the last picture was due
    std::optional<int64_t> stamp_;  // the clip's own time for it
};

Stream::Stream(Source source, Notice trouble)
    : source_(std::move(source)), trouble_(std::move(trouble)) {}

bool Stream::start() {
    return make_thread(thread_, [this](const std::stop_token& stop) {
        run(stop);
        ended_ = true;
    });
}

std::shared_ptr<const AVFrame> Stream::newest() const {
    const std::lock_guard lock(mutex_);
    const auto now = Clock::now();
    while (shown_.size() > 1 && shown_[1].from <= now) shown_.pop_front();
    if (shown_.empty() || now < shown_[0].from || now >= shown_[0].until) return nullptr;
    return shown_[0].picture;
}

bool Stream::is_awaited() const {
    const std::lock_guard lock(mutex_);
    return Clock::now() < awaited_until_;
}

void Stream::show(std::shared_ptr<const AVFrame> picture, Clock::time_point from,
                  Clock::duration patience) {
    const std::lock_guard lock(mutex_);
    shown_.push_back({std::move(picture), from, from + patience});
    // newest() drops old pictures, too, but perhaps nobody calls it.
    while (shown_.size() > 1 && shown_[1].from <= Clock::now()) shown_.pop_front();
}

void Stream::hear() {
    const std::lock_guard lock(mutex_);
    awaited_until_ = Clock::now() + kSignalLostAfter;
}

void Stream::leave_out() {
    const auto now = Clock::now();
    {
        const std::lock_guard lock(mutex_);
        // An old picture must not pass for a new one.
        for (Shown& each : shown_) each.until = std::min(each.until, now + kSignalLostAfter);
    }
    if (now < tell_slow_) return;
    tell_slow_ = now + 1h;
    trouble_(
        "sends more than this PC can decode, so pictures are left out. Choose a smaller stream of "
        "the camera, and a key picture (I-frame) every second or two");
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
            awaited_until_ = {};
        }
        const bool refused = error == AVERROR_HTTP_UNAUTHORIZED || error == AVERROR_HTTP_FORBIDDEN;
        // Some addresses give one picture each time they are opened. This is no trouble as long as
        // that picture is still shown.
        if ((refused || !newest()) && std::exchange(told, error) != error)
            trouble_("gives no pictures: " + reason_for(error));
        pause_until(Clock::now() + (refused ? kPauseAfterRefusal : pause), stop);
        pause = std::min(pause * 2, kLongestPause);
    }
}

}  // namespace platform::board
