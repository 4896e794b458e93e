// Turns the coefficients of an 8 x 8 block into its samples.
#pragma once

#include <cstdint>

namespace zn::mpeg4 {

struct alignas(16) Block {
    int16_t values[64];  // in raster order
};

// Both write the block's samples, kept within 0 to 255: as they are, or added to those of the
// target.
void store_samples(const Block& block, uint8_t* target, int stride);
void add_samples(const Block& block, uint8_t* target, int stride);

}  // namespace zn::mpeg4
