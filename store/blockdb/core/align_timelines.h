// Loads a timeline, and brings it in line with the table files. After a crash, up to a minute of
// each camera is in the files alone, where nobody would find it, and a file that was just
// overwritten may still be on the timeline.
#pragma once

#include "store/blockdb/core/storage.h"

namespace zn {

// Runs on the drive's own thread while recording goes on: after a year of events a timeline has
// tens of megabytes. Does nothing when the timeline is loaded already.
void load_timeline(BDBStorage& storage, uint32_t channel);

}  // namespace zn
