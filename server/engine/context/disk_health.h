// What the PC's disks say about their health, and whether one of them is in danger.
#pragma once

#include <atomic>

#include "common/disks/hdd_smart.h"
#include "common/sync/cs.h"

namespace zn {

class DiskHealth {
 public:
    // Finds the disks and has them keep their values.
    void Init();

    int GetHddDeviceCnt() const;
    // 1 when both could be read.
    int GetHddStatus(int disk, _tagSmartAttribute* attributes, _tagSmartThreshold* thresholds);

    void SetHddStatus(bool error) { error_ = error; }
    bool IsHddError() const { return error_; }

 private:
    mutable Cs lock_;  // guards the reader
    HddSmart smart_;
    std::atomic<bool> error_ = false;
};

}  // namespace zn
