// How long recordings are kept. Soon after a shorter time is saved, older recordings are deleted
// for good.
#pragma once

#include <utility>

#include "config/records/system.h"

namespace zn {

// The least and the most that recordings may be kept, by cfgSET_SYSTEM::uRetentionType.
std::pair<int, int> retention_limits(int type);

// Tells the user that the `typed` number is not possible, and asks whether to save the nearest
// possible one instead, which is in `then`.
bool may_keep_for(const cfgSET_SYSTEM& then, int64_t typed);

// Whether `then` may delete recordings that `now` keeps.
bool keeps_less(const cfgSET_SYSTEM& then, const cfgSET_SYSTEM& now);
// Asks whether older recordings may be deleted. A user who has mistyped the number learns it here.
bool may_delete_older(const cfgSET_SYSTEM& then);

}  // namespace zn
