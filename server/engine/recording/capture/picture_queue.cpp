#include "server/engine/recording/capture/picture_queue.h"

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
        if (waiting_bytes_ + bytes > most_bytes_) return {};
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
        if (waiting_.size() >= kMostWaiting) return false;
        waiting_bytes_ += picture.pixels.size();
        waiting_.push_back(std::move(picture));
    }
    filled_.notify_one();
    return true;
}

std::optional<CapturedPicture> PictureQueue::Pop(int ms) {
    std::unique_lock guard(lock_);
    filled_.wait_for(guard, std::chrono::milliseconds(ms),
                     [&] { return closed_ || !waiting_.empty(); });
    if (waiting_.empty()) return std::nullopt;
    CapturedPicture picture = std::move(waiting_.front());
    waiting_.pop_front();
    waiting_bytes_ -= picture.pixels.size();
    return picture;
}

void PictureQueue::GiveBack(std::vector<uint8_t> pixels) {
    std::lock_guard guard(lock_);
    if (!pixels.empty() && spare_.size() < kMostSpare) spare_.push_back(std::move(pixels));
}

void PictureQueue::Close() {
    {
        std::lock_guard guard(lock_);
        closed_ = true;
    }
    filled_.notify_all();
}

bool PictureQueue::is_over() const {
    std::lock_guard guard(lock_);
    return closed_ && waiting_.empty();
}

}  // namespace zn
