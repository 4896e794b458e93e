#include "client/media/display/drawing/picture_scaler.h"

#include <algorithm>

#include "media/base/pixels/colour_rows.h"
#include "platform/desktop/host/screen.h"

namespace zn {
namespace {

using platform::height_of;
using platform::width_of;

constexpr int kLongestSide = 16384;

// A picture of the full width that has more lines than one field consists of two fields: one has
// the even lines, the other the odd ones. In a small cell they would blur each other, so only one
// field is drawn there.
constexpr int kFullWidth = 704, kLinesOfField = 288, kWidestOneFieldCell = 384;

int round_up(int value, int step) { return (value + step - 1) / step * step; }
SIZE half_of(SIZE size) { return {size.cx / 2, size.cy / 2}; }

}  // namespace

bool PictureScaler::scale(int position, const uint8_t* picture, SIZE size, const RECT& wanted,
                          SIZE target) {
    RECT part = platform::intersection(wanted, {0, 0, size.cx, size.cy});
    if (platform::is_empty(part) || std::min(target.cx, target.cy) <= 0 ||
        std::max(target.cx, target.cy) > kLongestSide) {
        return false;
    }
    part = {part.left & ~1, part.top & ~1, round_up(part.right, 2), round_up(part.bottom, 2)};
    const bool one_field = width_of(part) == kFullWidth && height_of(part) == size.cy &&
                           size.cy > kLinesOfField && target.cx <= kWidestOneFieldCell;
    const int step = one_field ? 2 : 1;
    const SIZE from{width_of(part), height_of(part) / step};
    const SIZE to{round_up(target.cx, 2), round_up(target.cy, 2)};
    std::optional<Scalers>& scalers = scalers_[position];
    if (!scalers || !scalers->luma.is_for(from, to))
        scalers = {{from, to}, {half_of(from), half_of(to)}};

    width_ = to.cx;
    stride_ = round_up(width_, 2 * PlaneScaler::kBlock);
    for (int i = 0; i < 3; ++i) {
        const int shift = i > 0, old_stride = size.cx >> shift, stride = stride_ >> shift;
        planes_[i].resize(std::max<size_t>(planes_[i].size(), stride * (to.cy >> shift)));
        (i ? scalers->chroma : scalers->luma)
            .scale(picture + (part.top >> shift) * old_stride + (part.left >> shift),
                   step * old_stride, planes_[i].data(), stride);
        picture += old_stride * (size.cy >> shift);
    }
    return true;
}

void PictureScaler::draw(platform::HDC dc, const RECT& target) {
    platform::keep_screen_lit();
    two_rows_.resize(2 * width_);
    uint8_t* const out[2] = {reinterpret_cast<uint8_t*>(two_rows_.data()),
                             reinterpret_cast<uint8_t*>(two_rows_.data() + width_)};
    platform::write_pixels(dc, target, [&](const RECT& part, uint32_t* pixels, int stride) {
        const int first = part.top - target.top;
        for (int y = first; y < part.bottom - target.top; ++y, pixels += stride) {
            if (y == first || y % 2 == 0) {
                const uint8_t* upper = &planes_[0][(y & ~1) * stride_];
                const uint8_t* const luma[2] = {upper, upper + stride_};
                const int chroma = y / 2 * (stride_ / 2);
                colour_rows().planar_to_bgra(luma, &planes_[2][chroma], &planes_[1][chroma], out,
                                             width_);
            }
            std::copy_n(&two_rows_[y % 2 * width_ + part.left - target.left], width_of(part),
                        pixels);
        }
    });
}

}  // namespace zn
