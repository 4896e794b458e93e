// "dbinfo.xml" beside the program: the drives on which the store lay when the recorder last ran,
// and which database it is. From this file, the next start knows which drives to wait for, and can
// go on with the same database even if these drives are away.
#pragma once

#include <cstdint>
#include <map>
#include <span>

#include "common/ids/guid.h"
#include "media/records/drive_allocation.h"

namespace zn {

// The allotted bytes by drive letter; empty when there is no such file.
std::map<uint32_t, int64_t> ReadDbInfo();
// All zeros where the file does not tell.
ZNGUID ReadDatabaseId();

// Tells whether the recordings on a drive are ours. They are when we have recorded to the drive, or
// when they carry the id of our database. Recordings that have lost their id count as ours, too, if
// the recorder may read and write all their files: those of another user of the PC are not ours.
// Until our own id was noted, all recordings count as ours.
class OwnStore {
 public:
    OwnStore() : drives_(ReadDbInfo()), id_(ReadDatabaseId()) {}
    bool Has(uint32_t letter) const;

 private:
    std::map<uint32_t, int64_t> drives_;
    ZNGUID id_;
};

// Notes the drives that are `in_use`. From then on, backups that are written to these drives leave
// free what recording needs there. `kind` is the store's kind, which follows from the recorder's
// OEM. False when the file can't be written.
bool WriteDbInfo(std::span<const DB_ALLOC_ITEM> drives, uint32_t kind, const ZNGUID& id);

}  // namespace zn
