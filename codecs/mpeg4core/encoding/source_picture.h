// The picture that is being encoded, in whole macroblocks.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "codecs/mpeg4core/samples/samples.h"

namespace zn::mpeg4 {

class SourcePicture {
 public:
    SourcePicture(int width, int height);

    // Takes the planes Y, U and V, without gaps between their rows. When width and height are
    // multiples of 16, samples() points into these planes. Otherwise it points to a copy, which
    // repeats the outermost samples until the last macroblocks are whole.
    void take(const std::array<const uint8_t*, 3>& planes);

    const Samples<const uint8_t>& samples() const { return samples_; }

 private:
    const int width_, height_;
    std::vector<uint8_t> copy_;
    Samples<const uint8_t> samples_;
};

}  // namespace zn::mpeg4
