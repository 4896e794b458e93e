// Reaches the fields of any record through its list of fields. Only for code that works for all
// records.
#pragma once

#include "config/records/fields.h"

namespace zn {

template <class T>
T& member(const void* data, const SetupField& field) {
    return *reinterpret_cast<T*>(static_cast<char*>(const_cast<void*>(data)) +
                                 field.attribute.offset);
}

inline void* item_at(const XmlList& list, const SetupRecord& record, int index) {
    return static_cast<char*>(list.items) + index * record.size;
}

}  // namespace zn
