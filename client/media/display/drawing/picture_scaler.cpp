#include "client/media/display/drawing/picture_scaler.h"

#include <algorithm>

#include "media/base/pixels/colour_rows.h"

extern "C" {
#include <libswscale/swscale.h>
}

namespace zn {
namespace {

using platform::height_of;
using platform::width_of;

constexpr int kAlignment = 64;
constexpr int kLongestSide = 16384;

// In a small cell the two fields of a full picture would only blur each other.
constexpr int kFullWidth = 704, kWidestOneFieldCell = 384;

int round_up(int value, int step) { return (value + step - 1) / step * step; }

}  // namespace

PictureScaler::~PictureScaler() {
    for (const auto& [position, context] : contexts_) sws_freeContext(context);
}

bool PictureScaler::scale(int position, const uint8_t* picture, SIZE size, const RECT& wanted,
                          SIZE target) {
    RECT part = platform::intersection(wanted, {0, 0, size.cx, size.cy});
    if (platform::is_empty(part) || std::min(target.cx, target.cy) <= 0 ||
        std::max(target.cx, target.cy) > kLongestSide) {
        return false;
    }
    part = {part.left & ~1, part.top & ~1, round_up(part.right, 2), round_up(part.bottom, 2)};
    const bool one_field = width_of(part) == kFullWidth && height_of(part) == size.cy &&
                           target.cx <= kWidestOneFieldCell;
    const int step = one_field ? 2 : 1;
    const int width = round_up(target.cx, 2), height = round_up(target.cy, 2);

    SwsContext*& context = contexts_[position];
    context = sws_getCachedContext(context, width_of(part), height_of(part) / step,
                                   AV_PIX_FMT_YUV420P, width, height, AV_PIX_FMT_YUV420P,
                                   SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (!context) return false;

    width_ = width;
    const int stride = round_up(width + kAlignment, 2 * kAlignment);
    scaled_.resize(std::max<size_t>(scaled_.size(), stride * height * 3 / 2 + kAlignment));
    planes_[0] = scaled_.data() + -reinterpret_cast<uintptr_t>(scaled_.data()) % kAlignment;
    planes_[1] = planes_[0] + stride * height;
    planes_[2] = planes_[1] + stride * height / 4;
    strides_[0] = stride;
    strides_[1] = strides_[2] = stride / 2;

    const int luma = size.cx * size.cy;
    const uint8_t* chroma = picture + luma + part.top / 2 * (size.cx / 2) + part.left / 2;
    const uint8_t* const from[4] = {picture + part.top * size.cx + part.left, chroma,
                                    chroma + luma / 4};
    const int from_strides[4] = {step * size.cx, step * size.cx / 2, step * size.cx / 2};
    return sws_scale(context, from, from_strides, 0, height_of(part) / step, planes_, strides_) > 0;
}

void PictureScaler::draw(platform::HDC dc, const RECT& target) {
    two_rows_.resize(2 * width_);
    uint8_t* const out[2] = {reinterpret_cast<uint8_t*>(two_rows_.data()),
                             reinterpret_cast<uint8_t*>(two_rows_.data() + width_)};
    platform::write_pixels(dc, target, [&](const RECT& part, uint32_t* pixels, int stride) {
        const int first = part.top - target.top;
        for (int y = first; y < part.bottom - target.top; ++y, pixels += stride) {
            if (y == first || y % 2 == 0) {
                const uint8_t* upper = planes_[0] + (y & ~1) * strides_[0];
                const uint8_t* const luma[2] = {upper, upper + strides_[0]};
                const int chroma = y / 2 * strides_[1];
                colour_rows().planar_to_bgra(luma, planes_[2] + chroma, planes_[1] + chroma, out,
                                             width_);
            }
            std::copy_n(&two_rows_[y % 2 * width_ + part.left - target.left], width_of(part),
                        pixels);
        }
    });
}

}  // namespace zn
