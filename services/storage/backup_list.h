// Handing a job to the backup console of this PC, through "baklist.xml".
#pragma once

#include "services/packets/store_bodies.h"

namespace zn {

// Appends it, with its password protected. The caller tells the backup console.
bool add_to_backup_list(PKB_REMOTE_BACKUP_REQ job);

}  // namespace zn
