// Joins the changes of two people who have edited the same record since they loaded it.
#pragma once

#include "config/records/fields.h"

namespace zn {

// Puts what `mine` has changed since `before` into `theirs`, which keeps its own changes. Where
// both have changed the same field, the one in `mine` counts. But a list that has got or lost
// entries is joined by whole items: an item that both have changed is then in it twice, once in
// each version. Afterwards `mine` can only be released.
void setup_join(const SetupRecord& record, const void* before, void* mine, void* theirs);

// Whether both say the same. A missing text and an empty one are equal here, unlike with ==.
bool setup_equal(const SetupRecord& record, const void* a, const void* b);

template <class Record>
Record joined(const Record& before, Record mine, Record theirs) {
    setup_join(Record::record(), &before, &mine, &theirs);
    return theirs;
}

}  // namespace zn
