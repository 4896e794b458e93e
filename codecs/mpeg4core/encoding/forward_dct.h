// From the samples of a macroblock to the coefficients of its six blocks.
#pragma once

#include <cstdint>

#include "codecs/mpeg4core/samples/samples.h"

namespace zn::mpeg4 {

// Eight times the coefficients of a block, in raster order.
struct alignas(16) Coefficients {
    int16_t values[64];
};

// Transforms the difference between a macroblock and its prediction. Gives a bit for each block
// that has changed, bit 5 the first; only their coefficients are given. It has when the sums of
// each 2 x 2 samples, which noise hardly reaches, differ by so much: their squares by `squares`
// together, or all of them by `sum`. Where a thin line has moved, the samples' own squares tell.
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
