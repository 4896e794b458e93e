// Gives pictures square pixels before they go into files or to printers, because many programs know
// no others.
#pragma once

#include <span>
#include <vector>

#include "common/types.h"

namespace zn {

// Makes a new picture of the size `to`: the given one (planar 4:2:0) scaled onto `place`, and black
// around it. All sizes and edges are even. The result may be a little longer than its planes.
std::vector<uint8_t> scaled_picture(const uint8_t* planar, SIZE from, SIZE to, const RECT& place);

struct SquarePicture {
    // Empty when the bytes are no whole picture of that resolution code.
    SquarePicture(std::span<const uint8_t> planar, uint16_t resolution);

    SIZE size{};  // each side a multiple of 8
    std::vector<uint8_t> planes;
};

}  // namespace zn
