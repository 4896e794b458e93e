// The colour formulas with AVX2, 32 pixels at a time.
#pragma once

#include "media/base/pixels/colour_rows.h"

namespace zn {

extern const ColourRows kAvx2ColourRows;

}  // namespace zn
