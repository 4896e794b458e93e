// Choosing the drives for a new store without asking anybody.
#pragma once

#include <string>
#include <vector>

#include "media/records/drive_allocation.h"

namespace zn {

// Marks the drives of these letters as `in_use`. Without letters: all that have room, and on a PC
// that has none but its system drive a new one in the root. Else `why_not` is a sentence.
bool choose_first_drives(const std::string& letters, std::vector<DB_ALLOC_ITEM>& drives,
                         std::u16string& why_not);

}  // namespace zn
