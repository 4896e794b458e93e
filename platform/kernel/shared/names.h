// The names under which the programs of one PC find each other's objects.
#pragma once

#include <functional>
#include <string_view>

#include "platform/kernel/shared/segment.h"

namespace platform {

// The living object of this name; empty when there is none.
Segment find_object(std::u16string_view name);

// The living object of this name or, when there is none, the one that `make` makes. When several
// programs ask at once, all get the same object.
Segment find_or_enter_object(std::u16string_view name, const std::function<Segment()>& make);

// Frees the entry of an object that is gone, in the directory of names that the programs share.
// Without this, the next program that needs an entry would have to find out that this one is free.
void forget_object(int id);

}  // namespace platform
