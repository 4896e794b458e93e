// B-pictures: predicted from the two pictures around them, which come earlier in the stream.
#pragma once

#include "codecs/mpeg4core/picture_decoder.h"

namespace zn::mpeg4 {

// Distances from the picture before to this one and to the picture after it.
struct TimePlace {
    int here = 1, whole = 2;
};

class BetweenPictureDecoder : public PictureDecoder {
 public:
    // The picture's place in time: in ticks, and in fields for macroblocks whose even and odd rows
    // moved on their own.
    BetweenPictureDecoder(const PictureJob& job, const Picture& backward, TimePlace ticks,
                          TimePlace fields)
        : PictureDecoder(job), backward_(backward), ticks_(ticks), fields_(fields) {}

 private:
    void decode_macroblock() override;

    // How a macroblock has moved from one of the two pictures: one vector for all of it, one for
    // each of its four luma blocks, or one for each field.
    struct Motion {
        enum { kWhole, kQuarters, kFields } kind = kWhole;
        Vector vectors[4];
        uint8_t from_field[2] = {};
    };
    void predict(const Picture& reference, const Motion& motion, Mode mode) const;
    void read_motions(int type, Motion& forward, Motion& back);
    Motion read_motion(bool field_prediction, const uint8_t (&from_field)[2], Vector (&last)[2],
                       int range_code);
    void follow_macroblock(const Macroblock& future, Vector difference, Motion& forward,
                           Motion& back) const;

    const Picture& backward_;
    const TimePlace ticks_, fields_;
    // The last vectors of this row, by field, from which the next are predicted.
    Vector last_forward_[2], last_back_[2];
};

}  // namespace zn::mpeg4
