// A decoded picture: three planes with a margin around them, which continues the outermost samples,
// so that vectors may point a little outside.
#pragma once

#include <cstdint>
#include <vector>

#include "codecs/mpeg4core/samples/samples.h"

namespace zn::mpeg4 {

struct Plane {
    uint8_t* origin;  // the picture's top left sample, not the margin's
    int stride;
    int width, height;
    int margin;  // rows above and below

    // Every second row.
    Plane field(int bottom) const {
        return {origin + bottom * stride, stride * 2, width, height / 2, margin / 2};
    }
};

class Picture {
 public:
    // Begins black. Width and height are whole macroblocks.
    Picture(int width, int height);
    Picture(Picture&&) = default;

    const Plane& plane(int i) const { return planes_[i]; }  // Y, U, V
    Samples<uint8_t> samples() const {
        return {{planes_[0].origin, planes_[1].origin, planes_[2].origin},
                planes_[0].stride,
                planes_[1].stride};
    }
    void extend_margins();
    // Copies the top left part of this size, as planes without margins in the order Y, V, U. Where
    // the picture is smaller, the rest of the target becomes black.
    void copy_to(uint8_t* target, int width, int height) const;

 private:
    std::vector<uint8_t> samples_;
    Plane planes_[3];
};

}  // namespace zn::mpeg4
