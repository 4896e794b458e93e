// How long recordings are kept. What is older goes as soon as it is saved, and does not come back.
#pragma once

#include <utility>

#include "config/records/system.h"

namespace zn {

// The least and the most that recordings may be kept, by cfgSET_SYSTEM::uRetentionType.
std::pair<int, int> retention_limits(int type);

// Asks whether the nearest that is possible will do in place of what was typed.
bool may_keep_for(const cfgSET_SYSTEM& then, int64_t typed);

// Whether recordings that are kept now may be too old then.
bool keeps_less(const cfgSET_SYSTEM& then, const cfgSET_SYSTEM& now);
// Asks the user. One who has mistyped a number learns it here.
bool may_delete_older(const cfgSET_SYSTEM& then);

}  // namespace zn
