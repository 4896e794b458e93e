#include "media/base/pixels/converters.h"

#include "media/base/pixels/colour_rows.h"
#include "media/base/video_formats.h"

namespace zn {
namespace {

struct Converter {
    uint16_t source_format, target_format;
    int (*convert)(uint16_t resolution, const void* source, void* target);
};

constexpr Converter kConverters[] = {
    {kYuyv, kBgr, vcf_cnv_yuv422_yuyv_to_rgb24_bgr},
    {kBgr, kYuyv, vcf_cnv_rgb24_bgr_to_yuv422_yuyv},
    {kYuyv, kBgra, vcf_cnv_yuv422_yuyv_to_rgb32_bgra},
};

const Converter* find_converter(uint16_t source_format, uint16_t target_format) {
    for (const Converter& converter : kConverters) {
        if (converter.source_format == source_format && converter.target_format == target_format)
            return &converter;
    }
    return nullptr;
}

// Converts the picture as one long row, because rows are tight and all widths are even.
int convert(void (*row)(const uint8_t*, uint8_t*, int), uint16_t resolution, const void* source,
            void* target) {
    const SIZE size = frame_size(resolution);
    if (!size.cx) return 0;
    row(static_cast<const uint8_t*>(source), static_cast<uint8_t*>(target), size.cx * size.cy);
    return 1;
}

}  // namespace

int vcf_cnv_enabled(uint16_t source_format, uint16_t target_format) {
    return find_converter(source_format, target_format) != nullptr;
}

int vcf_cnv(uint16_t resolution, const void* source, uint16_t source_format, void* target,
            uint16_t target_format) {
    const Converter* const converter = find_converter(source_format, target_format);
    return converter ? converter->convert(resolution, source, target) : 0;
}

int vcf_cnv_yuv422_yuyv_to_rgb24_bgr(uint16_t resolution, const void* source, void* target) {
    return convert(colour_rows().yuyv_to_bgr, resolution, source, target);
}

int vcf_cnv_yuv422_yuyv_to_rgb32_bgra(uint16_t resolution, const void* source, void* target) {
    return convert(colour_rows().yuyv_to_bgrx, resolution, source, target);
}

int vcf_cnv_rgb24_bgr_to_yuv422_yuyv(uint16_t resolution, const void* source, void* target) {
    return convert(colour_rows().bgr_to_yuyv, resolution, source, target);
}

}  // namespace zn
