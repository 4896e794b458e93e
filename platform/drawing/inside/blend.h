// The arithmetic of laying one pixel over another.
#pragma once

#include "platform/drawing/picture.h"

namespace platform {

constexpr uint32_t kFullShare = 255;

constexpr uint32_t share_of_opacity(int opacity) {
    return opacity >= 0 && opacity <= 255 ? opacity : kFullShare;
}

// The pixel with its four channels multiplied by share / 255 and rounded, two at a time.
constexpr Pixel scaled(Pixel pixel, uint32_t share) {
    constexpr uint32_t kEven = 0x00FF00FF, kHalf = 0x00800080;
    const uint32_t low = (pixel & kEven) * share + kHalf;
    const uint32_t high = (pixel >> 8 & kEven) * share + kHalf;
    return ((low + (low >> 8 & kEven)) >> 8 & kEven) | ((high + (high >> 8 & kEven)) & ~kEven);
}

// Lays `share` of the pixel over the target.
inline void blend(Pixel& target, Pixel pixel, uint32_t share = kFullShare) {
    if (share != kFullShare) pixel = scaled(pixel, share);
    if (pixel >= kOpaque) {
        target = pixel;
    } else if (pixel) {
        target = pixel + scaled(target, kFullShare - (pixel >> 24));
    }
}

// `weight` / 256 of the way from a to b.
constexpr Pixel between(Pixel a, Pixel b, uint32_t weight) {
    constexpr uint32_t kEven = 0x00FF00FF, kHalf = 0x00800080;
    const uint32_t low = (a & kEven) * (256 - weight) + (b & kEven) * weight + kHalf;
    const uint32_t high = (a >> 8 & kEven) * (256 - weight) + (b >> 8 & kEven) * weight + kHalf;
    return (low >> 8 & kEven) | (high & ~kEven);
}

}  // namespace platform
