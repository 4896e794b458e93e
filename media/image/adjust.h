// Changes 24-bit pictures for display and print: brightness, contrast, filters, mirrors.
//
// Rows are filled up to a multiple of 4 bytes, as in a bitmap, except for Filtering.
#pragma once

#include <cstddef>
#include <cstdint>

namespace zn {

// Bytes of a 24-bit bitmap's row.
constexpr ptrdiff_t bitmap_stride(int width) {
    return (3 * static_cast<ptrdiff_t>(width) + 3) & ~3;
}

// Weights of a pixel and its eight neighbours, row by row. FLT_SMOOTH_1 smooths least, FLT_SMOOTH_6
// most. FLT_SHARP_1 to 3 look at four neighbours, 4 to 6 at all eight. In each of these two groups
// a higher number sharpens more, but 4 sharpens less than 3.
extern const int32_t FLT_SMOOTH_1[9], FLT_SMOOTH_2[9], FLT_SMOOTH_3[9];
extern const int32_t FLT_SMOOTH_4[9], FLT_SMOOTH_5[9], FLT_SMOOTH_6[9];
extern const int32_t FLT_SHARP_1[9], FLT_SHARP_2[9], FLT_SHARP_3[9];
extern const int32_t FLT_SHARP_4[9], FLT_SHARP_5[9], FLT_SHARP_6[9];

// Takes tight rows, and needs a target buffer other than the source. The outermost pixels of the
// target stay as they are. The kernel is 3 x 3 whatever its size arguments say.
void Filtering(const uint8_t* source, uint8_t* target, int width, int height, const int32_t* kernel,
               int kernel_width, int kernel_height);

// `value` goes from 0 to 255; 127 and 128 change next to nothing.
void Bright(const uint8_t* source, uint8_t* target, int width, int height, int value);
void Bright(uint8_t* data, int width, int height, int value);
void Contrast(const uint8_t* source, uint8_t* target, int width, int height, int value);
void Contrast(uint8_t* data, int width, int height, int value);

// These change the picture in place. They return 1, or 0 for a null pointer.
int Rgb2Bgr(uint8_t* data, int width, int height);
int FlipImage(uint8_t* data, int width, int height);  // upside down
int FlopImage(uint8_t* data, int width, int height);  // left to right

}  // namespace zn
