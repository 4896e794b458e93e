// "baklist.xml" of this PC: the backups that its consoles and recorder have ordered, until the
// backup console has made them.
#pragma once

#include <functional>

#include "services/packets/store_bodies.h"

namespace zn {

// A job with the user who has ordered it, and with what the backup console notes about it. From
// these notes it knows what to do after it was killed.
struct ListedBackup : PKB_REMOTE_BACKUP_REQ {
    std::u16string orderer = {};           // the user on another PC who has ordered it
    std::u16string orderer_password = {};  // with which he was logged in
    int64_t number = 0;                    // 0 before the backup console has seen the job
    uint32_t begun = 0;                    // how often it was begun
    std::u16string folder = {};            // exists as soon as the backup is complete
    std::u16string failure = {};           // what to tell of it in the end, as in BackupOutcome
    std::u16string remark = {};
    std::u16string entry = {};  // of the schedule, if this is its run; "" for an export
    utime due = 0;              // when that run was to start

    bool operator==(const ListedBackup&) const = default;
};

// Appends a job, with its passwords protected. The caller tells the backup console.
bool add_to_backup_list(const ListedBackup& job);

// What to do with a job after `look` has seen it.
enum class ListedJob { kKept, kChanged, kRemoved };
// Calls `look` with each job in order, its passwords readable. `look` must not wait, because other
// programs want the list. Returns false when the list can't be read or saved: then it is as it was.
bool edit_backup_list(const std::function<ListedJob(ListedBackup& job)>& look);

}  // namespace zn
