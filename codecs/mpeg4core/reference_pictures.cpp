#include "codecs/mpeg4core/reference_pictures.h"

#include <algorithm>

#include "codecs/mpeg4core/intra_blocks.h"

namespace zn::mpeg4 {

void ReferencePictureDecoder::decode_macroblock() {
    const bool alone = header_.type == PictureHeader::kI;
    if (!alone && bits_.flag()) {
        repeat_macroblock();
        step();
        return;
    }
    const MacroblockType type = alone ? read_intra_type(bits_) : read_inter_type(bits_);
    if (type.type == MacroblockType::kStuffing) return;

    Macroblock& here = *grid_.at(column_, row_);
    here.type = static_cast<int8_t>(type.type);
    const bool predict_ac = here.intra() && bits_.flag();
    const int luma = read_luma_pattern(bits_);
    const int pattern = (here.intra() ? luma : 15 - luma) << 2 | type.chroma_pattern;
    if (type.type == MacroblockType::kInterQ || type.type == MacroblockType::kIntraQ) {
        constexpr int kDifferences[4] = {-1, -2, 1, 2};
        change_quantiser(kDifferences[bits_.get(2)]);
    }
    here.quantiser = static_cast<uint8_t>(quantiser_);
    const bool field_rows = layer_.interlaced && (here.intra() || pattern) && bits_.flag();
    here.field_prediction =
        layer_.interlaced && !here.intra() && type.type != MacroblockType::kInter4V && bits_.flag();
    if (here.intra())
        decode_intra(pattern, predict_ac, field_rows);
    else
        decode_inter(here, pattern, field_rows);
    step();
}

void ReferencePictureDecoder::repeat_macroblock() {
    PictureDecoder::repeat_macroblock();
    Macroblock& here = *grid_.at(column_, row_);
    here = {};
    here.type = Macroblock::kNotCoded;
}

void ReferencePictureDecoder::decode_intra(int pattern, bool predict_ac, bool field_rows) {
    if (header_.type != PictureHeader::kS)
        std::ranges::fill(grid_.at(column_, row_)->vectors, Vector{});
    IntraBlocks blocks(layer_, header_, grid_, column_, row_, predict_ac);
    for (int i = 0; i < 6; ++i) {
        const Block block = blocks.read(bits_, i, pattern >> (5 - i) & 1);
        const BlockPlace place = place_of(i, field_rows);
        store_samples(block, place.samples, place.stride);
    }
}

void ReferencePictureDecoder::decode_inter(Macroblock& here, int pattern, bool field_rows) {
    const int range = header_.forward_code;
    const Prediction from =
        prediction(forward_, header_.rounding ? Mode::kRoundDown : Mode::kRoundUp);
    if (here.field_prediction) {
        read_field_vectors(here);
        from.fields(here.field_vectors, here.from_field);
    } else if (here.type == MacroblockType::kInter4V) {
        for (int i = 0; i < 4; ++i) here.vectors[i] = read_vector(median_vector(i), range);
        from.quarters(here.vectors);
    } else {
        std::ranges::fill(here.vectors, read_vector(median_vector(0), range));
        from.whole(here.vectors[0]);
    }
    add_residue(pattern, field_rows);
}

// Also stores a vector for the whole block, from which the vectors of neighbours are predicted. Its
// y is twice the mean of the field vectors' y, because one row of a field is two rows of the
// picture.
void ReferencePictureDecoder::read_field_vectors(Macroblock& here) {
    for (uint8_t& field : here.from_field) field = bits_.flag();
    const Vector predicted = median_vector(0);
    for (Vector& vector : here.field_vectors)
        vector =
            read_vector({predicted.x, static_cast<int16_t>(predicted.y / 2)}, header_.forward_code);
    const int x = here.field_vectors[0].x + here.field_vectors[1].x;
    const int y = here.field_vectors[0].y + here.field_vectors[1].y;
    std::ranges::fill(here.vectors,
                      Vector{static_cast<int16_t>(x >> 1 | (x & 1)), static_cast<int16_t>(y)});
}

// Predicts a vector by the median of the vectors of three luma blocks: the one on the left, the one
// above, and another one in the row above. Blocks outside the picture count as not moved. At the
// upper edge of the picture, the left block decides alone.
Vector ReferencePictureDecoder::median_vector(int block) const {
    const Macroblock& here = *grid_.at(column_, row_);
    const Macroblock& left = *grid_.at(column_ - 1, row_);
    const Macroblock& above = *grid_.at(column_, row_ - 1);
    const Macroblock& above_right = *grid_.at(column_ + 1, row_ - 1);
    Vector a, b, c;
    switch (block) {
        case 0:
            a = left.vectors[1], b = above.vectors[2], c = above_right.vectors[2];
            break;
        case 1:
            a = here.vectors[0], b = above.vectors[3], c = above_right.vectors[2];
            break;
        case 2:
            a = left.vectors[3], b = here.vectors[0], c = here.vectors[1];
            break;
        default:
            a = here.vectors[2], b = here.vectors[0], c = here.vectors[1];
            break;
    }
    if (row_ == 0 && block < 2) return a;
    const auto median = [](int16_t a, int16_t b, int16_t c) {
        return std::max(std::min(a, b), std::min(std::max(a, b), c));
    };
    return {median(a.x, b.x, c.x), median(a.y, b.y, c.y)};
}

}  // namespace zn::mpeg4
