// Holds what the disks say about their health against their own thresholds and a temperature limit.
// The first fault is logged and becomes the recorder's disk error state; good values are logged
// once a day.
#pragma once

#include <array>
#include <span>

#include "common/disks/hdd_smart.h"

namespace zn {

class DiskHealth;
class ServerLog;

class DiskCheck {
 public:
    struct Disk {
        _tagSmartThreshold values, thresholds;
    };

    explicit DiskCheck(ServerLog& log) : log_(log) {}
    void Run(DiskHealth& health);
    // The same for values that were read, at a time of the clock that never steps.
    void Judge(std::span<const Disk> disks, int64_t now, DiskHealth& health);

 private:
    bool JudgeTemperature(int celsius, int64_t now, DiskHealth& health);
    bool IsReportDue(size_t attribute, int64_t now);

    ServerLog& log_;
    bool told_blind_ = false;
    std::array<int64_t, 5> reported_{};  // of each attribute with a text; 0: never
};

}  // namespace zn
