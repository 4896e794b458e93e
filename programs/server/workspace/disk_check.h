// Compares what the disks say about their health with their own thresholds and a temperature limit.
// Logs each value of each disk once a day, however often the recorder restarts.
#pragma once

#include <span>
#include <string>

#include "common/disks/hdd_smart.h"

namespace zn {

class DiskHealth;
class ServerLog;

class DiskCheck {
 public:
    struct Disk {
        std::u16string name;
        _tagSmartThreshold values, thresholds;
    };

    explicit DiskCheck(ServerLog& log) : log_(log) {}
    void Run(DiskHealth& health);
    void Judge(std::span<const Disk> disks, utime now);

 private:
    ServerLog& log_;
    bool told_blind_ = false;
};

}  // namespace zn
