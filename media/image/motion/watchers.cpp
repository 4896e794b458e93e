#include "media/image/motion/watchers.h"

#include <algorithm>
#include <utility>

namespace zn {

namespace {

constexpr int64_t kMotionPause = 100;
// After this long without a look, for example during a video loss, the last picture is too old to
// be compared with.
constexpr int64_t kMotionMemory = 3000;
constexpr int64_t kObjectPause = 300;
constexpr int64_t kObjectWindow = 3000;

void set_zone(MotionDetector& detector, const WatchZone& zone) {
    constexpr int kMost = std::tuple_size_v<decltype(zone.rows)>;
    const int side = std::min<int>(zone.blocks, kMost);
    uint8_t grid[kMost][kMost];
    const uint8_t* rows[kMost];
    for (int row = 0; row < kMost; row++) {
        for (int column = 0; column < kMost; column++)
            grid[row][column] = zone.rows[row] >> column & 1;
        rows[row] = grid[row];
    }
    SetMotDetZone(&detector, 0, 0);
    SetMotDetZone(&detector, 0, 1);
    SetMotDetBlk(&detector, 0, rows, side, side);
    SetMotDetSens(&detector, 0, zone.level);
}

BlockRows moved_blocks(const MotionDetector& detector) {
    BlockRows rows{};
    const auto zone = detector.zones.find(0);
    if (zone == detector.zones.end()) return rows;
    for (int row = 0; row < zone->second.rows; row++) {
        for (int column = 0; column < zone->second.columns; column++) {
            const bool moved = zone->second.detected[zone->second.index_of(row, column)];
            rows[row] |= uint64_t{moved} << column;
        }
    }
    return rows;
}

}  // namespace

BlockRows MotionDetectControl::moved() const { return moved_blocks(detector_); }
BlockRows ObjWchControl::moved() const { return moved_blocks(watcher_); }

int MotionDetectControl::GetMotionDetect(const uint8_t* picture, uint16_t resolution,
                                         const WatchZone& zone, int64_t now) {
    if (looked_ && now - *looked_ < kMotionPause) return -1;
    if (zone_ != zone) set_zone(detector_, zone_.emplace(zone));
    if (looked_ && now - *looked_ > kMotionMemory) ResetMotDet(&detector_);
    looked_ = now;
    const int motion = MotDet(&detector_, picture, {resolution, kDecodedYvu});
    if (!motion) moving_ = false;
    return motion;
}

bool MotionDetectControl::BeginsEvent(bool is_recorded, int64_t post_ms, int64_t now) {
    if (std::exchange(moving_, true) || is_recorded || now < event_end_) return false;
    event_end_ = now + post_ms;
    return true;
}

int ObjWchControl::GetObjectWatch(const uint8_t* picture, uint16_t resolution,
                                  const WatchZone& zone, int64_t now) {
    if (zone_ != zone) {
        set_zone(watcher_, zone_.emplace(zone));
        ResetObjWch(&watcher_);
        detected_.reset();
    }
    if (detected_ && now - *detected_ < kObjectPause) return 0;
    if (!ObjWch(&watcher_, picture, {resolution, kDecodedYvu}, now)) return 0;
    const bool second = detected_ && now - *detected_ <= kObjectWindow;
    detected_ = now;
    if (!second) ResetObjWch(&watcher_);
    return second;
}

}  // namespace zn
