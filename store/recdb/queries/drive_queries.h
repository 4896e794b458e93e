// What a drive has for the recording database, and what a backup of recordings takes.
#pragma once

#include "store/recdb/recording_database.h"

namespace zn {

enum DriveUse : uint32_t {
    kDriveUnreadable = 1,
    kDriveRecorded = 0x40000000,  // holds a database in use, in "ZNB"
    kDriveUnused,
    kDriveReleased,  // holds one that was given up and kept, in "ZNB_Release"
    kDriveFreed,     // holds the remains of one, in "ZNB_Free"
};

// A DriveUse, or kStoreBadArgument for what is no drive letter. A database may use `usable` bytes
// of a drive that has or had one; on others `free` are free. A folder "ZNB" or "ZNB_Release" that
// has no schema file left becomes "ZNB_Free".
uint32_t GetZNBDriveInfoW(char16_t drive, uint64_t& total, uint64_t& usable, uint64_t& free);

// The bytes and the number of pictures that the channels (a bit each) recorded between two times,
// and the largest width and height among them. Of these kinds only: a backup of events fits where
// one of everything doesn't.
uint64_t GetBackupSize(ZNBEngine* engine, const tagZNBOpen* open, uint64_t channels, utime from,
                       utime to, uint32_t& width, uint32_t& height, uint32_t& count,
                       uint32_t kinds = ~0u);

}  // namespace zn
