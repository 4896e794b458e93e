// Pictures on their way from the capture thread to the record thread, all cameras in the order of
// their arrival. It holds enough to bridge a drive that pauses, and never makes the capture thread
// wait.
#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>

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
    // Planar 4:2:0 in the order Y, U, V; null while the camera has no signal. In the queue it is
    // also null when the picture is not to be recorded.
    std::shared_ptr<const uint8_t> pixels;
    RecordOrder order{};  // decided when it was captured, however late it is written

    size_t bytes() const;  // of the pixels
};

class PictureQueue {
 public:
    // While the record thread is too slow, the queue holds at most `most_bytes`: more would only
    // reach the disk later, and be lost in a power cut. When that thread has taken no picture for
    // two seconds, the limit is `most_in_pause` until the queue is empty.
    PictureQueue(size_t most_bytes, size_t most_in_pause)
        : most_bytes_(most_bytes), most_in_pause_(most_in_pause) {}

    bool Push(CapturedPicture picture);  // false when it is full

    // Sleeps until there is one. Nothing when the queue is closed and empty.
    std::optional<CapturedPicture> Pop();
    void Close();

 private:
    const size_t most_bytes_, most_in_pause_;
    std::mutex lock_;  // guards the rest
    std::condition_variable filled_;
    std::deque<CapturedPicture> waiting_;
    size_t waiting_bytes_ = 0;
    utime taken_ = 0;  // the time of the newest picture in the queue when Pop last took one
    bool has_paused_ = false, has_swollen_ = false;  // since it was last empty
    bool closed_ = false;
};

}  // namespace zn
