#include "platform/board/capture_clock.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/kernel/make_thread.h"
#include "platform/kernel/share_work.h"

namespace platform::board {
namespace {

using namespace std::chrono_literals;

constexpr auto kLongTurn = 20ms;
constexpr unsigned kHelpers = 3;
// The thread takes sound up to this much late, together with the next pictures, so that it needn't
// wake for sound alone. Consoles on other PCs play live sound half a second late, so they have
// no gap.
constexpr auto kSoundWaits = 150ms;
constexpr int kBlockSamples = kBoardSoundGroups * kBoardSoundGroup;  // of one input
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

void put_sound(std::span<const uint8_t> samples, int input, std::span<SoundBlock> blocks) {
    const uint8_t* from = samples.data();
    for (SoundBlock& block : blocks) {
        for (int group = 0; group < kBoardSoundGroups; ++group, from += kBoardSoundGroup)
            memcpy(&block[(group * kBoardCameras + input) * kBoardSoundGroup], from,
                   kBoardSoundGroup);
    }
}

}  // namespace

CaptureClock::CaptureClock(const CapturePlan& plan, const Switchboard& inputs, FrameQueue& queue,
                           Loudspeaker& loudspeaker)
    : inputs_(inputs),
      queue_(queue),
      loudspeaker_(loudspeaker),
      plan_(plan),
      thread_(wait_for_thread<std::jthread>([this](const std::stop_token& stop) { run(stop); })) {}

void CaptureClock::replan(const CapturePlan& plan) {
    const std::lock_guard lock(mutex_);
    plan_ = plan;
    ++plans_;
    replanned_.notify_all();
}

void CaptureClock::run(const std::stop_token& stop) {
    while (!stop.stop_requested()) {
        std::unique_lock lock(mutex_);
        const CapturePlan plan = plan_;
        const unsigned known = plans_;
        lock.unlock();

        const Turns::Time now = Clock::now() - start_;
        const Turns::Time next = std::min(capture_pictures(plan, now), capture_sound(now));
        queue_.announce();
        lock.lock();
        replanned_.wait_until(lock, stop, start_ + next, [&] { return plans_ != known; });
    }
}

Turns::Time CaptureClock::capture_pictures(const CapturePlan& plan, Turns::Time now) {
    std::vector<std::pair<int, Turns::Due>> due;
    Turns::Time next = now + 1h;
    for (int number = 0; number < kBoardCameras; ++number) {
        Turns& turns = cameras_[number].turns;
        due.emplace_back(number, turns.take(now, plan.cameras[number].rate));
        if (const int missed = due.back().second.missed) queue_.count_dropped(number, missed);
        if (!due.back().second.turn) due.pop_back();
        next = std::min(next, turns.next());
    }

    // Expects each camera's picture to take as long as its last one. The length of the last turn is
    // no guide, because other cameras may have been due then, with much smaller pictures.
    Turns::Time expected{};
    for (const auto& [number, turns] : due) expected += cameras_[number].effort;
    share_work(due.size(), expected > kLongTurn ? kHelpers : 0, [&](size_t i) {
        const auto& [number, turns] = due[i];
        const auto begin = Clock::now();
        capture_picture(number, plan, *turns.turn);
        cameras_[number].effort = Clock::now() - begin;
    });
    return next;
}

void CaptureClock::capture_picture(int camera, const CapturePlan& plan, Turns::Time turn) {
    const CameraPlan& wanted = plan.cameras[camera];
    Capture capture{form_of(camera, wanted), {}, start_ + turn};
    const std::shared_ptr<Input> input = inputs_.input(camera);
    const bool awaited = input && input->is_awaited();
    const SIZE size = size_of(capture.form, plan.standard);
    if (const Picture seen = input ? input->look(size) : Picture()) {
        capture.fields[0] = cameras_[camera].adjuster.apply(seen, wanted.adjustments);
        if (capture.form.full_height) capture.fields = capture.fields[0].fields();
    }
    if (input) capture.form.scene = input->scene();
    capture.form.lost = !capture.fields[0];
    capture.form.starting = capture.form.lost && !(input && input->has_shown());
    capture.form.off = !input && inputs_.is_off(camera);
    if (!capture.form.lost || !awaited) queue_.push(std::move(capture));
}

Turns::Time CaptureClock::capture_sound(Turns::Time now) {
    constexpr Turns::Time kBlockTime = 1000ms * kBlockSamples / kBoardSoundRate;
    constexpr uint8_t kSilence = 128;
    std::array<SoundBlock, 8> room;
    sound_until_ = std::max(sound_until_, now - kMostLate);
    while (const int64_t due = (now - sound_until_) / kBlockTime) {
        const auto blocks = std::span(room).first(std::min<size_t>(due, room.size()));
        std::vector<uint8_t> samples;
        for (int number = 0; number < kBoardCameras; ++number) {
            samples.assign(blocks.size() * kBlockSamples, kSilence);
            if (const auto input = inputs_.input(number)) input->listen(samples);
            loudspeaker_.hear(number, samples);
            put_sound(samples, number, blocks);
        }
        for (const SoundBlock& block : blocks)
            queue_.push(block, start_ + (sound_until_ += kBlockTime));
    }
    return sound_until_ + kBlockTime + (loudspeaker_.is_playing() ? 0ms : kSoundWaits);
}

}  // namespace platform::board
