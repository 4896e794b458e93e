// The names under which the programs of one PC find each other's objects.
#pragma once

#include <functional>
#include <string_view>

#include "platform/kernel/shared/segment.h"

namespace platform {

// The living object of this name; empty when there is none.
Segment find_object(std::u16string_view name);

// The same, or else the object that `make` makes; however many programs ask at once, all get one.
Segment find_or_enter_object(std::u16string_view name, const std::function<Segment()>& make);

// Gives the place of an object that is gone to others. It would be found anyway, but later.
void forget_object(int id);

}  // namespace platform
