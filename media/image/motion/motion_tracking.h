// Tells where in the picture the motion is: moving blocks that touch each other make an object, and
// the result is the weighted centre of the strongest object or of all. Only programs outside the
// suite use it.
#pragma once

#include "media/image/motion/motion_detection.h"

namespace zn {

class MotionTracker;
using HMOTTRK = MotionTracker*;

HMOTTRK CreateMotTrk();  // null when memory runs out
void DestroyMotTrk(HMOTTRK tracker);
void ResetMotTrk(HMOTTRK tracker);
void SetMotTrkSens(HMOTTRK tracker, int sensitivity);  // as for a motion zone; 50 at first

// 1 when something moved.
int MotTrk(HMOTTRK tracker, const uint8_t* frame, VIDDATFMT format);

int GetMotTrkBlkCount(HMOTTRK tracker, int& columns, int& rows);
int GetMotTrk(HMOTTRK tracker, int row, int column);  // how many cells moved in the block

constexpr uint32_t kAllObjects = 2;  // any other mode: the strongest object
// `point` receives the place in pixels from the centre, to the right and upwards. It is right only
// for frames of 352 x 240 pixels. Returns 0 when nothing moved.
int GetMotTrkVec(HMOTTRK tracker, POINT& point, uint32_t mode);

}  // namespace zn
