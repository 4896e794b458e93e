// Restores a timeline whose file is damaged or gone.
#pragma once

#include <map>

#include "store/blockdb/timeline/timeline_file.h"

namespace zn {

// Takes the backup's spans for the time that the backup covers. For later times, takes the spans of
// the damaged file (`doubted`) that make sense.
//
// `table_ends` has the time of the last record in each table that could be read. A span of pictures
// ends no later than the last record of its table, a span of sound no later than the last record of
// all tables. Where `table_ends` lacks that time, the span keeps its end.
ChannelSpans repair_timeline(const ChannelSpans& backup, const ChannelSpans& doubted,
                             const std::map<uint32_t, utime>& table_ends);

}  // namespace zn
