// Writes macroblocks that depend on no other picture.
#pragma once

#include <vector>

#include "codecs/mpeg4core/samples/samples.h"
#include "codecs/mpeg4core/stream/bit_writer.h"

namespace zn::mpeg4 {

class IntraWriter {
 public:
    IntraWriter(int columns, int rows);

    // Begins a picture. In a key picture, all macroblocks are written by this class.
    void begin(int quantiser, bool key_picture);
    // Writes a macroblock, and gives what the decoder will show.
    void put(BitWriter& bits, int column, int row, const Samples<const uint8_t>& macroblock,
             const Samples<uint8_t>& decoded);

 private:
    int take_dc(int column, int row, int block, int eighths, int16_t& decoded);

    int quantiser_ = 1;
    bool key_picture_ = true;
    // Whether begin() must set the coefficients below to grey. Also true before the first picture.
    bool has_written_ = true;
    // The first coefficients, which predict the first coefficients of the blocks to the right and
    // below. Luma has four a macroblock. Blocks that are predicted from another picture, and
    // those around the picture, count as grey.
    struct Plane {
        int stride;
        std::vector<int16_t> values;
    };
    Plane dcs_[3];
};

}  // namespace zn::mpeg4
