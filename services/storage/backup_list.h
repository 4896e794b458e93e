// "baklist.xml" of this PC: the backups that its consoles and recorder have ordered, until the
// backup console has made them.
#pragma once

#include <functional>

#include "services/packets/store_bodies.h"

namespace zn {

// With it goes who has ordered it, and then what the backup console notes for itself: it knows by
// that what to do after it was killed.
struct ListedBackup : PKB_REMOTE_BACKUP_REQ {
    std::u16string orderer = {};           // the user on another PC who has ordered it
    std::u16string orderer_password = {};  // with which he was logged in
    int64_t number = 0;                    // 0 before it has seen the job
    uint32_t begun = 0;                    // how often
    std::u16string folder = {};            // which is there as soon as the backup is made
    std::u16string failure = {};           // what is to be said of it then, as in BackupOutcome
    std::u16string remark = {};
    std::u16string entry = {};  // of the schedule whose run it is; "" for an export
    utime due = 0;              // when that run was to start

    bool operator==(const ListedBackup&) const = default;
};

// Appends it, with its password protected. The caller tells the backup console.
bool add_to_backup_list(const ListedBackup& job);

// What becomes of a job that was looked at.
enum class ListedJob { kKept, kChanged, kRemoved };
// Shows `look` the jobs in their order, with their passwords readable. It must not wait: other
// programs want the list. False when it cannot be read, or not be saved: then it is as it was.
bool edit_backup_list(const std::function<ListedJob(ListedBackup& job)>& look);

}  // namespace zn
