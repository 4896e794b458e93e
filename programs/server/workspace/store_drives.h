// Finding the drives of the store at the start, when some of them may still be coming up.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "media/records/drive_allocation.h"

namespace zn {

// Waits for a drive for this time. False ends the waiting for good.
using WaitForDrive = std::function<bool(char16_t letter, int64_t ms)>;

// The PC's drives. When no drive with recordings is there, this waits for those on which the store
// lay at the last run, a hundred times at most. A drive that does not come stays in the list and
// `in_use`, so that the store takes it up when it is back.
std::vector<DB_ALLOC_ITEM> find_store_drives(const WaitForDrive& wait);

// Whether there is a store, that is, whether a drive is `in_use`. If none of these drives takes
// recordings now, also marks a free drive as `in_use`, so that recording goes on there. Without a
// free drive, the store is opened all the same: what can be read is played, and recording begins
// when a drive is back.
bool has_store(std::vector<DB_ALLOC_ITEM>& drives);

}  // namespace zn
