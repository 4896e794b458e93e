// Knows which database a storage belongs to. The id of a database ends with the tag of its kind.
#pragma once

#include "store/blockdb/formats.h"

namespace zn {

constexpr uint32_t kAnyKind = 100;  // accepts databases of every kind

// The kind that the id's tag (its last 8 bytes) stands for. 0 for an unknown tag.
uint32_t kind_of(const ZNGUID& id);
void set_kind_tag(ZNGUID& id, uint32_t kind);
// Whether an id is nothing but the tag of its kind. Earlier versions gave such an id to a new
// storage when they didn't know the database's id, because the drives that held it were away.
bool is_open_id(const ZNGUID& id);

class BDBIdentity {
 public:
    bool known() const { return known_; }
    const IdentityRecord& record() const { return record_; }
    // Takes over the identity of the first storage. Further storages must have the same one, unless
    // the caller knows that they belong to this database (`is_ours`). Refuses a storage with the
    // tag of another kind than `kind`. Returns false for a storage that is refused. With kAnyKind,
    // every tag is accepted, but identities are still compared. With 0, nothing is checked, and
    // every storage is accepted.
    bool Accept(IdentityRecord record, uint32_t kind, bool is_ours = false);

 private:
    IdentityRecord record_;
    bool known_ = false;
};

}  // namespace zn
