#include "server/engine/recording/capture/picture_queue.h"

#include <malloc.h>

#include <utility>

namespace zn {

namespace {

constexpr size_t kMostWaiting = 4096;
// A picture of each camera. What a pause has needed beyond it is given back to the system.
constexpr size_t kMostSpare = 16;

}  // namespace

std::vector<uint8_t> PictureQueue::Buffer(size_t bytes) {
    std::vector<uint8_t> buffer;
    {
        std::lock_guard guard(lock_);
        if (!spare_.empty()) {
            buffer = std::move(spare_.back());
            spare_.pop_back();
        }
    }
    buffer.resize(bytes);
    return buffer;
}

bool PictureQueue::Push(CapturedPicture picture) {
    {
        std::lock_guard guard(lock_);
        if (waiting_.size() >= kMostWaiting ||
            waiting_bytes_ + picture.pixels.size() > most_bytes_) {
            return false;
        }
        waiting_bytes_ += picture.pixels.size();
        has_swollen_ |= waiting_bytes_ > most_bytes_ / 16;
        waiting_.push_back(std::move(picture));
    }
    filled_.notify_one();
    return true;
}

std::optional<CapturedPicture> PictureQueue::Pop() {
    std::unique_lock guard(lock_);
    filled_.wait(guard, [&] { return closed_ || !waiting_.empty(); });
    if (waiting_.empty()) return std::nullopt;
    CapturedPicture picture = std::move(waiting_.front());
    waiting_.pop_front();
    waiting_bytes_ -= picture.pixels.size();
    return picture;
}

void PictureQueue::GiveBack(std::vector<uint8_t> pixels) {
    std::unique_lock guard(lock_);
    if (!pixels.empty() && spare_.size() < kMostSpare) spare_.push_back(std::move(pixels));
    if (!waiting_.empty() || !std::exchange(has_swollen_, false)) return;
    guard.unlock();
    malloc_trim(0);  // the heap would keep what the pause has needed
}

void PictureQueue::Close() {
    {
        std::lock_guard guard(lock_);
        closed_ = true;
    }
    filled_.notify_all();
}

}  // namespace zn
