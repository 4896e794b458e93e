// The picture that is being encoded, in whole macroblocks.
#pragma once

#include <cstdint>
#include <vector>

#include "codecs/mpeg4core/samples/samples.h"

namespace zn::mpeg4 {

class SourcePicture {
 public:
    SourcePicture(int width, int height);

    // Planar in the order Y, V, U. It is read where it stands, unless its edge cuts macroblocks:
    // then a copy continues the outermost samples.
    void take(const uint8_t* picture);

    const Samples<const uint8_t>& samples() const { return samples_; }

 private:
    const int width_, height_;
    std::vector<uint8_t> copy_;
    Samples<const uint8_t> samples_;
};

}  // namespace zn::mpeg4
