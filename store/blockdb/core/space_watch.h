// Whether a drive has room, with a gap between full and not full, so that recording does not jump
// between drives.
#pragma once

#include <cstdint>

namespace zn {

constexpr uint64_t kSpaceLowMark = 0x46A00000;   // recordings leave 1130 MiB free
constexpr uint64_t kSpaceHighMark = 0x5FA00000;  // a full drive has room again above 1530 MiB
constexpr uint64_t kOverwriteStep = 0x4000000;   // overwriting frees up to 64 MiB at a time

class SpaceWatch {
 public:
    // A drive that begins between the marks counts as full.
    explicit SpaceWatch(uint64_t free) : full_(free <= kSpaceHighMark) {}

    bool HasRoom(uint64_t free) {
        full_ = free <= (full_ ? kSpaceHighMark : kSpaceLowMark);
        return !full_;
    }

 private:
    bool full_;
};

}  // namespace zn
