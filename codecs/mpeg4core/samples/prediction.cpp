/*
 * Builds predicted blocks from a reference picture, displaced by vectors that count half samples.
 * A macroblock is split into luma and chroma blocks, with the chroma vectors derived from the luma
 * ones. Each block then passes through predict_samples, which finds its place in the reference and
 * picks a routine by width, mode and half-sample bits. Reads go beyond the picture's edge, so the
 * reference's margins must be filled beforehand. In average mode the result is mixed with what the
 * target holds, so another prediction must already be there.
 */
#include "codecs/mpeg4core/samples/prediction.h"

#include <algorithm>
#include <cstdlib>

namespace zn::mpeg4 {

namespace {

using Routine = void (*)(uint8_t* target, int target_stride, const uint8_t* from, int stride,
                         int height);

// One routine a case, so that the loops carry no tests and work on whole rows at once.
template <int kWidth, bool kHalfX, bool kHalfY, Mode kMode>
void predict_rows(uint8_t* __restrict target, int target_stride, const uint8_t* __restrict from,
                  int stride, int height) {
    // The modes differ only where a mean is not whole: 10 and 11 give 11 when rounding up and 10
    // when rounding down. Averaging rounds up in both of its steps.
    constexpr int kUp = kMode == Mode::kRoundDown ? 0 : 1;
    for (; height; --height, target += target_stride, from += stride) {
        // With a half in y, one row more than `height` is read, and with a half in x, one column
        // more than the width.
        const uint8_t* __restrict below = from + stride;
        for (int i = 0; i < kWidth; ++i) {
            int value = from[i];
            if constexpr (kHalfX && kHalfY)
                value = (from[i] + from[i + 1] + below[i] + below[i + 1] + 1 + kUp) >> 2;
            else if constexpr (kHalfX)
                value = (from[i] + from[i + 1] + kUp) >> 1;
            else if constexpr (kHalfY)
                value = (from[i] + below[i] + kUp) >> 1;
            if constexpr (kMode == Mode::kAverage) value = (target[i] + value + 1) >> 1;
            target[i] = static_cast<uint8_t>(value);
        }
    }
}

// The order matches the index `halves`: bit 0 is a half in x, bit 1 a half in y.
template <int kWidth, Mode kMode>
constexpr Routine kRoutines[4] = {
    predict_rows<kWidth, false, false, kMode>,
    predict_rows<kWidth, true, false, kMode>,
    predict_rows<kWidth, false, true, kMode>,
    predict_rows<kWidth, true, true, kMode>,
};

template <int kWidth>
Routine routine(Mode mode, int halves) {
    switch (mode) {
        case Mode::kRoundUp:
            return kRoutines<kWidth, Mode::kRoundUp>[halves];
        case Mode::kRoundDown:
            return kRoutines<kWidth, Mode::kRoundDown>[halves];
        default:
            return kRoutines<kWidth, Mode::kAverage>[halves];
    }
}

// Halves a component of a luma vector for the chroma planes, which have half the size. A result of
// a quarter or three quarters of a sample becomes half a sample.
int halved(int component) { return (component | (component & 3 ? 2 : 0)) >> 1; }

// The mean of four luma vectors, halved.
int mean_halved(int sum) {
    // The sum of four half-sample vectors counts sixteenths of a chroma sample. Remainders up to 2
    // round to nothing, 3 to 13 to a half, and 14 or 15 to a whole sample. A sum of 21 gives 1 + 1
    // * 2 = 3 halves, and -21 gives -3.
    constexpr uint8_t kSixteenths[16] = {0, 0, 0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 2, 2};
    const int size = kSixteenths[std::abs(sum) % 16] + std::abs(sum) / 16 * 2;
    return sum < 0 ? -size : size;
}

Vector make_vector(int x, int y) { return {static_cast<int16_t>(x), static_cast<int16_t>(y)}; }

// Like predict_block, but writes the block to the start of `target`.
void predict_samples(uint8_t* target, int target_stride, const Plane& reference, int x, int y,
                     int width, int height, Vector vector, Mode mode) {
    // The shift rounds down, also below zero, so that the half is always added: -3 becomes -2 plus
    // a half, which is -1.5.
    int from_x = x + (vector.x >> 1), from_y = y + (vector.y >> 1);
    // A block that starts beyond these limits is not predicted, and the target keeps its samples.
    // As x is at least -16 after this, and side margins are 16 samples or wider, x needs no lower
    // clamp.
    if (from_x < -16 || from_x > reference.stride) return;
    if (from_y < -16 || from_y > reference.height + 16) return;
    // The margin repeats the picture's edge, so a block further out has the same samples as one at
    // these limits.
    from_x = std::min(from_x, reference.width);
    // The lower limit matters for the fields of chroma planes, whose margin is just 8 rows: a
    // start at row -12 moves to -8.
    from_y = std::clamp(from_y, -reference.margin, reference.height);
    const int halves = (vector.x & 1) | (vector.y & 1) << 1;
    (width == 16 ? routine<16>(mode, halves) : routine<8>(mode, halves))(
        target, target_stride, reference.origin + from_y * reference.stride + from_x,
        reference.stride, height);
}

}  // namespace

void predict_block(const Plane& target, const Plane& reference, int x, int y, int width, int height,
                   Vector vector, Mode mode) {
    predict_samples(target.origin + y * target.stride + x, target.stride, reference, x, y, width,
                    height, vector, mode);
}

void predict_macroblock(const Samples<uint8_t>& target, const Picture& reference, int column,
                        int row, Vector vector, Mode mode) {
    // `target` already points at the macroblock's own samples, so column and row serve only to
    // find the place in the reference.
    predict_samples(target.planes[0], target.luma_stride, reference.plane(0), 16 * column, 16 * row,
                    16, 16, vector, mode);
    const Vector chroma = make_vector(halved(vector.x), halved(vector.y));
    for (const int i : {1, 2})
        predict_samples(target.planes[i], target.chroma_stride, reference.plane(i), 8 * column,
                        8 * row, 8, 8, chroma, mode);
}

void Prediction::whole(Vector vector) const {
    predict_macroblock(target.samples().macroblock(column, row), reference, column, row, vector,
                       mode);
}

void Prediction::quarters(const Vector (&vectors)[4]) const {
    int x = 0, y = 0;
    for (int i = 0; i < 4; ++i) {
        predict_block(target.plane(0), reference.plane(0), 16 * column + i % 2 * 8,
                      16 * row + i / 2 * 8, 8, 8, vectors[i], mode);
        x += vectors[i].x;
        y += vectors[i].y;
    }
    // Chroma is predicted as one 8 x 8 block per plane, so the four vectors are merged into one.
    const Vector chroma = make_vector(mean_halved(x), mean_halved(y));
    for (const int i : {1, 2})
        predict_block(target.plane(i), reference.plane(i), 8 * column, 8 * row, 8, 8, chroma, mode);
}

void Prediction::fields(const Vector (&vectors)[2], const uint8_t (&from)[2]) const {
    for (const int field : {0, 1}) {
        const Vector vector = vectors[field];
        // Either field of the target may come from either field of the reference. A field has half
        // the rows, so macroblock row 3 starts at row 24 of the field, which is row 48 of the
        // picture for the even field.
        predict_block(target.plane(0).field(field), reference.plane(0).field(from[field]),
                      16 * column, 8 * row, 16, 8, vector, mode);
        const Vector chroma = make_vector(halved(vector.x), halved(vector.y));
        for (const int i : {1, 2})
            predict_block(target.plane(i).field(field), reference.plane(i).field(from[field]),
                          8 * column, 4 * row, 8, 4, chroma, mode);
    }
}

}  // namespace zn::mpeg4
