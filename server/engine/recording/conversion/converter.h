// Brings a store that the version before wrote up to date, once, while the recorder starts.
#pragma once

namespace zn {

class ZNBEngine;

// Writes timelines whose spans are out of order anew, on every drive with a store, and keeps the
// old ones beside them. Before the store is opened.
void repair_unsorted_timelines();

// Moves the event recordings of a store that opened with kStoreOldVersion into tables of the
// present layout.
class ZnbVerConverter {
 public:
    explicit ZnbVerConverter(ZNBEngine& store) : store_(store) {}
    // Returns when it is through; 0 when a file could not be written, and then no recording is
    // lost. Afterwards the store must be closed, and opened with its schema rebuilt.
    int StartConverter();

 private:
    ZNBEngine& store_;
};

}  // namespace zn
