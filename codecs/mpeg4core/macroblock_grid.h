// What a picture remembers of its macroblocks, for their neighbours and for the pictures that
// depend on it.
#pragma once

#include <vector>

#include "codecs/mpeg4core/samples/prediction.h"
#include "codecs/mpeg4core/stream/codes.h"

namespace zn::mpeg4 {

struct Macroblock {
    static constexpr int8_t kNotCoded = -1;  // the same as in the previous reference picture

    int8_t type = MacroblockType::kIntra;  // of MacroblockType
    uint8_t quantiser = 1;
    bool field_prediction = false;
    // The rows of the reference picture from which the even rows ([0]) and the odd rows ([1]) are
    // predicted: 0 for its even rows, 1 for its odd ones.
    uint8_t from_field[2] = {};
    Vector field_vectors[2];  // their y counts half rows of a field
    Vector vectors[4];        // of the four luma blocks

    bool intra() const { return type == MacroblockType::kIntra || type == MacroblockType::kIntraQ; }
};

// What the blocks right of an intra block and below it are predicted from.
struct BlockEdge {
    int16_t dc = 1024;
    int16_t row[8] = {}, column[8] = {};  // quantised coefficients 1 to 7; [0] is not used
};

struct MacroblockEdges {
    BlockEdge blocks[6];
};

// The macroblocks of a picture, with a border that looks like flat intra macroblocks: column -1,
// the column after the last one, and row -1.
class MacroblockGrid {
 public:
    MacroblockGrid(int columns, int rows)
        : columns(columns),
          rows(rows),
          stride(columns + 2),
          macroblocks_(stride * (rows + 1)),
          edges_(stride * (rows + 1)) {}

    int columns, rows, stride;

    Macroblock* at(int column, int row) { return &macroblocks_[index(column, row)]; }
    MacroblockEdges* edges_at(int column, int row) { return &edges_[index(column, row)]; }

 private:
    int index(int column, int row) const { return (row + 1) * stride + column + 1; }

    std::vector<Macroblock> macroblocks_;
    std::vector<MacroblockEdges> edges_;
};

}  // namespace zn::mpeg4
