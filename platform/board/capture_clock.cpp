#include "platform/board/capture_clock.h"

#include <cstring>

#include "platform/board/pause.h"

namespace platform::board {
namespace {

using namespace std::chrono_literals;

constexpr int kThreads = 4;
constexpr int kHalfWidthStep = 2, kFullHeightStep = 4;

CaptureClock::Clock::duration period_of(int rate) {
    return CaptureClock::Clock::duration(1s) / rate;
}

FrameDescriptor form_of(int camera, const CameraPlan& plan) {
    FrameDescriptor form{};
    form.kind = FrameDescriptor::Kind::kVideo;
    form.stream = plan.path;
    form.channel = camera;
    form.half_width = plan.size_step <= kHalfWidthStep;
    form.full_height = plan.size_step >= kFullHeightStep;
    return form;
}

SIZE size_of(const FrameDescriptor& form, uint8_t standard) {
    const int field_lines = standard == kBoardPal ? 288 : 240;
    return {form.half_width ? 352 : 704, form.full_height ? 2 * field_lines : field_lines};
}

}  // namespace

CaptureClock::CaptureClock(const CapturePlan& plan, const Switchboard& inputs, FrameQueue& queue,
                           Loudspeaker& loudspeaker)
    : inputs_(inputs), queue_(queue), loudspeaker_(loudspeaker), plan_(plan) {
    for (int camera = 0; camera < kThreads; ++camera) {
        threads_.emplace_back([=, this](std::stop_token stop) { capture_pictures(camera, stop); });
    }
    threads_.emplace_back([this](std::stop_token stop) { capture_sound(stop); });
}

CaptureClock::~CaptureClock() {
    for (std::jthread& thread : threads_) thread.request_stop();
}

void CaptureClock::replan(const CapturePlan& plan) {
    const std::lock_guard lock(mutex_);
    plan_ = plan;
    ++plans_;
    replanned_.notify_all();
}

CaptureClock::Clock::duration CaptureClock::next_turn(Clock::duration time, int camera, int rate) {
    const Clock::duration period = period_of(rate);
    const Clock::duration offset = period * (camera % kThreads) / kThreads;
    return (time + period - offset) / period * period + offset;
}

void CaptureClock::capture_pictures(int first_camera, const std::stop_token& stop) {
    // A thread that was held up makes up for a turn or two. More would only be the same picture.
    constexpr auto kMostBehind = 100ms;
    struct Own {
        Adjuster adjuster;
        int rate = 0;
        Clock::duration turn{};
    };
    std::array<Own, kBoardCameras / kThreads> cameras;
    while (!stop.stop_requested()) {
        std::unique_lock lock(mutex_);
        const CapturePlan plan = plan_;
        const unsigned known = plans_;
        lock.unlock();

        const Clock::duration now = Clock::now() - start_;
        Clock::duration next = now + 1h;
        for (int camera = first_camera; camera < kBoardCameras; camera += kThreads) {
            auto& [adjuster, rate, turn] = cameras[camera / kThreads];
            const bool is_new = rate != plan.cameras[camera].rate;
            rate = plan.cameras[camera].rate;
            if (rate <= 0) continue;
            if (is_new) {
                turn = next_turn(now, camera, rate);
            } else if (turn <= now) {
                capture_picture(camera, plan.cameras[camera], plan.standard, adjuster);
                const Clock::duration taken = turn;
                turn = next_turn(std::max(turn, now - kMostBehind), camera, rate);
                const int missed = (turn - taken) / period_of(rate) - 1;
                if (missed > 0) queue_.count_dropped(camera, missed);
            }
            next = std::min(next, turn);
        }
        lock.lock();
        replanned_.wait_until(lock, stop, start_ + next, [&] { return plans_ != known; });
    }
}

void CaptureClock::capture_picture(int camera, const CameraPlan& wanted, uint8_t standard,
                                   Adjuster& adjuster) {
    Capture capture{form_of(camera, wanted), {}};
    const std::shared_ptr<Input> input = inputs_.input(camera);
    const bool starting = input && input->is_starting();
    if (const Picture seen = input ? input->look(size_of(capture.form, standard)) : Picture()) {
        capture.fields[0] = adjuster.apply(seen, wanted.adjustments);
        if (capture.form.full_height) capture.fields = fields_of(capture.fields[0]);
    }
    capture.form.lost = !capture.fields[0];
    if (!(capture.form.lost && starting)) queue_.push(std::move(capture));
}

void CaptureClock::capture_sound(const std::stop_token& stop) {
    constexpr int kSamples = kBoardSoundGroups * kBoardSoundGroup;
    constexpr auto kBlockTime = 1000ms * kSamples / kBoardSoundRate;
    constexpr uint8_t kSilence = 128;
    for (auto due = start_ + kBlockTime; pause_until(due, stop);
         due = std::max(due + kBlockTime, Clock::now() - 1s)) {
        SoundBlock block;
        for (int number = 0; number < kBoardCameras; ++number) {
            std::array<uint8_t, kSamples> samples;
            samples.fill(kSilence);
            if (const auto input = inputs_.input(number)) input->listen(samples);
            loudspeaker_.hear(number, samples);
            for (int group = 0; group < kBoardSoundGroups; ++group) {
                memcpy(&block[(group * kBoardCameras + number) * kBoardSoundGroup],
                       &samples[group * kBoardSoundGroup], kBoardSoundGroup);
            }
        }
        queue_.push(block);
    }
}

}  // namespace platform::board
