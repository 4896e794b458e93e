// Motion detection and object watch on the pictures of one camera. Both set up their detector at
// the first picture, and again whenever the caller gives another zone. Times are in ms.
#pragma once

#include <array>
#include <optional>

#include "media/image/motion/object_watch.h"

namespace zn {

// The watched blocks of a picture. Bit c of rows[r] stands for the block in row r and column c.
struct WatchZone {
    uint16_t blocks = 0;  // rows of the grid, and as many columns
    uint16_t level = 0;   // sensitivity
    std::array<uint64_t, 32> rows{};
    bool operator==(const WatchZone&) const = default;
};
using BlockRows = decltype(WatchZone::rows);

class MotionDetectControl {
 public:
    // 1 for motion, 0 for none, -1 for a picture that came too soon after the last one and was not
    // examined.
    int GetMotionDetect(const uint8_t* picture, uint16_t resolution, const WatchZone& zone,
                        int64_t now);
    BlockRows moved() const;  // the blocks in which the last look found motion
    // Called after motion was found. Tells whether it begins a new event, or goes on with the last
    // one.
    bool BeginsEvent(bool is_recorded, int64_t post_ms, int64_t now);

 private:
    MotionDetector detector_;
    std::optional<WatchZone> zone_;
    std::optional<int64_t> looked_;
    bool moving_ = false;
    int64_t event_end_ = 0;
};

class ObjWchControl {
 public:
    // 1 when the picture in the zone has changed twice within three seconds.
    int GetObjectWatch(const uint8_t* picture, uint16_t resolution, const WatchZone& zone,
                       int64_t now);
    BlockRows moved() const;  // the blocks that changed at the last look

 private:
    ObjectWatcher watcher_;
    std::optional<WatchZone> zone_;
    std::optional<int64_t> detected_;
};

}  // namespace zn
