// Where the positions of a screen division lie. Cells touch without gaps.
#pragma once

#include <optional>

#include "common/types.h"

namespace zn {

bool is_division(int division);

// Nothing for a position that the division does not have.
std::optional<RECT> cell_rect(const RECT& display, int division, int position);

// A rectangle of that size in the middle of the display, and no larger than it.
RECT centred_rect(const RECT& display, SIZE size);

}  // namespace zn
