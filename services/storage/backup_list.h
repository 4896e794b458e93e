// "baklist.xml" of this PC: the backups that its consoles and recorder have ordered, and that the
// backup console has not taken yet.
#pragma once

#include <functional>

#include "services/packets/store_bodies.h"

namespace zn {

// Appends it, with its password protected. The caller tells the backup console.
bool add_to_backup_list(PKB_REMOTE_BACKUP_REQ job);

// What becomes of a job that was looked at.
enum class ListedJob { kKept, kChanged, kRemoved };
// Shows `look` the jobs in their order, with their passwords readable. It must not wait: other
// programs want the list. False when it cannot be read, or not be saved: then it is as it was.
bool edit_backup_list(const std::function<ListedJob(PKB_REMOTE_BACKUP_REQ& job)>& look);

}  // namespace zn
