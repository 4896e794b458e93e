// Converts rows of pixels between Y, U, V and colours. These are the suite's only formulas for it:
// BT.601 video range, with factors in whole thousandths.
//
// Motion thresholds and the watermarks of stored pictures depend on every bit, so all forms of a
// function give the same bytes on every processor. Widths are even.
#pragma once

#include <cstdint>

namespace zn {

struct ColourRows {
    // Two rows of luma share one row of u and one of v, each half as wide. Bytes B, G, R.
    void (*planar_to_bgr)(const uint8_t* const y[2], const uint8_t* u, const uint8_t* v,
                          uint8_t* const out[2], int width);
    // Writes the same colours as opaque pixels of four bytes, of which the last is 255.
    void (*planar_to_bgra)(const uint8_t* const y[2], const uint8_t* u, const uint8_t* v,
                           uint8_t* const out[2], int width);
    void (*bgr_to_planar)(const uint8_t* const in[2], uint8_t* const y[2], uint8_t* u, uint8_t* v,
                          int width);
    void (*bgrx_to_planar)(const uint8_t* const in[2], uint8_t* const y[2], uint8_t* u, uint8_t* v,
                           int width);

    // Packed rows of Y, U, Y, V. The fourth byte of a BGRX pixel is written 0 and not read.
    void (*yuyv_to_bgr)(const uint8_t* in, uint8_t* out, int width);
    void (*yuyv_to_bgrx)(const uint8_t* in, uint8_t* out, int width);
    void (*bgr_to_yuyv)(const uint8_t* in, uint8_t* out, int width);
    void (*bgrx_to_yuyv)(const uint8_t* in, uint8_t* out, int width);

    // Exchanges red and blue. `out` may be `in`.
    void (*bgr_to_rgb)(const uint8_t* in, uint8_t* out, int width);
};

// The formulas in plain C++.
extern const ColourRows kPlainColourRows;

// The fastest form for this processor.
const ColourRows& colour_rows();

}  // namespace zn
