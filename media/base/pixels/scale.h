// Scales pictures by whole ratios: each side stays, doubles, halves or is quartered. The recorder
// does it for every frame that a client wants smaller, so it only adds and shifts.
//
// The functions return 1 when done; 0, with the target untouched, for a null pointer, a size or
// stride below 1, or a pair of ratios that is not offered. Packed 4:2:2 offers no lower height with
// an equal width, and no odd widths.
#pragma once

#include <cstdint>

namespace zn {

struct _YSBUFDESC {
    uint8_t* buf;
    uint8_t* plane[3];  // planar pictures: luma and the two chroma planes
    int32_t width, height;
    int32_t stride;  // bytes from row to row; planes of chroma have half of it
};

struct _YSDESC {
    _YSBUFDESC target, source;
};

int scaleb_yuv422(uint8_t* target, int32_t target_width, int32_t target_height,
                  int32_t target_stride, const uint8_t* source, int32_t source_width,
                  int32_t source_height, int32_t source_stride);
int scaleb_yuv422(const _YSBUFDESC* target, const _YSBUFDESC* source);
int scaleb_yuv422(const _YSDESC* both);

// In the first form, the planes of a picture follow each other without gaps.
int scaleb_yv12(uint8_t* target, int32_t target_width, int32_t target_height, int32_t target_stride,
                const uint8_t* source, int32_t source_width, int32_t source_height,
                int32_t source_stride);
int scaleb_yv12(const _YSBUFDESC* target, const _YSBUFDESC* source);
int scaleb_yv12(const _YSDESC* both);

}  // namespace zn
