// The codes by which settings name the quality of a picture.
#pragma once

#include <cstdint>

namespace zn {

// In percent; 0 for a code that names none.
int quality_of_code(uint16_t code);

}  // namespace zn
