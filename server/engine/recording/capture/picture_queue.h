// Pictures on their way from the capture thread to the record thread, all cameras in the order of
// their arrival. It holds enough to bridge a drive that pauses, and never makes its filler wait.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <vector>

#include "common/types.h"
#include "server/engine/scheduling/event_types.h"

namespace zn {

// How a picture is to be recorded.
struct RecordOrder {
    uint32_t type = kRecNone;
    int source = 0;  // of an event
    int quality = 0;
    bool watermark = false;
};

struct CapturedPicture {
    int camera = 0;
    utime time = 0;
    int clock_changes = 0;  // see Recordings::clock_changes
    uint16_t resolution = 0;
    std::vector<uint8_t> pixels;  // Y, V, U; none while the camera has no signal
    RecordOrder order{};          // decided when it was captured, however late it is written
};

class PictureQueue {
 public:
    explicit PictureQueue(size_t most_bytes) : most_bytes_(most_bytes) {}

    // Room for the pixels of a picture.
    std::vector<uint8_t> Buffer(size_t bytes);
    bool Push(CapturedPicture picture);  // false when it is full

    // Sleeps until there is one. Nothing when the queue is closed and empty.
    std::optional<CapturedPicture> Pop();
    void GiveBack(std::vector<uint8_t> pixels);

    void Close();

 private:
    const size_t most_bytes_;
    std::mutex lock_;  // guards the rest
    std::condition_variable filled_;
    std::deque<CapturedPicture> waiting_;
    size_t waiting_bytes_ = 0;
    std::vector<std::vector<uint8_t>> spare_;
    bool has_swollen_ = false;  // since it was last empty
    bool closed_ = false;
};

}  // namespace zn
