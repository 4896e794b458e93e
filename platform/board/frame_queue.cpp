#include "platform/board/frame_queue.h"

#include <algorithm>
#include <utility>

#include "platform/board/turns.h"

namespace platform::board {
namespace {

int64_t ms_of(std::chrono::steady_clock::time_point time) {
    return time.time_since_epoch() / std::chrono::milliseconds(1);
}

}  // namespace

void FrameQueue::push(Capture capture) {
    const std::lock_guard lock(mutex_);
    Camera& camera = cameras_[capture.form.channel];
    while (!camera.waiting.empty() && capture.time - camera.waiting.front().time > kMostLate) {
        camera.dropped += !camera.waiting.front().form.lost;
        camera.waiting.pop_front();
    }
    camera.waiting.push_back(std::move(capture));
}

void FrameQueue::push(const SoundBlock& sound, std::chrono::steady_clock::time_point time) {
    const std::lock_guard lock(mutex_);
    while (!sound_.empty() && time - sound_.front().second > kMostLate) sound_.pop_front();
    sound_.emplace_back(sound, time);
}

void FrameQueue::announce() { changed_.notify_all(); }

void FrameQueue::clear() {
    const std::lock_guard lock(mutex_);
    for (Camera& camera : cameras_) camera.waiting.clear();
    sound_.clear();
    ++clearings_;
    changed_.notify_all();
}

void FrameQueue::clear(int camera) {
    const std::lock_guard lock(mutex_);
    for (const Capture& capture : std::exchange(cameras_[camera].waiting, {})) {
        cameras_[camera].dropped += !capture.form.lost;
    }
}

bool FrameQueue::is_empty() const {
    return sound_.empty() &&
           std::ranges::all_of(cameras_, [](const Camera& c) { return c.waiting.empty(); });
}

void FrameQueue::wait(int milliseconds) {
    std::unique_lock lock(mutex_);
    changed_.wait_for(lock, std::chrono::milliseconds(milliseconds),
                      [&, before = clearings_] { return !is_empty() || clearings_ != before; });
}

void FrameQueue::lend_oldest(Camera& camera) {
    const Capture& capture = camera.waiting.front();
    for (int field = 0; field <= capture.form.full_height; ++field) {
        FrameDescriptor& descriptor = batch_.emplace_back(capture.form);
        descriptor.turn = ms_of(capture.time);
        descriptor.second_field = field == 1;
        descriptor.sequence = camera.sequence + field;
        if (descriptor.lost) continue;
        const Picture& picture = capture.fields[field];
        descriptor.data = picture.plane(0);
        for (int plane = 0; plane < 3; ++plane)
            descriptor.planes[plane] = {picture.plane(plane), picture.step(plane)};
        descriptor.owner = picture.owner();
        camera.lent.push_back(picture);
    }
    camera.sequence += 2;  // stays even, so that the number of a second field never wraps to 0
    camera.waiting.pop_front();
}

FrameBatch FrameQueue::take() {
    const std::lock_guard lock(mutex_);
    batch_.clear();
    for (Camera& camera : cameras_) {
        if (!camera.waiting.empty()) lend_oldest(camera);
    }
    if (!sound_.empty()) {
        batch_sound_ = sound_.front().first;
        FrameDescriptor& descriptor = batch_.emplace_back();
        descriptor.kind = FrameDescriptor::Kind::kAudio;
        descriptor.data = batch_sound_.data();
        descriptor.turn = ms_of(sound_.front().second);
        sound_.pop_front();
    }
    return batch_;
}

void FrameQueue::release(int camera, const uint8_t* data) {
    const std::lock_guard lock(mutex_);
    std::vector<Picture>& lent = cameras_[camera].lent;
    const auto found = std::ranges::find(lent, data, [](const Picture& p) { return p.plane(0); });
    if (found != lent.end()) lent.erase(found);
}

void FrameQueue::count_dropped(int camera, int pictures) {
    const std::lock_guard lock(mutex_);
    cameras_[camera].dropped += pictures;
}

int FrameQueue::take_dropped(int camera) {
    const std::lock_guard lock(mutex_);
    return std::exchange(cameras_[camera].dropped, 0);
}

}  // namespace platform::board
