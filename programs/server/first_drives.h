// Choosing the drives for a new store.
#pragma once

#include <string>
#include <vector>

#include "media/records/drive_allocation.h"

namespace zn {

// Marks the drives for the new store as `in_use`. When it returns false, `why_not` says why.
//
// With letters, takes the drives of these letters. Returns false if one of them can't be recorded
// to.
//
// Without letters, takes all drives that can be recorded to. Drives with another recorder's
// recordings are taken only if there are no others. When it returns true, `why_not` tells of the
// drives that can't be recorded to. If the drive table names no drive for recordings, first adds a
// drive letter that stands for a folder in the suite's root folder.
bool choose_first_drives(const std::string& letters, std::vector<DB_ALLOC_ITEM>& drives,
                         std::u16string& why_not);

// For a dialog. The first returns the drives of the PC, with a new one if there is none. After the
// user has chosen, the second makes ready those that are `in_use`, or none if one of them can't
// be recorded to.
std::vector<DB_ALLOC_ITEM> offer_first_drives();
bool take_chosen_drives(std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not);

}  // namespace zn
