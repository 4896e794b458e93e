// The units in which the settings say how long recordings are kept.
#pragma once

#include <cstdint>

namespace zn {

enum RetentionUnit : uint16_t { kKeepHours = 1, kKeepDays, kKeepWeeks, kKeepMonths };

}  // namespace zn
