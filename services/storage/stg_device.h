// The drives that a backup can be written to. The recorder finds them, and consoles get the list
// from it. Thread-safe.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/sync/cs.h"
#include "platform/disks/drives.h"
#include "services/storage/burn_handler.h"

namespace zn {

enum drivetype : uint32_t {
    DT_UNKNOWN = 0,
    DT_NO_ROOT = 0x1,
    DT_REMOVABLE = 0x2,  // also a fixed drive on USB
    DT_FIXED = 0x4,
    DT_REMOTE = 0x8,
    DT_CDRW = 0x10,
    DT_DVDRW = 0x20,
    DT_RAMDISK = 0x40,
};

struct tagDeviceInfo {
    uint32_t type = DT_UNKNOWN;  // drivetype
    int32_t recorder = 0;        // of a CD/DVD drive: its number in StarBurnHandler
    uint32_t letter = 0;
    std::u16string name;  // "[D:\]-label"
};

class StgDevice {
 public:
    virtual ~StgDevice() = default;

    // Lists the drives from C: on, whatever the argument, but network drives only for the customer
    // kOemPim. Returns the length of the list, as FindRemovableDevice does.
    int FindDevice(drivetype = DT_UNKNOWN);
    // Replaces the removable and USB drives in the list by those that are there now. When any other
    // drive has changed, lists all drives anew.
    int FindRemovableDevice();

    // A copy, because another thread may refresh the list at any time.
    std::vector<tagDeviceInfo> devices() const;

    // The drives that a file panel hides: bit 0 is A:, and 0xFFFFFFFF means that none is left.
    // `first_root`, when not null, has room for "D:\" and gets the first that is left.
    static uint32_t GetDriveMask(int no_store, int no_c, int no_a_b, int fixed_or_removable_only,
                                 int no_network, char16_t* first_root);

    // ---- Only for programs outside the suite
    int AddItem(const tagDeviceInfo* device);
    int GetDeviceCount() const;
    std::optional<tagDeviceInfo> GetDevice(int index) const;

    // `recorder` is the number of the disc drive, not the place in the list. These four return 0
    // when the list has no CD or DVD writer of that number.
    int EjectDevice(int recorder);
    int64_t GetDeviceFreeLBs(int recorder);  // bytes
    int IsErasableMedia(int recorder);
    int IsInsertedWritableMedia(int recorder);

    int EraseMedia(int recorder, int full);
    int GetMediaTrackInfo(int recorder, MediaTrackInfo* info);
    int GetMediaDiscInfo(int recorder, MediaDiscInfo* info);
    int GetMediaDeviceInfo(int recorder, MediaDeviceInfo* info);
    int GetStarburnStatus() const { return burner_.GetStarburnSts(); }
    int IsBurning() const { return burner_.IsBurning(); }
    uint64_t GetLastWritePrgs() const { return IsBurning() ? burner_.GetLastWriteProgress() : 0; }

 private:
    bool IsExistCDDVDMedia(int recorder) const;

    StarBurnHandler burner_;
    mutable Cs lock_;  // guards the rest
    std::vector<tagDeviceInfo> devices_;
    platform::DriveTable others_;  // not removable, as FindDevice last found them
};

}  // namespace zn
