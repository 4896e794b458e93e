// Finding the drives of the store at the start, when some of them may still be coming up.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "media/records/drive_allocation.h"

namespace zn {

// Waits so long for a drive; false ends the waiting for good.
using WaitForDrive = std::function<bool(char16_t letter, int64_t ms)>;

// The PC's drives, after ten waits at most for those on which the store lay at the last run. One
// that does not come stays in the list and `in_use`, so that the store takes it up when it is back.
std::vector<DB_ALLOC_ITEM> find_store_drives(const WaitForDrive& wait);

// Whether one of them holds a part of the store. When there is a store and all of it is absent,
// `why_not` tells so: a new one would later push it aside.
bool has_store(const std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not);

}  // namespace zn
