// Some recorders set their clock by an alarm input that a master clock closes at every full hour.
#pragma once

#include <optional>

#include "common/types.h"

namespace zn {

// The full local hour that a signal at this time stands for. None when the clock is right, or more
// than 20 minutes off.
std::optional<utime> nearest_full_hour(utime time);

}  // namespace zn
