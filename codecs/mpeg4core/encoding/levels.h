// The coefficients of a block as they are sent: in steps of twice the quantiser.
#pragma once

#include "codecs/mpeg4core/encoding/forward_dct.h"
#include "codecs/mpeg4core/samples/inverse_dct.h"
#include "codecs/mpeg4core/stream/code_writer.h"

namespace zn::mpeg4 {

struct Levels {
    int16_t values[64];  // in raster order
    uint64_t coded;      // a bit for each that is not 0
};

// First brings each value of `from` nearer to 0 by `dead`, so that small ones vanish. Also gives
// what the decoder will make of the levels.
void quantise(const Coefficients& from, int dead, int quantiser, Levels& levels, Block& decoded);

// Writes the levels from the `next`-th of the scan order on.
void put_levels(BitWriter& bits, const CoefficientWriter& codes, const Levels& levels, int next);

}  // namespace zn::mpeg4
