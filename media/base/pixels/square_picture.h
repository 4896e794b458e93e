// Pictures for files and printers. Many of those who read them know only square pixels.
#pragma once

#include <span>
#include <vector>

#include "common/types.h"

namespace zn {

// Scales a planar 4:2:0 picture onto that place of a new one, which is black around it. All sizes
// and edges are even. Behind the planes lies some room.
std::vector<uint8_t> scaled_picture(const uint8_t* planar, SIZE from, SIZE to, const RECT& place);

struct SquarePicture {
    // Empty when the bytes are no whole picture of that resolution code.
    SquarePicture(std::span<const uint8_t> planar, uint16_t resolution);

    SIZE size{};  // each side a multiple of 8
    std::vector<uint8_t> planes;
};

}  // namespace zn
