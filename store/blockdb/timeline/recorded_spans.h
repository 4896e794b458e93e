// What each channel has recorded on each drive, in a folder that lies on none of them. A timeline
// forgets what was deleted, and is away with its drive: only by this a copy can tell what it lacks.
//
// "D01.dat" is a row of spans of drive D: and the first channel, in order of time. One that is torn
// at its end, or lost, costs no more than that knowledge.
#pragma once

#include <string>
#include <vector>

#include "store/blockdb/formats.h"

namespace zn {

struct RecordedSpan {
    utime start = 0;
    utime end = 0;
    uint32_t kind = 0;
    uint32_t drive = 0;  // its letter

    bool operator==(const RecordedSpan&) const = default;
};
static_assert(sizeof(RecordedSpan) == 24);

// `spans` are those that the drive has now; what is noted of earlier ones stays. One caller at a
// time for each drive.
void note_recorded(const std::u16string& folder, char16_t drive, uint32_t channel,
                   const std::vector<tagEXTTLItem>& spans);
// Those that overlap the range, of all drives.
std::vector<RecordedSpan> read_recorded(const std::u16string& folder, uint32_t channel, utime from,
                                        utime to);
// When the clock is set back, these times are recorded anew.
void forget_recorded(const std::u16string& folder, uint32_t channel, utime after);

}  // namespace zn
