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

    // The planes Y, U and V, without gaps between their rows. They are read where they stand,
    // unless the edge cuts macroblocks: then a copy continues the outermost samples.
    void take(const std::array<const uint8_t*, 3>& planes);

    const Samples<const uint8_t>& samples() const { return samples_; }

 private:
    const int width_, height_;
    std::vector<uint8_t> copy_;
    Samples<const uint8_t> samples_;
};

}  // namespace zn::mpeg4
