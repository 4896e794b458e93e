// Finds out what lies at the path of a storage. Its drive may be away, another disk may be in its
// place, or somebody may have deleted the storage.
#pragma once

#include <string>

#include "common/ids/guid.h"
#include "store/blockdb/files/storage_lock.h"

namespace zn {

enum class Found {
    kNothing,    // the drive is gone or cannot be read, or its disk is not mounted at its folder
    kNoStorage,  // the disk is there, but new, or the storage was deleted from it
    kTaken,      // another program records there
    kOurs,       // still the storage with `mark` (see read_mark): nobody else has recorded there
    kAnother,    // another storage, to be opened with its own lists
};

// Takes the lock of the storage that is there, if it can.
Found find_storage(const std::u16string& path, const ZNGUID& mark, StorageLock& lock);

// Whether the storage's drive answers (see platform::drive_answers). Always true for the copy of a
// storage in some other folder: its drive is not asked.
bool place_answers(const std::u16string& storage);

// Notes that the storage's disk is there now. By this note, find_storage later tells kNoStorage
// from kNothing.
void remember_disk(const std::u16string& storage);

}  // namespace zn
