// JPEG files in memory: snapshots, still-image backups, and pictures of others.
//
// Results are 1, or 0 when the library reports an error, memory runs out or an argument is missing.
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

// The picture is new and the caller's, to free with delete[]; null on failure. Rows are tight and
// top-down. A file that ends too early gives what there is of it; one with two or four colours, or
// more than 32 million pixels, is not for us: black or refused.
int JPEG_to_RGB24(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height);
// These leave out the last column or row of an odd size.
int JPEG_to_YV12(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height);
int JPEG_to_YUV422(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height);

// The library's errors and warnings go to the standard error output. A program with a user in front
// of it sets a function that shows a box; a null pointer takes it back.
using JpegMessageBox = void (*)(const char16_t* title, const char16_t* text);
void set_jpeg_message_box(JpegMessageBox show);

}  // namespace zn
