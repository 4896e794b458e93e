#include "codecs/mpeg4core/encoding/intra_writer.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>

#include "codecs/mpeg4core/encoding/levels.h"
#include "codecs/mpeg4core/intra_blocks.h"

namespace zn::mpeg4 {

namespace {

constexpr int kGreySample = 128;
constexpr int16_t kGreyDc = 8 * kGreySample;

}  // namespace

IntraWriter::IntraWriter(int columns, int rows) {
    for (int i = 0; i < 3; ++i) {
        const int blocks = i ? 1 : 2;  // in a row of the macroblock
        dcs_[i].stride = blocks * columns + 1;
        dcs_[i].values.resize(dcs_[i].stride * (blocks * rows + 1));
    }
}

void IntraWriter::begin(int quantiser, bool key_picture) {
    quantiser_ = quantiser;
    key_picture_ = key_picture;
    if (!std::exchange(has_written_, false)) return;
    for (Plane& plane : dcs_) std::ranges::fill(plane.values, kGreyDc);
}

void IntraWriter::put(BitWriter& bits, int column, int row,
                      const Samples<const uint8_t>& macroblock, const Samples<uint8_t>& decoded) {
    has_written_ = true;
    static constexpr auto kGrey = [] {
        std::array<uint8_t, 16> samples{};
        samples.fill(kGreySample);
        return samples;
    }();
    Coefficients coefficients[6];
    transform_macroblock(macroblock, {{kGrey.data(), kGrey.data(), kGrey.data()}, 0, 0}, 0, 0,
                         coefficients);
    Levels levels[6];
    int differences[6], pattern = 0;
    for (int i = 0; i < 6; ++i) {
        Block block;
        quantise(coefficients[i], 0, quantiser_, levels[i], block);
        differences[i] = take_dc(column, row, i, coefficients[i].values[0], block.values[0]);
        levels[i].coded &= ~uint64_t{1};
        pattern = pattern << 1 | (levels[i].coded != 0);
        const auto place = decoded.block(i);
        store_samples(block, place.samples, place.stride);
    }
    const MacroblockType type = {MacroblockType::kIntra, pattern & 3};
    key_picture_ ? put_key_type(bits, type) : put_type(bits, type);
    bits.put(1, 0);  // no prediction of the other coefficients
    put_luma_pattern(bits, pattern >> 2);
    for (int i = 0; i < 6; ++i) {
        put_dc_difference(bits, i < 4, differences[i]);
        put_levels(bits, kIntraWriter, levels[i], 1);
    }
}

// Answers the difference to the prediction; `decoded` is the value that the decoder will have.
int IntraWriter::take_dc(int column, int row, int block, int eighths, int16_t& decoded) {
    const bool luma = block < 4;
    const int blocks = luma ? 2 : 1, inside = luma ? block : 0;
    Plane& plane = dcs_[luma ? 0 : block - 3];
    int16_t* const here = &plane.values[(blocks * row + inside / 2 + 1) * plane.stride +
                                        blocks * column + inside % 2 + 1];
    const int left = here[-1], corner = here[-plane.stride - 1], above = here[-plane.stride];
    const int near = std::abs(left - corner) < std::abs(corner - above) ? above : left;

    const int scale = dc_scale(quantiser_, luma);
    const int level = (eighths + 8 * kGreyDc + 4 * scale) / (8 * scale);
    *here = decoded = static_cast<int16_t>(level * scale);
    return level - (near + scale / 2) / scale;
}

}  // namespace zn::mpeg4
