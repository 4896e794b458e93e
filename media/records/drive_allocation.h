// The list of a recorder's drives, and what the recording database uses of each. The recorder keeps
// the list, and consoles show and change it.
#pragma once

#include <cstdint>

namespace zn {

enum DriveRole : uint32_t { kRoleSystem = 1, kRoleTills };

// One drive. The list is an array; its length stands in the first item.
struct DB_ALLOC_ITEM {
    uint32_t number;  // from 0
    uint32_t zero;
    uint32_t count;  // of items in the list
    uint32_t letter;
    uint32_t type;         // 3 for a fixed disk
    uint32_t role;         // DriveRole, else 0
    uint32_t in_use;       // 1 when the database records here
    uint32_t released;     // 1 when it holds old recordings and is no longer recorded to
    uint32_t file_system;  // 1 "FAT", 2 "FAT32", 3 "NTFS", else 0
    char16_t label[64];
    char16_t folder[66];  // of the database, below the drive's root: "ZNB"
    int64_t total;        // bytes
    int64_t allotted;
    int64_t free;
};
static_assert(sizeof(DB_ALLOC_ITEM) == 320);

}  // namespace zn
