// Writes and reads JPEG files in memory: snapshots, still-image backups, and files of other
// programs.
//
// Results are 1, or 0 when the library reports an error, memory runs out or an argument is missing.
// What the library says goes to the standard error output: callers tell their user what has failed.
#pragma once

#include <cstddef>
#include <cstdint>

#include "media/image/adjust.h"

namespace zn {

// The bytes that `out` must have in the functions below. A file that needs more is an error.
// Quality goes from 1 to 100.
constexpr size_t jpeg_capacity(int width, int height) {
    return bitmap_stride(width) * height + 1024;
}

// Takes a bottom-up bitmap with rows filled up to a multiple of 4 bytes. Afterwards the caller's
// picture stands top-down, with red and blue exchanged.
int RGB24_to_JPEG(uint8_t* picture, uint8_t* out, int& length, int width, int height, int quality);

// Makes a new picture, which the caller frees with delete[]; null on failure. Rows are tight and
// top-down. A file that ends too early gives the part that is there. A file with two or four colour
// components, such as CMYK, gives a black picture, and one with more than 2^25 pixels is refused.
int JPEG_to_RGB24(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height);

// ---- Only for programs outside the suite

// Planar 4:2:0 (Y, V, U) and packed 4:2:2, tight and of even size; they stay as they are.
int YV12_to_JPEG(const uint8_t* yv12, uint8_t* out, int& length, int width, int height,
                 int quality);
int YUV422_to_JPEG(const uint8_t* yuyv, uint8_t* out, int& length, int width, int height,
                   int quality);

// Tells YUV422_to_JPEG, for the whole program, whether its pictures are Y U Y V (the default) or
// U Y V Y.
void JC_YDataIsEvenIndex(bool luma_first);

// These leave out the last column or row of an odd size.
int JPEG_to_YV12(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height);
int JPEG_to_YUV422(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height);

}  // namespace zn
