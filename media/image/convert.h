// Converts whole pictures between the layouts of capture boards, codecs and screens.
//
//   YUYV     packed 4:2:2: Y, U, Y, V for two pixels
//   YV12     planar 4:2:0: the luma plane, V, U; chroma halved both ways. I420: luma, U, V
//   RGB24    bytes B, G, R
//   RGB32    bytes B, G, R and one that is not read
//
// Rows are tight where no stride is named, and stand top-down. Widths and heights are even. Source
// and target are different buffers of the right size; nothing checks them.
#pragma once

#include "common/types.h"

namespace zn {

// With `flip` the result stands bottom-up, as bitmaps do.
void YUV422_to_RGB24(const uint8_t* yuyv, uint8_t* rgb, int width, int height, int flip);
void YV12_to_RGB24(const uint8_t* yv12, uint8_t* rgb, int width, int height, int flip);

// The target can be higher than the picture, which then fills its upper part: the chroma planes lie
// after `target_size->cy` rows of luma. `target_size->cx` and `source_size` are not read.
// `target_stride` is the stride of the luma rows.
void RGB24_to_YV12(const uint8_t* rgb, uint8_t* yv12, int width, int height,
                   const SIZE* source_size = nullptr, const SIZE* target_size = nullptr,
                   int source_stride = -1, int target_stride = -1);

// Doubles the rows of a picture of half the height. The target comes first.
void HalfD1ToD1_RGB24(uint8_t* target, const uint8_t* source, int width, int height);

// ---- Only for programs outside the suite
void RGB32_to_YV12(const uint8_t* rgb, uint8_t* yv12, int width, int height,
                   const SIZE* source_size = nullptr, const SIZE* target_size = nullptr,
                   int source_stride = -1, int target_stride = -1);

// Strides in bytes, -1 for tight rows.
void RGB24_to_YUV422(const uint8_t* rgb, uint8_t* yuyv, int width, int height);
void RGB32_to_YUV422(const uint8_t* rgb, uint8_t* yuyv, int width, int height, int source_stride,
                     int target_stride);

// Takes the chroma of the odd rows, and drops that of the even ones.
void YUYV_to_YV12(const uint8_t* yuyv, uint8_t* yv12, int width, int height);

// Convert planar 4:2:0 to YUYV. _V uses each row of chroma for two rows of luma. _H uses each for
// only one row of luma. There are height / 2 rows of chroma, so _H converts only the first
// height / 2 rows of luma. _Intlac weaves two fields of half the height.
void YUV420_to_YUV422_V(const uint8_t* y, const uint8_t* u, const uint8_t* v, uint8_t* yuyv,
                        int width, int height);
void YUV420_to_YUV422_H(const uint8_t* y, const uint8_t* u, const uint8_t* v, uint8_t* yuyv,
                        int width, int height);
void YUV420_to_YUV422_Intlac(const uint8_t* odd_field, const uint8_t* even_field, uint8_t* yuyv,
                             int width, int height);

// These forms do nothing.
inline void YUV420_to_YUV422_V(const uint8_t*, uint8_t*, int, int) {}
inline void YUV420_to_YUV422_H(const uint8_t*, uint8_t*, int, int) {}

// Join the planes that a capture board delivers apart.
void YV12(const uint8_t* y, const uint8_t* u, const uint8_t* v, uint8_t* yv12, int width,
          int height);
void I420(const uint8_t* y, const uint8_t* u, const uint8_t* v, uint8_t* i420, int width,
          int height);

// Weave two fields of half the height; field A has the first row.
void YV12_D1(const uint8_t* y_a, const uint8_t* u_a, const uint8_t* v_a, const uint8_t* y_b,
             const uint8_t* u_b, const uint8_t* v_b, uint8_t* yv12, int width, int height);
void I420_D1(const uint8_t* y_a, const uint8_t* u_a, const uint8_t* v_a, const uint8_t* y_b,
             const uint8_t* u_b, const uint8_t* v_b, uint8_t* i420, int width, int height);

// Scales to any size, bilinear. A source above 1024 pixels a side is refused: nothing is written.
void YUV422_SCALE_TRANS(const uint8_t* source, uint8_t* target, int source_width, int source_height,
                        int target_width, int target_height);

}  // namespace zn
