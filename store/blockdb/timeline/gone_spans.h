// "TimeGone.dat" beside a channel's timeline: which pictures it has lost because the drive was full
// or they were too old. The timeline itself forgets them, and only by this a copy can tell that it
// lacks what once was there.
//
// A file is a row of spans, in the order in which they went. One that is torn at its end, or lost,
// costs no more than that knowledge.
#pragma once

#include <string>
#include <vector>

#include "store/blockdb/formats.h"

namespace zn {

struct GoneSpan {
    utime start = 0;
    utime end = 0;  // where what is left begins
    uint64_t kind = 0;

    bool operator==(const GoneSpan&) const = default;
};
static_assert(sizeof(GoneSpan) == 24);

// Of the spans of a timeline, what lies before the time is about to go: that of one table, or with
// 0 of all. One caller at a time for each storage.
void note_gone(const std::u16string& storage, uint32_t channel,
               const std::vector<tagEXTTLItem>& spans, utime before, uint32_t table = 0);
std::vector<GoneSpan> read_gone(const std::u16string& storage, uint32_t channel);

// What a channel has recorded on each drive, in a folder that lies on none of them: by it a copy
// can tell what it lacks when a drive is away or dead. `spans` are those that the drive has now;
// what is noted of earlier ones stays. One caller at a time for each drive.
void note_recorded(const std::u16string& folder, char16_t drive, uint32_t channel,
                   const std::vector<tagEXTTLItem>& spans);
std::vector<GoneSpan> read_recorded(const std::u16string& folder, uint32_t channel);  // of all
// When the clock is set back, these times are recorded anew.
void forget_recorded(const std::u16string& folder, uint32_t channel, utime after);

}  // namespace zn
