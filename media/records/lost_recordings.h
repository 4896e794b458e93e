// What the end marker of a backup tells of pictures that the recorder once had in the range, and
// has overwritten or deleted for their age: an item of the type kFtrNextTime for each kind of
// recording.
#pragma once

#include "common/types.h"

namespace zn {

#pragma pack(push, 1)

struct LostRecordings {
    int64_t until;  // from then on, all of them are there
    uint32_t kind;  // RecordKind
};
static_assert(sizeof(LostRecordings) == 12);

#pragma pack(pop)

}  // namespace zn
