// Who on another PC has ordered a backup. The order may wait for days, and he may be gone by then.
#pragma once

#include "services/storage/backup_list.h"

namespace zn {

// Whether he could order it again, by the accounts as they are now. What was ordered on this PC
// needs no right. Reads files.
bool may_still_order(const ListedBackup& job);

}  // namespace zn
