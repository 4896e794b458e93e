// JPEG files in memory: snapshots, still-image backups, and pictures of others.
//
// Results are 1, or 0 when the library reports an error, memory runs out or an argument is missing.
// What the library says goes to the standard error output: callers tell their user what has failed.
#pragma once

#include <cstddef>
#include <cstdint>

#include "media/image/adjust.h"

namespace zn {

// Bytes that `out` has below; a file that needs more is an error. Quality goes from 1 to 100.
constexpr size_t jpeg_capacity(int width, int height) {
    return bitmap_stride(width) * height + 1024;
}

// Takes a bottom-up bitmap, rows filled up to a multiple of 4 bytes. The caller's picture is left
// top-down, with red and blue exchanged.
int RGB24_to_JPEG(uint8_t* picture, uint8_t* out, int& length, int width, int height, int quality);
// Planar 4:2:0 (Y, V, U) and packed 4:2:2, tight and of even size; they stay as they are.
int YV12_to_JPEG(const uint8_t* yv12, uint8_t* out, int& length, int width, int height,
                 int quality);
int YUV422_to_JPEG(const uint8_t* yuyv, uint8_t* out, int& length, int width, int height,
                   int quality);
// For the whole program: whether packed pictures begin with brightness (Y U Y V), as they do at
// first, or with colour (U Y V Y).
void JC_YDataIsEvenIndex(bool luma_first);

// The picture is new and the caller's, to free with delete[]; null on failure. Rows are tight and
// top-down. A file that ends too early gives what there is of it; one with two or four colours, or
// more than 32 million pixels, is not for us: black or refused.
int JPEG_to_RGB24(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height);
// These leave out the last column or row of an odd size.
int JPEG_to_YV12(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height);
int JPEG_to_YUV422(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height);

}  // namespace zn
