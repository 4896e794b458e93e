// "baklist.xml", the list of backup jobs of this PC, is changed by the recorder and by consoles.
// Each holds this lock from opening the file until it has saved it.
#pragma once

#include <string>

#include "common/types.h"

namespace zn {

std::u16string backup_list_path();  // beside the programs

class BackupListLock {
 public:
    BackupListLock();
    ~BackupListLock();
    BackupListLock(const BackupListLock&) = delete;
    BackupListLock& operator=(const BackupListLock&) = delete;

    // False when another program has held the lock for some seconds.
    explicit operator bool() const { return held_; }

 private:
    const Handle mutex_;
    const bool held_;
};

}  // namespace zn
