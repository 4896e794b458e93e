#include "codecs/mpeg4core/between_pictures.h"

#include <algorithm>

namespace zn::mpeg4 {

namespace {

enum Type { kDirect, kInterpolate, kBackward, kForward };

// The number of zeros before the next 1, at most `highest`.
int read_zeros(BitReader& bits, int highest) {
    int zeros = 0;
    while (zeros < highest && !bits.flag()) ++zeros;
    return zeros;
}

// Splits `whole`, the motion from the earlier to the later picture, in proportion to the time.
// `difference` is the stream's correction of `forward`.
void divide_motion(int16_t whole, int16_t difference, TimePlace time, int16_t& forward,
                   int16_t& back) {
    forward = static_cast<int16_t>(whole * time.here / time.whole + difference);
    back = static_cast<int16_t>(difference ? forward - whole
                                           : whole * (time.here - time.whole) / time.whole);
}

}  // namespace

void BetweenPictureDecoder::decode_macroblock() {
    if (column_ == 0) {
        std::ranges::fill(last_forward_, Vector{});
        std::ranges::fill(last_back_, Vector{});
    }
    // A macroblock that the later picture took over from the earlier one stood still in between.
    const Macroblock& future = *grid_.at(column_, row_);
    if (future.type == Macroblock::kNotCoded) {
        repeat_macroblock();
        step();
        return;
    }

    const int content = read_zeros(bits_, 2);  // 0 nothing, 1 a type, 2 blocks too
    const int type = content ? std::min<int>(read_zeros(bits_, 4), kForward) : kDirect;
    const int pattern = content == 2 ? static_cast<int>(bits_.get(6)) : 0;
    if (type != kDirect && pattern && bits_.flag()) change_quantiser(bits_.flag() ? 2 : -2);
    const bool field_rows = layer_.interlaced && pattern && bits_.flag();

    Motion forward, back;
    if (type == kDirect) {
        const Vector difference = content ? read_vector({}, 1) : Vector{};
        follow_macroblock(future, difference, forward, back);
    } else {
        read_motions(type, forward, back);
    }
    if (type != kBackward) predict(forward_, forward, Mode::kRoundUp);
    if (type != kForward)
        predict(backward_, back, type == kBackward ? Mode::kRoundUp : Mode::kAverage);
    add_residue(pattern, field_rows);
    step();
}

void BetweenPictureDecoder::predict(const Picture& reference, const Motion& motion,
                                    Mode mode) const {
    const Prediction from = prediction(reference, mode);
    if (motion.kind == Motion::kWhole)
        from.whole(motion.vectors[0]);
    else if (motion.kind == Motion::kQuarters)
        from.quarters(motion.vectors);
    else
        from.fields({motion.vectors[0], motion.vectors[1]}, motion.from_field);
}

void BetweenPictureDecoder::read_motions(int type, Motion& forward, Motion& back) {
    const bool fields = layer_.interlaced && bits_.flag();
    uint8_t forward_fields[2] = {}, back_fields[2] = {};
    if (fields && type != kBackward)
        for (uint8_t& field : forward_fields) field = bits_.flag();
    if (fields && type != kForward)
        for (uint8_t& field : back_fields) field = bits_.flag();
    if (type != kBackward)
        forward = read_motion(fields, forward_fields, last_forward_, header_.forward_code);
    if (type != kForward)
        back = read_motion(fields, back_fields, last_back_, header_.backward_code);
}

// `last` is in rows of the picture, the vectors of fields in rows of a field.
BetweenPictureDecoder::Motion BetweenPictureDecoder::read_motion(bool field_prediction,
                                                                 const uint8_t (&from_field)[2],
                                                                 Vector (&last)[2],
                                                                 int range_code) {
    Motion motion;
    if (!field_prediction) {
        motion.vectors[0] = last[0] = last[1] = read_vector(last[0], range_code);
        return motion;
    }
    motion.kind = Motion::kFields;
    std::ranges::copy(from_field, motion.from_field);
    for (const int field : {0, 1}) {
        const Vector vector =
            read_vector({last[field].x, static_cast<int16_t>(last[field].y / 2)}, range_code);
        motion.vectors[field] = vector;
        last[field] = {vector.x, static_cast<int16_t>(vector.y * 2)};
    }
    return motion;
}

// The macroblock moves as the one at the same place of the later picture did.
void BetweenPictureDecoder::follow_macroblock(const Macroblock& future, Vector difference,
                                              Motion& forward, Motion& back) const {
    const auto divide = [&](int i, Vector whole, TimePlace time) {
        divide_motion(whole.x, difference.x, time, forward.vectors[i].x, back.vectors[i].x);
        divide_motion(whole.y, difference.y, time, forward.vectors[i].y, back.vectors[i].y);
    };
    if (!future.field_prediction) {
        const bool quarters = future.type == MacroblockType::kInter4V;
        forward.kind = back.kind = quarters ? Motion::kQuarters : Motion::kWhole;
        for (int i = 0; i < (quarters ? 4 : 1); ++i) divide(i, future.vectors[i], ticks_);
        return;
    }
    forward.kind = back.kind = Motion::kFields;
    for (const int field : {0, 1}) {
        // `fields_` holds the distances from top field to top field. From a top to a bottom field
        // or back, the distance is one more or one less, depending on which is shown first.
        const int from = future.from_field[field];
        const int shift = header_.top_field_first ? field - from : from - field;
        divide(field, future.field_vectors[field], {fields_.here + shift, fields_.whole + shift});
        forward.from_field[field] = static_cast<uint8_t>(from);
        back.from_field[field] = static_cast<uint8_t>(field);
    }
}

}  // namespace zn::mpeg4
