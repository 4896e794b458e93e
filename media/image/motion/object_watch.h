// Reports when the watched part of a picture changes between still and moving: live (object watch)
// and over recordings (object search). Reports are at least three seconds apart, unless the watcher
// is reset between them.
//
// The functions for both (ObjWch and ObjSch) are the same. Zones, blocks and sensitivities work as
// in motion detection.
#pragma once

#include "media/image/motion/motion_detection.h"

namespace zn {

class ObjectWatcher : public MotionDetector {
 public:
    int watch(const uint8_t* frame, VIDDATFMT format, utime time);
    void start_over();
    void forget_time() { last_report_ = 0; }

 private:
    int frames_ = 0;  // examined since the last report; the first only seeds the detector
    int last_state_ = 0;
    bool reported_ = false;
    utime last_report_ = 0;
};

using HOBJWCH = ObjectWatcher*;
using HOBJSCH = ObjectWatcher*;

HOBJWCH CreateObjWch();  // null when memory runs out
void ResetObjWch(HOBJWCH watcher);
// 1 when the state changed. `time` is the frame's, in milliseconds.
int ObjWch(HOBJWCH watcher, const uint8_t* frame, VIDDATFMT format, utime time);

inline constexpr auto& DestroyObjWch = DestroyMotDet;
inline constexpr auto& SetObjWchZone = SetMotDetZone;
inline constexpr auto& IsObjWchZone = IsMotDetZone;
inline constexpr auto& GetObjWchZoneCount = GetMotDetZoneCount;
inline constexpr auto& GetObjWchBlkCount = GetMotDetBlkCount;
inline constexpr auto& SetObjWchBlk = SetMotDetBlk;
inline constexpr auto& SetObjWchSens = SetMotDetSens;
inline constexpr auto& GetObjWchDiffVal = GetMotDetDiffVal;

inline constexpr auto& CreateObjSch = CreateObjWch;
inline constexpr auto& ResetObjSch = ResetObjWch;
inline constexpr auto& ObjSch = ObjWch;
inline constexpr auto& DestroyObjSch = DestroyMotDet;
inline constexpr auto& SetObjSchZone = SetMotDetZone;
inline constexpr auto& IsObjSchZone = IsMotDetZone;
inline constexpr auto& GetObjSchZoneCount = GetMotDetZoneCount;
inline constexpr auto& GetObjSchBlkCount = GetMotDetBlkCount;
inline constexpr auto& SetObjSchBlk = SetMotDetBlk;
inline constexpr auto& SetObjSchSens = SetMotDetSens;
inline constexpr auto& GetObjSchDiffVal = GetMotDetDiffVal;

// ---- Only for programs outside the suite

// Lets the next frame be examined at once, even within the three seconds after a report.
void ResetObjWchFrameTime(HOBJWCH watcher);

inline int GetObjWch(HOBJWCH watcher, int zone, int row, int column) {
    return GetMotDet(watcher, zone, row, column);
}
inline int GetObjWch(HOBJWCH watcher, int zone, uint8_t* const* out) {
    return GetMotDet(watcher, zone, out);
}
inline int GetObjSch(HOBJSCH searcher, int zone, int row, int column) {
    return GetMotDet(searcher, zone, row, column);
}
inline int GetObjSch(HOBJSCH searcher, int zone, uint8_t* const* out) {
    return GetMotDet(searcher, zone, out);
}

class ZnObjWch : public MotionHolder<ObjectWatcher> {
 public:
    void Init() { detector_ = CreateObjWch(); }
    void Reset() { ResetObjWch(detector_); }
    int Watch(const uint8_t* frame, VIDDATFMT format, utime time) {
        return frame ? ObjWch(detector_, frame, format, time) : 0;
    }
};

class ZnObjSch : public MotionHolder<ObjectWatcher> {
 public:
    void Init() { detector_ = CreateObjSch(); }
    void Reset() { ResetObjSch(detector_); }
    int Search(const uint8_t* frame, VIDDATFMT format, utime time) {
        return frame ? ObjSch(detector_, frame, format, time) : 0;
    }
};

}  // namespace zn
