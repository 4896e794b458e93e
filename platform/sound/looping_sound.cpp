#include "platform/sound/looping_sound.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/kernel/make_thread.h"
#include "platform/sound/sound_device.h"

namespace platform {
namespace {

constexpr int kStepsASecond = 100;
constexpr int kLatencyMs = 100;

double gain(int softer_by) {
    return softer_by <= 0                          ? 1
           : softer_by >= LoopingSound::kFullRight ? 0
                                                   : std::pow(10, -softer_by / 2000.0);
}

int sample_at(const uint8_t* bytes, int bits) {
    if (bits == 8) return (*bytes - 0x80) * 256;
    int16_t sample;
    memcpy(&sample, bytes, sizeof sample);
    return sample;
}

}  // namespace

bool SoundFormat::is_valid() const {
    constexpr int kHighestRate = 192'000;
    return samples_per_second >= kStepsASecond && samples_per_second <= kHighestRate &&
           (channels == 1 || channels == 2) && (bits == 8 || bits == 16);
}

bool LoopingSound::can_play(const SoundFormat& format) {
    return format.is_valid() &&
           (alsa_device().empty() || open_card(format.samples_per_second, kLatencyMs));
}

std::unique_ptr<LoopingSound> LoopingSound::create(const SoundFormat& format, size_t block_bytes,
                                                   int blocks,
                                                   std::function<void(int block)> played) {
    if (!format.is_valid() || block_bytes == 0 || block_bytes % format.frame_bytes() != 0 ||
        blocks < 2) {
        return nullptr;
    }
    std::unique_ptr<LoopingSound> sound(
        new LoopingSound(format, block_bytes, blocks, std::move(played)));
    return std::ranges::count(sound->events_, 0) == 0 ? std::move(sound) : nullptr;
}

// The card may hold at most `most_ahead_` frames that are not heard yet. With more, it would get a
// block again before the block is filled anew. `played` fills each block as soon as it was heard,
// so the limit is all blocks but one. An owner who waits for events needs time to fill a block, so
// then the limit is half of that.
LoopingSound::LoopingSound(const SoundFormat& format, size_t block_bytes, int blocks,
                           std::function<void(int block)> played)
    : format_(format),
      block_frames_(block_bytes / format.frame_bytes()),
      blocks_(blocks),
      played_(std::move(played)),
      most_ahead_(block_frames_ * (blocks - 1) / (played_ ? 1 : 2)),
      buffer_(blocks * block_bytes, format.silence()) {
    for (int i = 0; i < blocks && !played_; ++i) events_.push_back(create_event({}, false, false));
}

LoopingSound::~LoopingSound() {
    stop();
    for (const ObjectHandle event : events_) close_object(event);
}

void LoopingSound::fill(int block, std::span<const uint8_t> sound) {
    std::lock_guard lock(mutex_);
    const size_t size = buffer_.size() / blocks_;
    const auto start = buffer_.begin() + block * size;
    std::fill(std::copy_n(sound.begin(), std::min(sound.size(), size), start), start + size,
              format_.silence());
}

bool LoopingSound::play() {
    stop();
    stopping_ = false;
    heard_ = 0;
    for (const ObjectHandle event : events_) reset_event(event);
    const int rate = format_.samples_per_second;
    std::unique_ptr<SoundSink> card =
        open_card(rate, std::min<int64_t>(kLatencyMs, most_ahead_ * 1000 / rate));
    const bool heard = card || alsa_device().empty();
    return make_thread(thread_,
                       [this, card = std::move(card)]() mutable { run(std::move(card)); }) &&
           heard;
}

void LoopingSound::stop() {
    stopping_ = true;
    if (thread_.joinable()) thread_.join();
}

size_t LoopingSound::play_cursor() const {
    return heard_ % (blocks_ * block_frames_) * format_.frame_bytes();
}

void LoopingSound::run(std::unique_ptr<SoundSink> sink) {
    // With `played_` nobody needs an exact cursor, and the thread wakes less often.
    const int64_t step = format_.samples_per_second / (played_ ? kStepsASecond / 4 : kStepsASecond);
    for (int64_t written = 0; !stopping_;) {
        const int64_t frames = std::min(step, block_frames_ - written % block_frames_);
        if (!sink || !sink->write(take(written, frames))) {
            sink = open_timekeeper(format_.samples_per_second);
            continue;
        }
        written += frames;
        move_cursor(written - std::min(sink->delay(), most_ahead_));
    }
}

std::vector<int16_t> LoopingSound::take(int64_t first_frame, int64_t frames) const {
    const int pan = std::clamp(pan_.load(), kFullLeft, kFullRight);
    const double volume = gain(-volume_), left = volume * gain(pan), right = volume * gain(-pan);
    const size_t last_channel = format_.frame_bytes() - format_.bits / 8;
    std::vector<int16_t> samples;
    samples.reserve(2 * frames);
    std::lock_guard lock(mutex_);
    const uint8_t* frame =
        &buffer_[first_frame % (blocks_ * block_frames_) * format_.frame_bytes()];
    for (int64_t i = 0; i < frames; ++i, frame += format_.frame_bytes()) {
        samples.push_back(left * sample_at(frame, format_.bits));
        samples.push_back(right * sample_at(frame + last_channel, format_.bits));
    }
    return samples;
}

void LoopingSound::move_cursor(int64_t heard) {
    const int64_t before = heard_;
    if (heard <= before) return;
    heard_ = heard;
    for (int64_t block = before / block_frames_; block < heard / block_frames_; ++block) {
        const int index = block % blocks_;
        played_ ? played_(index) : void(set_event(events_[index]));
    }
}

}  // namespace platform
