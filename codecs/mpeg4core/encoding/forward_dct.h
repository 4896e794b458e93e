// Turns the samples of a macroblock into the coefficients of its six blocks.
#pragma once

#include <cstdint>

#include "codecs/mpeg4core/samples/samples.h"

namespace zn::mpeg4 {

// Eight times the coefficients of a block, in raster order.
struct alignas(16) Coefficients {
    int16_t values[64];
};

// Transforms the difference between a macroblock and its prediction. Answers a bit for each block
// that has changed, bit 5 for the first. Only the coefficients of these are valid. A block has
// changed when one of two measures of its differences reaches its limit:
//
//     `sum`       limits the sum of all differences, whatever its sign
//     `squares`   limits a sum of squares. The differences are added up in groups of 2 x 2, where
//                 noise cancels out, and the squares of these sums are added up. To this comes a
//                 quarter of the squares of the single differences, which show a thin line that
//                 has moved
using TransformMacroblock = int(const Samples<const uint8_t>& macroblock,
                                const Samples<const uint8_t>& prediction, int squares, int sum,
                                Coefficients (&out)[6]);

// Both give the same. Wider vectors save a twelfth of the time that encoding takes.
namespace sse2 {
TransformMacroblock transform;
}
namespace avx2 {
TransformMacroblock transform;
}
extern TransformMacroblock* const transform_macroblock;  // the faster one that runs here

}  // namespace zn::mpeg4
