// Notes what each channel has recorded on each drive, in a folder beside the program. A timeline
// forgets what was deleted, and is missing when its drive is. So these notes tell a backup which
// recordings it lacks.
//
// "D01.dat" is a row of spans of drive D: and the first channel, in order of time. When such a file
// is damaged or lost, backups can't tell what they lack, and nothing else is lost.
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

// Adds spans of the drive to its notes. Earlier notes stay, even of recordings that were deleted,
// until their file has too many. One caller at a time for each drive.
void note_recorded(const std::u16string& folder, char16_t drive, uint32_t channel,
                   const std::vector<tagEXTTLItem>& spans);
// The noted spans of all drives that overlap the range.
std::vector<RecordedSpan> read_recorded(const std::u16string& folder, uint32_t channel, utime from,
                                        utime to);
// Removes the notes of times after `after`. Called when the clock was set back, because these times
// are recorded anew.
void forget_recorded(const std::u16string& folder, uint32_t channel, utime after);

}  // namespace zn
