// Tells what a drive holds of recording databases, and how large a backup of recordings would be.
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

// Returns a DriveUse, or kStoreBadArgument when `drive` is no drive letter. With kDriveRecorded and
// kDriveReleased, `usable` gets the bytes that a database may use on the drive; otherwise `free`
// gets the bytes that are free. A folder "ZNB" or "ZNB_Release" that has neither a schema nor
// recordings left is renamed to "ZNB_Free".
uint32_t GetZNBDriveInfoW(char16_t drive, uint64_t& total, uint64_t& usable, uint64_t& free);

// The bytes and the number of pictures that the channels (a bit each) recorded between two times,
// and the largest width and height among the first and the last picture of each channel. Only bytes
// and pictures of these `kinds` count, because a backup of events may fit where a backup of
// everything doesn't.
uint64_t GetBackupSize(ZNBEngine* engine, const tagZNBOpen* open, uint64_t channels, utime from,
                       utime to, uint32_t& width, uint32_t& height, uint32_t& count,
                       uint32_t kinds = ~0u);

}  // namespace zn
