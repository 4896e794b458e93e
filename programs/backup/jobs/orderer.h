// Checks the rights of the user on another PC who has ordered a backup. The order may wait for
// days, and by then he may have lost them.
#pragma once

#include "services/storage/backup_list.h"

namespace zn {

// Whether the user could order this job again, by the accounts as they are now. A job that was
// ordered on this PC needs no right. Reads files.
bool may_still_order(const ListedBackup& job);

}  // namespace zn
