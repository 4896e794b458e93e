// "baklist.xml" of this PC: the backups that its consoles and recorder have ordered, until the
// backup console has made them.
#pragma once

#include <functional>

#include "services/packets/store_bodies.h"

namespace zn {

// A job, the user who has ordered it, and the backup console's notes about it. The notes tell the
// console how to go on after it was killed.
struct ListedBackup : PKB_REMOTE_BACKUP_REQ {
    std::u16string orderer = {};           // the user on another PC who has ordered it
    std::u16string orderer_password = {};  // with which he was logged in
    int64_t number = 0;                    // 0 before the backup console has seen the job
    uint32_t begun = 0;  // interrupted tries, and the one that runs now; the third is the last
    std::u16string folder = {};   // of the copy; doesn't exist before the copy is complete
    std::u16string failure = {};  // what BackupOutcome::failure will say
    std::u16string remark = {};
    std::u16string entry = {};  // the entry of the schedule that has ordered it; "" for an export
    utime due = 0;              // the start time that the schedule gave it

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
