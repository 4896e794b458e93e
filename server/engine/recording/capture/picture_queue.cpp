#include "server/engine/recording/capture/picture_queue.h"

#include <malloc.h>

#include <utility>

#include "media/base/video_formats.h"

namespace zn {

size_t CapturedPicture::bytes() const {
    return pixels ? vdf_calc_size(resolution, kCapturedYvu) : 0;
}

bool PictureQueue::Push(CapturedPicture picture) {
    constexpr size_t kMostWaiting = 4096;
    {
        std::lock_guard guard(lock_);
        const size_t bytes = waiting_bytes_ + picture.bytes();
        if (waiting_.size() >= kMostWaiting || bytes > most_bytes_) return false;
        waiting_bytes_ = bytes;
        has_swollen_ |= waiting_bytes_ > most_bytes_ / 16;
        waiting_.push_back(std::move(picture));
    }
    filled_.notify_one();
    return true;
}

std::optional<CapturedPicture> PictureQueue::Pop() {
    std::unique_lock guard(lock_);
    if (waiting_.empty() && std::exchange(has_swollen_, false)) {
        guard.unlock();
        malloc_trim(0);  // the heap would keep what a pause has needed
        guard.lock();
    }
    filled_.wait(guard, [&] { return closed_ || !waiting_.empty(); });
    if (waiting_.empty()) return std::nullopt;
    CapturedPicture picture = std::move(waiting_.front());
    waiting_.pop_front();
    waiting_bytes_ -= picture.bytes();
    return picture;
}

void PictureQueue::Close() {
    {
        std::lock_guard guard(lock_);
        closed_ = true;
    }
    filled_.notify_all();
}

}  // namespace zn
