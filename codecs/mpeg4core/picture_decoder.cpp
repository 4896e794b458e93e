/*
 * Walks over a picture's macroblocks from left to right and top to bottom, and supplies the steps
 * that its derived classes share. The data is decoded as far as it goes, and the rest is copied
 * from the forward picture. The bit position, the quantiser and the macroblock position carry over
 * from one macroblock to the next, so everything must be read in stream order. A prediction has to
 * be in the target before add_residue, which adds to the samples there.
 */
#include "codecs/mpeg4core/picture_decoder.h"

#include <algorithm>
#include <cstdlib>

#include "codecs/mpeg4core/stream/coefficients.h"

namespace zn::mpeg4 {

void PictureDecoder::decode() {
    if (header_.coded)
        while (row_ < grid_.rows && !ends_here()) decode_macroblock();
    // repeat_macroblock does not move the position, so this loop steps itself. A picture that is
    // not coded enters at row 0 and is copied whole.
    while (row_ < grid_.rows) {
        repeat_macroblock();
        step();
    }
}

// Whether the data ends here, or the next start code follows. Before a start code, the byte is
// filled up with a zero and ones.
bool PictureDecoder::ends_here() const {
    if (bits_.at_end()) return true;
    const int filling = bits_.bits_to_byte();
    // A start code begins with 23 zero bits at a byte boundary, so a one among the 23 bits after
    // the filling means that macroblocks follow.
    if (bits_.window() << filling >> 41) return false;
    // With 3 bits left to the boundary, the filling must be 011, which is (1 << 2) - 1.
    return !filling || bits_.show(filling) == (1u << (filling - 1)) - 1;
}

void PictureDecoder::step() {
    target_.samples().prefetch(column_, row_ + 1);
    forward_.samples().prefetch(column_, row_ + 1);
    if (++column_ < grid_.columns) return;
    column_ = 0;
    ++row_;
}

// The zero vector needs no half samples, so the rounding mode has no effect here.
void PictureDecoder::repeat_macroblock() { prediction(forward_, Mode::kRoundUp).whole({}); }

void PictureDecoder::change_quantiser(int difference) {
    quantiser_ = std::clamp(quantiser_ + difference, 1, 31);
}

Vector PictureDecoder::read_vector(Vector predicted, int range_code) {
    // Components count half samples. Code 1 allows -32 to 31, and a sum beyond that wraps around:
    // 30 + 5 becomes 35 - 64 = -29.
    const int range = 32 << (range_code - 1);
    const auto component = [&](int predicted) {
        const int sum = predicted + read_vector_difference(bits_, range_code);
        return static_cast<int16_t>(sum < -range   ? sum + 2 * range
                                    : sum >= range ? sum - 2 * range
                                                   : sum);
    };
    const int16_t x = component(predicted.x);
    return {x, component(predicted.y)};
}

PictureDecoder::BlockPlace PictureDecoder::place_of(int block, bool field_rows) const {
    if (block >= 4) {
        const Plane& plane = target_.plane(block - 3);
        return {plane.origin + 8 * row_ * plane.stride + 8 * column_, plane.stride};
    }
    const Plane& plane = target_.plane(0);
    const int x = 16 * column_ + block % 2 * 8;
    // With field rows, block 2 starts one row down instead of eight, and the doubled stride leads
    // it over rows 1, 3 and so on to 15.
    const int y = 16 * row_ + block / 2 * (field_rows ? 1 : 8);
    return {plane.origin + y * plane.stride + x, field_rows ? plane.stride * 2 : plane.stride};
}

void PictureDecoder::add_residue(int pattern, bool field_rows) {
    for (int i = 0; i < 6; ++i) {
        if (!(pattern >> (5 - i) & 1)) continue;
        Block block{};
        if (!read_residue(block)) continue;
        const BlockPlace place = place_of(i, field_rows);
        add_samples(block, place.samples, place.stride);
    }
}

bool PictureDecoder::read_residue(Block& block) {
    const ScanOrder& scan = header_.alternate_scan ? kAlternateVertical : kZigzag;
    int16_t* const values = block.values;
    if (!layer_.weighted) {
        // Quantiser 5 gives factor 10 and rounding 5, so level 2 becomes 25 and level -2 becomes
        // -25.
        const int factor = 2 * quantiser_, rounding = (quantiser_ - 1) | 1;
        return read_coefficients(bits_, kInterCoefficients, scan, 0, [=](int place, int level) {
            values[place] =
                static_cast<int16_t>(level * factor + (level < 0 ? -rounding : rounding));
        });
    }
    int sum = 0;
    const auto store = [&, this](int place, int level) {
        const int weight = layer_.inter_matrix[place] * quantiser_;
        // Works on the magnitude, so that both signs round towards zero. Level -1 with matrix
        // entry 16 and quantiser 5 gives 3 * 80 >> 4 = 15, stored as -15.
        const int size = ((2 * std::abs(level) + 1) * weight) >> 4;
        values[place] = static_cast<int16_t>(level < 0 ? -size : size);
        // The sign does not change whether a sum is odd, so magnitudes will do.
        sum += size;
    };
    if (!read_coefficients(bits_, kInterCoefficients, scan, 0, store)) return false;
    // Makes an even sum odd. The transforms of encoder and decoder may round the samples of an even
    // sum differently, so that their pictures would drift apart.
    if (sum % 2 == 0) values[63] ^= 1;
    return true;
}

}  // namespace zn::mpeg4
