// Tells a backup which recordings of its range the recorder no longer has: they were overwritten,
// deleted for their age, or lie on a drive that is away. The last block of the backup has one
// LostRecordings for each kind of recording that was lost, as a feature item of type kFtrNextTime.
#pragma once

#include "common/types.h"

namespace zn {

#pragma pack(push, 1)

struct LostRecordings {
    int64_t until;  // from this time on, all recordings of the kind are there
    uint32_t kind;  // RecordKind
};
static_assert(sizeof(LostRecordings) == 12);

#pragma pack(pop)

}  // namespace zn
