// Puts recordings that the timelines do not know on them. After a crash, up to a minute of each
// camera is in the table files alone, and nobody would find it.
#pragma once

#include "store/blockdb/core/storage.h"

namespace zn {

void extend_timelines(BDBStorage& storage);

}  // namespace zn
