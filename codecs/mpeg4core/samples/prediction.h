// Motion compensation: macroblocks of a picture as they stand in another one, moved by vectors.
#pragma once

#include "codecs/mpeg4core/samples/picture.h"

namespace zn::mpeg4 {

// A motion, in half samples.
struct Vector {
    int16_t x = 0, y = 0;
};

// How samples between two others are rounded, and whether the result replaces what the target has
// or is mixed with it.
enum class Mode { kRoundUp, kRoundDown, kAverage };

// Predicts the block at `x`, `y`: 16 or 8 wide, up to 16 high. Leaves the target unchanged when the
// vector leads too far out. That is so when the block in the reference would begin more than 16
// samples above, below or to the left of the picture, or to the right of column `reference.stride`.
void predict_block(const Plane& target, const Plane& reference, int x, int y, int width, int height,
                   Vector vector, Mode mode);

// Predicts the macroblock at `column` and `row` of a picture, and writes it to the start of
// `target`, which may be a buffer for this macroblock alone.
void predict_macroblock(const Samples<uint8_t>& target, const Picture& reference, int column,
                        int row, Vector vector, Mode mode);

// Predicts one macroblock of `target` from `reference`.
struct Prediction {
    const Picture& target;
    const Picture& reference;
    int column, row;
    Mode mode;

    void whole(Vector vector) const;
    void quarters(const Vector (&vectors)[4]) const;
    // Predicts the even rows with the first vector, and the odd rows with the second. `from` says
    // from which rows of the reference: 0 from the even ones, 1 from the odd. Here a vector's `y`
    // counts half rows of a field, not of the picture.
    void fields(const Vector (&vectors)[2], const uint8_t (&from)[2]) const;
};

}  // namespace zn::mpeg4
