/*
 * Keeps the three planes of a picture, margins included, in one buffer, into which the planes'
 * pointers lead. Once a picture is decoded, extend_margins must run before others are predicted
 * from it, because vectors may reach into the margins.
 */
#include "codecs/mpeg4core/samples/picture.h"

#include <algorithm>
#include <cstring>

namespace zn::mpeg4 {

namespace {

constexpr int kMargin = 32;  // around the luma plane; half of it around the others
constexpr uint8_t kNoColour = 128;

}  // namespace

Picture::Picture(int width, int height) {
    // For 16 x 16 samples, luma takes 80 * 80 = 6400 bytes and each chroma plane 40 * 40 = 1600, a
    // quarter, hence the 3 / 2.
    const size_t luma = size_t(width + 2 * kMargin) * (height + 2 * kMargin);
    samples_.resize(luma * 3 / 2, kNoColour);
    std::memset(samples_.data(), 0, luma);
    uint8_t* start = samples_.data();
    for (int i = 0; i < 3; ++i) {
        const int shift = i ? 1 : 0, margin = kMargin >> shift;
        const int stride = (width >> shift) + 2 * margin;
        planes_[i] = {start + margin * stride + margin, stride, width >> shift, height >> shift,
                      margin};
        start += luma >> (2 * shift);
    }
}

void Picture::extend_margins() {
    for (const Plane& plane : planes_) {
        for (int y = 0; y < plane.height; ++y) {
            uint8_t* const row = plane.origin + y * plane.stride;
            std::memset(row - plane.margin, row[0], plane.margin);
            std::memset(row + plane.width, row[plane.width - 1], plane.margin);
        }
        // Whole rows are copied, side margins included, which also fills the corners. The sides
        // must therefore be done first.
        uint8_t* const first = plane.origin - plane.margin;
        uint8_t* const last = first + (plane.height - 1) * plane.stride;
        for (int i = 1; i <= plane.margin; ++i) {
            std::memcpy(first - i * plane.stride, first, plane.stride);
            std::memcpy(last + i * plane.stride, last, plane.stride);
        }
    }
}

void Picture::copy_to(uint8_t* target, int width, int height) const {
    for (const int i : {0, 2, 1}) {
        const Plane& plane = planes_[i];
        const int columns = i ? width / 2 : width, rows = i ? height / 2 : height;
        const int filled = std::min(columns, plane.width);
        for (int y = 0; y < rows; ++y, target += columns) {
            // Rows below the picture copy nothing and are filled entirely. In a row of 20 from a
            // plane 16 wide, 16 samples are copied and 4 filled.
            const int length = y < plane.height ? filled : 0;
            std::memcpy(target, plane.origin + y * plane.stride, length);
            std::memset(target + length, i ? kNoColour : 0, columns - length);
        }
    }
}

}  // namespace zn::mpeg4
