// "dbinfo.xml" beside the program: the drives on which the store lay when the recorder last ran. By
// it the next start knows which drives to wait for.
#pragma once

#include <cstdint>
#include <map>
#include <span>

#include "media/records/drive_allocation.h"

namespace zn {

// The allotted bytes by drive letter; empty when there is no such file.
std::map<uint32_t, int64_t> ReadDbInfo();
// Notes the drives that are `in_use`. `kind` tells whose store it is. False when it fails.
bool WriteDbInfo(std::span<const DB_ALLOC_ITEM> drives, uint32_t kind);

}  // namespace zn
