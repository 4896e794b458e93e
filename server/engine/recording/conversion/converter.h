// Converts a store of the previous version to today's layout, once, while the recorder starts.
#pragma once

#include <span>

#include "media/records/drive_allocation.h"

namespace zn {

class ZNBEngine;

// Sorts timelines whose spans are out of order, and keeps the old files beside them. Call it before
// the store is opened on these drives. It asks no other drive, because that may hang.
void repair_unsorted_timelines(std::span<const DB_ALLOC_ITEM> drives);

// Moves the event recordings of a store that opened with kStoreOldVersion into tables of the
// present layout.
class ZnbVerConverter {
 public:
    explicit ZnbVerConverter(ZNBEngine& store) : store_(store) {}
    // Returns 1 when it is through. Then the store must be closed, and opened with its schema
    // rebuilt. Returns 0 when a file could not be written. No recording is lost by that.
    int StartConverter();

 private:
    ZNBEngine& store_;
};

}  // namespace zn
