#include "platform/sound/looping_sound.h"

#include <algorithm>
#include <cmath>
#include <cstring>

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

std::unique_ptr<LoopingSound> LoopingSound::create(const SoundFormat& format, size_t half_bytes) {
    constexpr int kHighestRate = 192'000;
    if (format.samples_per_second < kStepsASecond || format.samples_per_second > kHighestRate ||
        (format.channels != 1 && format.channels != 2) || (format.bits != 8 && format.bits != 16) ||
        half_bytes == 0 || half_bytes % format.frame_bytes() != 0) {
        return nullptr;
    }
    std::unique_ptr<LoopingSound> sound(new LoopingSound(format, half_bytes));
    return sound->half_played_[0] && sound->half_played_[1] ? std::move(sound) : nullptr;
}

LoopingSound::LoopingSound(const SoundFormat& format, size_t half_bytes)
    : format_(format),
      half_frames_(half_bytes / format.frame_bytes()),
      half_played_{create_event({}, false, false), create_event({}, false, false)},
      buffer_(2 * half_bytes, format.silence()) {}

LoopingSound::~LoopingSound() {
    stop();
    for (const ObjectHandle event : half_played_) close_object(event);
}

void LoopingSound::fill(int half, std::span<const uint8_t> sound) {
    std::lock_guard lock(mutex_);
    const size_t size = buffer_.size() / 2;
    const auto start = buffer_.begin() + (half ? size : 0);
    std::fill(std::copy_n(sound.begin(), std::min(sound.size(), size), start), start + size,
              format_.silence());
}

void LoopingSound::play() {
    stop();
    stopping_ = false;
    heard_ = 0;
    for (const ObjectHandle event : half_played_) reset_event(event);
    thread_ = std::thread(&LoopingSound::run, this);
}

void LoopingSound::stop() {
    stopping_ = true;
    if (thread_.joinable()) thread_.join();
}

size_t LoopingSound::play_cursor() const {
    return heard_ % (2 * half_frames_) * format_.frame_bytes();
}

// The card is fed ahead of what is heard, but by less than a half: what it takes is never in the
// half that the owner is filling.
void LoopingSound::run() {
    const int rate = format_.samples_per_second;
    const int64_t step = rate / kStepsASecond;
    const int latency_ms = std::min<int64_t>(kLatencyMs, half_frames_ * 1000 / rate / 2);
    std::unique_ptr<SoundSink> sink = open_card(rate, latency_ms);
    for (int64_t written = 0; !stopping_;) {
        const int64_t frames = std::min(step, half_frames_ - written % half_frames_);
        if (!sink || !sink->write(take(written, frames))) {
            sink = open_timekeeper(rate);
            continue;
        }
        written += frames;
        move_cursor(written - std::min(sink->delay(), half_frames_ / 2));
    }
}

std::vector<int16_t> LoopingSound::take(int64_t first_frame, int64_t frames) const {
    const int pan = std::clamp(pan_.load(), kFullLeft, kFullRight);
    const double left = gain(pan), right = gain(-pan);
    const size_t last_channel = format_.frame_bytes() - format_.bits / 8;
    std::vector<int16_t> samples;
    samples.reserve(2 * frames);
    std::lock_guard lock(mutex_);
    const uint8_t* frame = &buffer_[first_frame % (2 * half_frames_) * format_.frame_bytes()];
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
    for (int64_t half = before / half_frames_; half < heard / half_frames_; ++half) {
        set_event(half_played_[half % 2]);
    }
}

}  // namespace platform
