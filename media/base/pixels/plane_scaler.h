// Scales one plane of a picture to any size, with weights that fall off evenly from the middle of
// each new sample. Views scale every picture with it, so it is built for speed.
#pragma once

#include <cstdint>
#include <vector>

#include "common/types.h"

namespace zn {

class PlaneScaler {
 public:
    // `scale` writes whole blocks of this many samples, so it may write up to 15 samples beyond the
    // end of a row. That does not harm the next row, which is written later. But the target needs
    // room for 15 samples behind its last row.
    static constexpr int kBlock = 16;

    // Without `vectors`, it works as on a processor that has no vector instructions. The samples
    // are the same.
    PlaneScaler(SIZE from, SIZE to, bool vectors = has_vectors());
    bool is_for(SIZE from, SIZE to) const { return from == from_ && to == to_; }

    void scale(const uint8_t* from, int from_stride, uint8_t* to, int to_stride);

    // How to make eight new samples of a row. Each is the weighted sum of two or four old samples
    // that lie side by side.
    struct alignas(16) Gather {
        // Where the first two old samples of each new one lie, counted from `first`. These numbers
        // are below 16, because vector instructions load sixteen old samples at once.
        uint8_t places[16];
        int8_t weights[2][16];  // of these two old samples, and of the two after them
        int first;              // the place in the old row from which `places` counts
    };

 private:
    // Which old samples make each new one along a side of the picture, and their weights. For a
    // place outside the picture, `scale` takes the sample at the edge.
    struct Taps {
        Taps(int from, int to);
        int count;                    // even
        std::vector<int> first;       // the first old sample of each new one
        std::vector<int8_t> weights;  // `count` for each new sample
    };

    static bool has_vectors();

    SIZE from_, to_;
    bool vectors_;
    Taps down_;
    // `scale` mixes old rows into a row that still has the old width. Then it halves the width this
    // often, until it is at most twice the new width. From 1920 samples to 300, that is twice.
    int halvings_ = 0;
    bool four_across_;
    std::vector<Gather> across_;
    std::vector<const uint8_t*> rows_;  // the old rows that are mixed
    std::vector<uint8_t> row_;          // the mixed row, with a margin on both sides
};

}  // namespace zn
