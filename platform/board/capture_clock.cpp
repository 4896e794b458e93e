#include "platform/board/capture_clock.h"

#include <cstring>

#include "platform/board/pause.h"

namespace platform::board {
namespace {

using namespace std::chrono_literals;

constexpr int kThreads = 4;
constexpr int kHalfWidthStep = 2, kFullHeightStep = 4;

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

void CaptureClock::capture_pictures(int first_camera, const std::stop_token& stop) {
    // The threads take turns within the time of one picture, so that the cameras are not all
    // encoded at once.
    std::array<Camera, kBoardCameras / kThreads> cameras;
    cameras.fill({Turns(1.0 * first_camera / kThreads), {}});
    while (!stop.stop_requested()) {
        std::unique_lock lock(mutex_);
        const CapturePlan plan = plan_;
        const unsigned known = plans_;
        lock.unlock();

        const Turns::Time now = Clock::now() - start_;
        Turns::Time next = now + 1h;
        for (int number = first_camera; number < kBoardCameras; number += kThreads) {
            Camera& camera = cameras[number / kThreads];
            const Turns::Due due = camera.turns.take(now, plan.cameras[number].rate);
            if (due.missed) queue_.count_dropped(number, due.missed);
            if (!due.times.empty()) capture_picture(number, plan, camera.adjuster, due.times);
            next = std::min(next, camera.turns.next());
        }
        lock.lock();
        replanned_.wait_until(lock, stop, start_ + next, [&] { return plans_ != known; });
    }
}

// An input keeps only its newest picture, so that one stands for all the turns.
void CaptureClock::capture_picture(int camera, const CapturePlan& plan, Adjuster& adjuster,
                                   std::span<const Turns::Time> turns) {
    const CameraPlan& wanted = plan.cameras[camera];
    Capture capture{form_of(camera, wanted), {}, {}};
    const std::shared_ptr<Input> input = inputs_.input(camera);
    const bool awaited = input && input->is_awaited();
    const SIZE size = size_of(capture.form, plan.standard);
    if (const Picture seen = input ? input->look(size) : Picture()) {
        capture.fields[0] = adjuster.apply(seen, wanted.adjustments);
        if (capture.form.full_height) capture.fields = fields_of(capture.fields[0]);
    }
    capture.form.lost = !capture.fields[0];
    capture.form.off = !input && inputs_.is_off(camera);
    if (capture.form.lost && awaited) return;
    for (const Turns::Time turn : turns) {
        capture.time = start_ + turn;
        queue_.push(capture);
    }
}

void CaptureClock::capture_sound(const std::stop_token& stop) {
    constexpr int kSamples = kBoardSoundGroups * kBoardSoundGroup;
    constexpr auto kBlockTime = 1000ms * kSamples / kBoardSoundRate;
    constexpr uint8_t kSilence = 128;
    for (auto due = start_ + kBlockTime; pause_until(due, stop);
         due = std::max(due + kBlockTime, Clock::now() - kMostLate)) {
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
        queue_.push(block, due);
    }
}

}  // namespace platform::board
