#include "codecs/mpeg4core/intra_blocks.h"

#include <cstdlib>

#include "codecs/mpeg4core/stream/coefficients.h"

namespace zn::mpeg4 {

namespace {

// A block of this macroblock or of one beside it.
struct Source {
    int8_t right, down, block;
};

// Rounds to the nearest integer, halves away from zero.
int divide(int value, int divisor) {
    return (value + (value > 0 ? divisor / 2 : -(divisor / 2))) / divisor;
}

}  // namespace

int dc_scale(int quantiser, bool luma) {
    if (quantiser < 5) return 8;
    if (luma) {
        if (quantiser < 9) return 2 * quantiser;
        return quantiser < 25 ? quantiser + 8 : 2 * quantiser - 16;
    }
    return quantiser < 25 ? (quantiser + 13) / 2 : quantiser - 6;
}

IntraBlocks::IntraBlocks(const Layer& layer, const PictureHeader& header, MacroblockGrid& grid,
                         int column, int row, bool predict_ac)
    : layer_(layer),
      header_(header),
      grid_(grid),
      column_(column),
      row_(row),
      quantiser_(grid.at(column, row)->quantiser),
      predict_ac_(predict_ac) {
    if (header.type != PictureHeader::kP) return;
    // Clears the edges of neighbours that are not intra, because they still hold older
    // values.
    for (const auto& [x, y] :
         {std::pair{column - 1, row}, {column - 1, row - 1}, {column, row - 1}})
        if (!grid.at(x, y)->intra()) *grid.edges_at(x, y) = {};
}

// Chooses the block above when the DC values of the neighbours change less from top to bottom than
// from left to right; otherwise the block on the left.
IntraBlocks::Neighbour IntraBlocks::choose_neighbour(int i) const {
    static constexpr Source kLeft[6] = {{-1, 0, 1}, {0, 0, 0},  {-1, 0, 3},
                                        {0, 0, 2},  {-1, 0, 4}, {-1, 0, 5}};
    static constexpr Source kAboveLeft[6] = {{-1, -1, 3}, {0, -1, 2},  {-1, 0, 1},
                                             {0, 0, 0},   {-1, -1, 4}, {-1, -1, 5}};
    static constexpr Source kAbove[6] = {{0, -1, 2}, {0, -1, 3}, {0, 0, 0},
                                         {0, 0, 1},  {0, -1, 4}, {0, -1, 5}};
    const auto edge = [this](const Source& source) -> const BlockEdge& {
        return grid_.edges_at(column_ + source.right, row_ + source.down)->blocks[source.block];
    };
    const int corner = edge(kAboveLeft[i]).dc;
    const bool above = std::abs(edge(kLeft[i]).dc - corner) < std::abs(corner - edge(kAbove[i]).dc);
    const Source& source = above ? kAbove[i] : kLeft[i];
    return {edge(source), grid_.at(column_ + source.right, row_ + source.down)->quantiser, above};
}

Block IntraBlocks::read(BitReader& bits, int i, bool coded) {
    const Neighbour from = choose_neighbour(i);
    Block block{};
    int16_t* const values = block.values;
    const int scale = dc_scale(quantiser_, i < 4);
    const int dc = (divide(from.edge.dc, scale) + read_dc_difference(bits, i < 4)) * scale;
    if (coded)
        read_coefficients(bits, kIntraCoefficients, scan(from.above), 1, [=](int place, int level) {
            values[place] = static_cast<int16_t>(level);
        });
    if (predict_ac_ && from.above) predict_row(values, 1, from.edge.row, from.quantiser);
    if (predict_ac_ && !from.above) predict_row(values, 8, from.edge.column, from.quantiser);

    BlockEdge& own = grid_.edges_at(column_, row_)->blocks[i];
    own.dc = static_cast<int16_t>(dc);
    for (int n = 1; n < 8; ++n) {
        own.row[n] = values[n];
        own.column[n] = values[8 * n];
    }
    dequantise(block);
    values[0] = own.dc;
    return block;
}

const ScanOrder& IntraBlocks::scan(bool from_above) const {
    if (header_.alternate_scan) return kAlternateVertical;
    if (!predict_ac_) return kZigzag;
    return from_above ? kAlternateHorizontal : kAlternateVertical;
}

void IntraBlocks::predict_row(int16_t* levels, int step, const int16_t* edge,
                              int from_quantiser) const {
    for (int n = 1; n < 8; ++n) {
        const int predicted =
            from_quantiser == quantiser_ ? edge[n] : divide(edge[n] * from_quantiser, quantiser_);
        levels[n * step] = static_cast<int16_t>(levels[n * step] + predicted);
    }
}

void IntraBlocks::dequantise(Block& block) const {
    if (layer_.weighted) {
        for (int n = 0; n < 64; ++n)
            block.values[n] =
                static_cast<int16_t>(block.values[n] * layer_.intra_matrix[n] * quantiser_ / 8);
        return;
    }
    const int factor = 2 * quantiser_, rounding = (quantiser_ - 1) | 1;
    for (int16_t& value : block.values) {
        const int sign = (value > 0) - (value < 0);
        value = static_cast<int16_t>(value * factor + sign * rounding);
    }
}

}  // namespace zn::mpeg4
