// Which storage is written next. The first in order is the current one:
//
//     partly filled, with room               the one with the oldest recording first
//     empty
//     full, with room in hand (see below)    the one with the least room in hand
//     full                                   the current one stays; then that with the oldest file
//     too small for recordings
//     busy or hanging
//     failing
//
// Room in hand is space on a full storage that recording can fill before it must overwrite old
// recordings. Mostly, overwriting has just freed it. The storage counts as full until much more is
// free (see SpaceWatch).
#pragma once

#include <memory>
#include <vector>

#include "common/sync/cs.h"
#include "store/blockdb/core/storage.h"

namespace zn {

class BDBStorageOrder {
 public:
    using Storage = std::shared_ptr<BDBStorage>;

    void Add(Storage storage);
    bool Remove(uint32_t id);

    // Checks the state of all storages and sorts them. Returns true when another one became the
    // current one.
    bool Select();

    Storage Current() const { return GetAt(0); }  // null without storages
    Storage GetAt(int position) const;
    Storage FindById(uint32_t id) const;
    int PositionOf(uint32_t id) const;  // -1 for none
    std::vector<Storage> All() const;
    // The storage with the newest recording, apart from the current one.
    Storage Previous() const;

 private:
    void Sort();

    mutable Cs lock_;
    std::vector<Storage> storages_;
    bool current_has_room_ = false;  // when they were sorted last
    int64_t sorted_us_ = 0;
};

}  // namespace zn
