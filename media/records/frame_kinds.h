// What a stream's header says of a coded picture. The store has other numbers for the same.
#pragma once

#include <cstdint>

namespace zn {

// STREAMHDR::frame_kind
enum StreamFrameKind : int16_t {
    kStrmNoKind = 0,
    kStrmKeyFrame = 1,
    kStrmDependentFrame = 2,
    kStrmBetweenFrame = 3,  // depends on those before and behind it
};

}  // namespace zn
