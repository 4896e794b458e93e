// What a stream's header says of a coded picture. The store has other numbers for the same.
#pragma once

#include <cstdint>

namespace zn {

// STREAMHDR::frame_kind
enum StreamFrameKind : int16_t {
    kStrmNoKind = 0,
    kStrmKeyFrame = 1,
    kStrmDependentFrame = 2,
    kStrmBetweenFrame = 3,  // depends on frames before and after it
};

}  // namespace zn
