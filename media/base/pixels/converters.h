// Converts pictures from one pixel-format code to another. Rows are tight and stand top-down; the
// resolution code gives their size. Only programs outside the suite use it.
#pragma once

#include <cstdint>

namespace zn {

// 1 when there is a converter for the pair.
int vcf_cnv_enabled(uint16_t source_format, uint16_t target_format);
// Returns 0 without a converter, or when the resolution code names no size.
int vcf_cnv(uint16_t resolution, const void* source, uint16_t source_format, void* target,
            uint16_t target_format);

// The converters themselves.
int vcf_cnv_yuv422_yuyv_to_rgb24_bgr(uint16_t resolution, const void* source, void* target);
int vcf_cnv_yuv422_yuyv_to_rgb32_bgra(uint16_t resolution, const void* source, void* target);
int vcf_cnv_rgb24_bgr_to_yuv422_yuyv(uint16_t resolution, const void* source, void* target);

}  // namespace zn
