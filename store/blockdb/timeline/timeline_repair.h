// Puts a timeline together when its file is damaged, torn or gone.
#pragma once

#include <map>

#include "store/blockdb/timeline/timeline_file.h"

namespace zn {

// The backup holds for the time that it covers. What `doubted` says counts behind that, as far as
// it makes sense, and nothing reaches beyond the last record of its table (`table_ends`, where
// known).
ChannelSpans repair_timeline(const ChannelSpans& backup, const ChannelSpans& doubted,
                             const std::map<uint32_t, utime>& table_ends);

}  // namespace zn
