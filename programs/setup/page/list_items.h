// Puts an item into the list of a page's record. The list may be shorter than the recorder has
// cameras, and an item that was only looked at must not lengthen it.
#pragma once

#include "config/records/fields.h"

namespace zn {

template <class Item>
void put_item(SetupList<Item>& list, int index, const Item& item) {
    if (index < 0 || item == list.get(index)) return;
    if (index >= list.size()) list.resize(index + 1);
    list[index] = item;
}

}  // namespace zn
