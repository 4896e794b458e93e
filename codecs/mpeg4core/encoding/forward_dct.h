// Turns the samples of a macroblock into the coefficients of its six blocks.
#pragma once

#include <cstdint>

#include "codecs/mpeg4core/samples/samples.h"

namespace zn::mpeg4 {

// The 64 coefficients of a block in raster order, each multiplied by eight.
struct alignas(16) Coefficients {
    int16_t values[64];
};

// Transforms the difference between a macroblock and its prediction. Returns a bit for each block
// that has changed, bit 5 for the first. Only the coefficients of these blocks are valid.
//
// `sum` and `squares` are limits: a block has changed when one of the following reaches its limit.
// Here d is the difference of one sample, and s the sum of a group of 2 x 2 differences, in which
// noise cancels out.
//
//     `sum`       the absolute value of the sum of all d
//     `squares`   the sum of all s * s, plus a quarter of the sum of all d * d. The second part
//                 finds a thin line that has moved by a pixel: its old and its new place may cancel
//                 out in s, but not in d * d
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
