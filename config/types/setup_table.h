// The records of the configuration by their number: file, element, class, and what is special.
#pragma once

#include "config/records/fields.h"

namespace zn {

enum SetupRowFlags : int {
    kInPlace = 1,   // saving keeps what else the element holds
    kReplaced = 2,  // a file sent by a console replaces the stored one, and isn't merged into it
    kFixed = 4,     // AddMissingItems fills its lists up, for example to one item for each camera
};

struct SetupRow {
    const char16_t* file;
    const char16_t* element;  // below proj\znset
    int flags;
    // `needed` names elements below `element`; "" stands for `element` itself. A file with fewer
    // than `at_least` of them counts as empty.
    const char16_t* needed;
    int at_least;

    const SetupRecord& (*record)();
    void (*assign)(void* target, const void* source);
    void (*set_defaults)(void* record);
};

// Null for a number that is no type.
const SetupRow* find_setup_row(int type);
int count_setup_rows();

}  // namespace zn
