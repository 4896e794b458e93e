// A master clock closes an alarm input at every full hour, and the recorder sets its clock by that.
#pragma once

#include <optional>

#include "common/types.h"

namespace zn {

// The full local hour that a signal at this time stands for. None when the clock is right, or more
// than 20 minutes off.
std::optional<utime> nearest_full_hour(utime time);

}  // namespace zn
