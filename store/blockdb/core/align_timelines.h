// Brings the timelines in line with the table files. After a crash, up to a minute of each camera
// is in the files alone, where nobody would find it, and a file that was just overwritten may still
// be on the timeline.
#pragma once

#include "store/blockdb/core/storage.h"

namespace zn {

// Recording waits for it. So without a crash it looks at no more than where each timeline ends.
void align_timelines(BDBStorage& storage, bool crashed);
// After a year each has tens of megabytes. Without a crash, they are read while recording goes on.
void load_timelines(BDBStorage& storage);

}  // namespace zn
