// Finding the drives of the store at the start, when some of them may still be coming up.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "media/records/drive_allocation.h"

namespace zn {

// Waits so long for a drive; false ends the waiting for good.
using WaitForDrive = std::function<bool(char16_t letter, int64_t ms)>;

// The PC's drives, after a hundred waits at most for those on which the store lay at the last run,
// and which are absent, late or empty. One that does not come stays in the list and `in_use`, so
// that the store takes it up when it is back.
std::vector<DB_ALLOC_ITEM> find_store_drives(const WaitForDrive& wait);

// Whether the store can be opened on them. When there is one and none of its drives takes
// recordings, a free drive of the list goes on with it, or one that `add_drive` adds. Without any,
// what can be read is played, and if all is absent `why_not` tells so: a new store would later push
// it aside.
bool has_store(
    std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not,
    const std::function<bool()>& add_drive = [] { return false; });

}  // namespace zn
