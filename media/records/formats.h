// The format words of pictures and sound, as they stand in every stream header.
#pragma once

#include <cstdint>

namespace zn {

enum PixelFormat : uint16_t {
    kYuyv = 0x1000,         // packed 4:2:2
    kCapturedYvu = 0x1004,  // planar 4:2:0 in the order Y, V, U, as cameras deliver it
    kDecodedYvu = 0x1008,   // the same, as decoders deliver it
    kBgr = 0x2000,
    kBgra = 0x2001,
};

// Resolution code: bits 0-3 the size step (1 smallest, 4 full frame), 0x20 square pixels, 0x200 the
// 576-line family, 0x1000 the variant widths (704 in place of 720), 0xECC0 the shape in which to
// show the picture.
struct VIDDATFMT {
    uint16_t resolution;
    uint16_t pixel_format;  // PixelFormat
    bool operator==(const VIDDATFMT&) const = default;
};
static_assert(sizeof(VIDDATFMT) == 4);

// PCM samples.
struct AUDDATFMT {
    uint16_t sample_rate;
    uint8_t channels;
    uint8_t bits;
    bool operator==(const AUDDATFMT&) const = default;
};
static_assert(sizeof(AUDDATFMT) == 4);

}  // namespace zn
