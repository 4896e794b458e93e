// A decoded picture in the form that controls take: blue, green, red, the lowest row first.
#pragma once

#include <span>
#include <vector>

#include "media/base/video_formats.h"
#include "media/image/convert.h"

namespace zn {

struct Bitmap {
    // Empty when the bytes are not a whole picture of that format.
    Bitmap(std::span<const uint8_t> planes, VIDDATFMT format) {
        const SIZE whole = frame_size(format.resolution);
        const size_t count = size_t(whole.cx) * whole.cy;
        if (count == 0 || planes.size() < count * 3 / 2) return;
        size = whole;
        bytes.resize(count * 3);
        YV12_to_RGB24(planes.data(), bytes.data(), size.cx, size.cy, 1);
    }
    const uint8_t* pixels() const { return bytes.empty() ? nullptr : bytes.data(); }

    SIZE size{};
    std::vector<uint8_t> bytes;
};

}  // namespace zn
