// What the PC's disks say about their health.
#pragma once

#include "common/disks/hdd_smart.h"
#include "common/sync/cs.h"

namespace zn {

class DiskHealth {
 public:
    // Finds the disks, and has them measure and keep their health values.
    void Init();

    int GetHddDeviceCnt() const;
    // 1 when both could be read.
    int GetHddStatus(int disk, _tagSmartAttribute* attributes, _tagSmartThreshold* thresholds);

 private:
    mutable Cs lock_;  // guards the reader
    HddSmart smart_;
};

}  // namespace zn
