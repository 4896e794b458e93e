#include "server/engine/recording/capture/picture_queue.h"

#include <malloc.h>

#include <utility>

#include "common/time/utime.h"
#include "media/base/video_formats.h"

namespace zn {

size_t CapturedPicture::bytes() const {
    return pixels ? vdf_calc_size(resolution, kCapturedYvu) : 0;
}

bool PictureQueue::Push(CapturedPicture picture) {
    constexpr size_t kMostWaiting = 16384;
    constexpr utime kPause = 2 * kSecond;
    {
        std::lock_guard guard(lock_);
        if (waiting_.empty()) {
            has_paused_ = false;
            taken_ = picture.time;
        }
        has_paused_ |= picture.time - taken_ > kPause;
        const size_t bytes = waiting_bytes_ + picture.bytes();
        const size_t most_bytes = has_paused_ ? most_in_pause_ : most_bytes_;
        if (waiting_.size() >= kMostWaiting || bytes > most_bytes) return false;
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
        malloc_trim(0);  // otherwise the heap could keep the memory of all pictures that waited
        guard.lock();
    }
    filled_.wait(guard, [&] { return closed_ || !waiting_.empty(); });
    if (waiting_.empty()) return std::nullopt;
    taken_ = waiting_.back().time;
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
