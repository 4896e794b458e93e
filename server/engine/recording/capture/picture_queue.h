// Pictures on their way from the capture thread to the record thread, all cameras in the order of
// their arrival. It holds enough to bridge a drive that pauses, and never makes its filler wait.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <vector>

#include "common/types.h"

namespace zn {

struct CapturedPicture {
    int camera = 0;
    utime time = 0;
    int clock_changes = 0;  // see Recordings::clock_changes
    uint16_t resolution = 0;
    std::vector<uint8_t> pixels;  // Y, V, U; none while the camera has no signal
};

class PictureQueue {
 public:
    explicit PictureQueue(size_t most_bytes) : most_bytes_(most_bytes) {}

    // Room for the pixels of a picture; none when the queue is full.
    std::vector<uint8_t> Buffer(size_t bytes);
    // False when it is full even for a picture without pixels.
    bool Push(CapturedPicture picture);

    // Nothing when the time ran out, or the queue is closed and empty.
    std::optional<CapturedPicture> Pop(int ms);
    void GiveBack(std::vector<uint8_t> pixels);

    void Close();
    bool is_over() const;  // closed and empty

 private:
    const size_t most_bytes_;
    mutable std::mutex lock_;  // guards the rest
    std::condition_variable filled_;
    std::deque<CapturedPicture> waiting_;
    size_t waiting_bytes_ = 0;
    std::vector<std::vector<uint8_t>> spare_;
    bool closed_ = false;
};

}  // namespace zn
