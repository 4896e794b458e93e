// The codes by which settings name the quality of a picture.
#pragma once

#include <cstdint>

namespace zn {

// The quality in percent; 0 for an unknown code.
int quality_of_code(uint16_t code);

}  // namespace zn
