// Restores a timeline whose file is damaged or gone.
#pragma once

#include <map>

#include "store/blockdb/timeline/timeline_file.h"

namespace zn {

// Takes the backup's spans for the time that the backup covers. For later times, takes the spans of
// the damaged file (`doubted`) that make sense. Cuts pictures at the last record of their table,
// and sound at the last record of all tables, where `table_ends` tells them.
ChannelSpans repair_timeline(const ChannelSpans& backup, const ChannelSpans& doubted,
                             const std::map<uint32_t, utime>& table_ends);

}  // namespace zn
