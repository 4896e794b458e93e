// Whose a database is. Databases of one kind carry the kind's tag at the end of their ids.
#pragma once

#include "store/blockdb/formats.h"

namespace zn {

constexpr uint32_t kAnyKind = 100;  // accepts every database

// Kinds are known by the last 8 bytes of their identifiers. 0 for an unknown one.
uint32_t kind_of(const ZNGUID& id);
void set_kind_tag(ZNGUID& id, uint32_t kind);
// One that is nothing but the tag of its kind, as versions before gave to a storage that they began
// while the drives that knew the id were away.
bool is_open_id(const ZNGUID& id);

class BDBIdentity {
 public:
    bool known() const { return known_; }
    const IdentityRecord& record() const { return record_; }
    // Takes the identity of the first storage; the others must have the same, unless somebody knows
    // that they are of this database, and all the kind that is asked for (0: any). False when a
    // storage belongs elsewhere.
    bool Accept(IdentityRecord record, uint32_t kind, bool is_ours = false);

 private:
    IdentityRecord record_;
    bool known_ = false;
};

}  // namespace zn
