#include "media/base/pixels/square_picture.h"

#include <algorithm>

#include "media/base/pixels/plane_scaler.h"
#include "media/base/video_formats.h"
#include "platform/geometry.h"

namespace zn {

std::vector<uint8_t> scaled_picture(const uint8_t* planar, SIZE from, SIZE to, const RECT& place) {
    constexpr uint8_t kBlackLuma = 16, kNoColour = 128;
    const size_t length = size_t{3} * to.cx * to.cy / 2;
    if (from == to && place == RECT{0, 0, to.cx, to.cy}) return {planar, planar + length};
    std::vector<uint8_t> scaled(length + PlaneScaler::kBlock);
    uint8_t* row = scaled.data();
    for (const int part : {1, 2, 2}) {
        const SIZE old_plane{from.cx / part, from.cy / part};
        const RECT on{place.left / part, place.top / part, place.right / part, place.bottom / part};
        const int width = to.cx / part, height = to.cy / part;
        PlaneScaler(old_plane, {platform::width_of(on), platform::height_of(on)})
            .scale(planar, old_plane.cx, row + on.top * width + on.left, width);
        planar += old_plane.cx * old_plane.cy;
        // Paints everything around `on` black, even where the scaler has written: it writes whole
        // blocks, and so beyond its place.
        const uint8_t black = part == 1 ? kBlackLuma : kNoColour;
        for (int y = 0; y < height; ++y, row += width) {
            const bool inside = y >= on.top && y < on.bottom;
            std::fill(row, row + (inside ? on.left : width), black);
            std::fill(row + (inside ? on.right : width), row + width, black);
        }
    }
    return scaled;
}

SquarePicture::SquarePicture(std::span<const uint8_t> planar, uint16_t resolution) {
    const size_t length = vdf_calc_size(resolution, kDecodedYvu);
    if (length == 0 || planar.size() < length) return;
    const SIZE square = square_size(resolution);
    size = {square.cx & ~7, square.cy & ~7};
    planes = scaled_picture(planar.data(), frame_size(resolution), size, {0, 0, size.cx, size.cy});
}

}  // namespace zn
