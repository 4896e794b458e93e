// A decoded picture in the form that controls take: blue, green, red, the lowest row first, and
// square pixels.
#pragma once

#include <span>
#include <vector>

#include "media/base/pixels/square_picture.h"
#include "media/image/convert.h"

namespace zn {

struct Bitmap {
    // Empty when the bytes are not a whole picture of that format.
    Bitmap(std::span<const uint8_t> planes, VIDDATFMT format) {
        const SquarePicture square(planes, format.resolution);
        if (square.planes.empty()) return;
        size = square.size;
        bytes.resize(size_t{3} * size.cx * size.cy);
        YV12_to_RGB24(square.planes.data(), bytes.data(), size.cx, size.cy, 1);
    }
    const uint8_t* pixels() const { return bytes.empty() ? nullptr : bytes.data(); }

    SIZE size{};
    std::vector<uint8_t> bytes;
};

}  // namespace zn
