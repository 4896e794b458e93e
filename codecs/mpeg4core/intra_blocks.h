// Blocks that are decoded without another picture. Their first coefficients are predicted from the
// block to the left or from the one above.
#pragma once

#include "codecs/mpeg4core/macroblock_grid.h"
#include "codecs/mpeg4core/samples/inverse_dct.h"
#include "codecs/mpeg4core/stream/scan_orders.h"
#include "codecs/mpeg4core/stream/stream_headers.h"

namespace zn::mpeg4 {

// What the first coefficient of a block is divided by.
int dc_scale(int quantiser, bool luma);

// The blocks of one macroblock, whose quantiser and type stand in the grid.
class IntraBlocks {
 public:
    IntraBlocks(const Layer& layer, const PictureHeader& header, MacroblockGrid& grid, int column,
                int row, bool predict_ac);

    // Reads block `i`; 0 to 3 are luma. Without `coded`, the stream holds only its DC coefficient.
    Block read(BitReader& bits, int i, bool coded);

 private:
    // What a block is predicted from: the one left of it or above.
    struct Neighbour {
        const BlockEdge& edge;
        int quantiser;
        bool above;
    };
    Neighbour choose_neighbour(int i) const;
    const ScanOrder& scan(bool from_above) const;
    void predict_row(int16_t* levels, int step, const int16_t* edge, int from_quantiser) const;
    void dequantise(Block& block) const;

    const Layer& layer_;
    const PictureHeader& header_;
    MacroblockGrid& grid_;
    const int column_, row_;
    const int quantiser_;
    const bool predict_ac_;
};

}  // namespace zn::mpeg4
