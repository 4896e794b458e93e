// Finds motion between a frame and the one before it, in blocks that a user has drawn.
//
// A frame is cut into cells of 4 x 4 pixels. A cell moves when its sum of luma changes by more than
// the sensitivity allows; so noise cancels out, and light that changes slowly never adds up. A zone
// is a grid of blocks over the whole frame, each of many cells.
//
// Only one thread at a time may use a detector. Every function accepts a null detector or the
// number of a missing zone.
#pragma once

#include "media/image/motion/motion_detector.h"

namespace zn {

using HMOTDET = MotionDetector*;

HMOTDET CreateMotDet();  // null when memory runs out
void DestroyMotDet(HMOTDET detector);
// Forgets the last frame. The next one is only remembered, because there is nothing to compare it
// with.
void ResetMotDet(HMOTDET detector);

// Adds a zone without a grid and with sensitivity 50, or removes one.
void SetMotDetZone(HMOTDET detector, int zone, int on);
int IsMotDetZone(HMOTDET detector, int zone);
int GetMotDetZoneCount(HMOTDET detector);

// Sets the grid, 1 to 255 blocks a side; map[row][column] is not 0 for a watched block. Also resets
// the detector.
void SetMotDetBlk(HMOTDET detector, int zone, const uint8_t* const* map, int columns, int rows);
int GetMotDetBlkCount(HMOTDET detector, int zone, int& columns, int& rows);
// `sensitivity` goes from 1 to 100, the most sensitive. 0 switches the zone off; switching it on
// again resets the detector.
void SetMotDetSens(HMOTDET detector, int zone, int sensitivity);

// 1 when a watched block of any zone moved. Takes packed 4:2:2 and planar 4:2:0 pictures.
int MotDet(HMOTDET detector, const uint8_t* frame, VIDDATFMT format);

// What the last frame showed. GetMotDet gives the number of cells that moved in a block, at most
// 255, or writes it for each block into out[row][column]. GetMotDetDiffVal tells how much a block
// changed: 0 when none of its cells moved, -1 outside the grid or without a zone.
int GetMotDet(HMOTDET detector, int zone, int row, int column);
int GetMotDet(HMOTDET detector, int zone, uint8_t* const* out);
int GetMotDetDiffVal(HMOTDET detector, int zone, int row, int column);

// ---- Only for programs outside the suite

// The base of the classes that hold a detector. Copies share the detector; only Destroy deletes it,
// for all of them.
template <class Detector>
class MotionHolder {
 public:
    virtual ~MotionHolder() = default;

    void Destroy() {
        DestroyMotDet(detector_);
        detector_ = nullptr;
    }
    void SetZone(int zone, int on) { SetMotDetZone(detector_, zone, on); }
    int IsZone(int zone) const { return IsMotDetZone(detector_, zone); }
    int GetZoneCount() const { return GetMotDetZoneCount(detector_); }
    int SetBlk(int zone, const uint8_t* const* map, int columns, int rows) {
        SetMotDetBlk(detector_, zone, map, columns, rows);
        return detector_ != nullptr;
    }
    int SetSens(int zone, int sensitivity) {
        SetMotDetSens(detector_, zone, sensitivity);
        return detector_ != nullptr;
    }
    int GetDetBlk(int zone, uint8_t* const* out) const { return GetMotDet(detector_, zone, out); }
    int IsDetBlk(int zone, int row, int column) const {
        return GetMotDet(detector_, zone, row, column);
    }

 protected:
    Detector* detector_ = nullptr;
};

class ZnMotDet : public MotionHolder<MotionDetector> {
 public:
    void Init() { detector_ = CreateMotDet(); }
    void Reset() { ResetMotDet(detector_); }
    int Detect(const uint8_t* frame, VIDDATFMT format) { return MotDet(detector_, frame, format); }
};

}  // namespace zn
