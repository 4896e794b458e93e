// What lies where a storage belongs. Its drive may be away, another disk in its place, or somebody
// may have deleted it.
#pragma once

#include <string>

#include "common/ids/guid.h"
#include "store/blockdb/files/storage_lock.h"

namespace zn {

enum class Found {
    kNothing,    // the drive is gone, cannot be read, or shows its bare folder without a disk
    kNoStorage,  // its disk, a new one or one from which the storage was deleted
    kTaken,      // another program records there
    kOurs,       // the storage with the mark (see read_mark): nobody has recorded there since
    kAnother,    // one that is to be opened with its own lists
};

// Takes the lock of the storage that is there, if it can.
Found find_storage(const std::u16string& path, const ZNGUID& mark, StorageLock& lock);

// Whether its drive does what is asked of it (see platform::drive_answers).
bool place_answers(const std::u16string& storage);

// Notes that its disk is there now: by that kNothing and kNoStorage are told apart.
void remember_disk(const std::u16string& storage);

}  // namespace zn
