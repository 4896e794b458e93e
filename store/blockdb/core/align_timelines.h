// Brings the timelines in line with the table files. After a crash, up to a minute of each camera
// is in the files alone, where nobody would find it, and a file that was just overwritten may still
// be on the timeline.
#pragma once

#include "store/blockdb/core/storage.h"

namespace zn {

// Without a crash, only those that are damaged, gone or behind their files.
void align_timelines(BDBStorage& storage, bool crashed);

}  // namespace zn
