#include "client/media/processes/image_adjustments.h"

#include <cstdlib>

#include "media/base/video_formats.h"
#include "media/image/adjust.h"
#include "media/image/convert.h"

namespace zn {
namespace {

constexpr int kHighestLevel = 6;

int strength(int level) {
    constexpr int kUnchanged = 127, kStep = 18;
    return std::abs(level) <= kHighestLevel ? kUnchanged + kStep * level : level;
}

const int32_t* kernel(int level) {
    static const int32_t* const kKernels[] = {
        FLT_SMOOTH_6, FLT_SMOOTH_5, FLT_SMOOTH_4, FLT_SMOOTH_3, FLT_SMOOTH_2, FLT_SMOOTH_1, nullptr,
        FLT_SHARP_1,  FLT_SHARP_2,  FLT_SHARP_3,  FLT_SHARP_4,  FLT_SHARP_5,  FLT_SHARP_6};
    return std::abs(level) <= kHighestLevel ? kKernels[level + kHighestLevel] : nullptr;
}

}  // namespace

int* ImageAdjustments::level(uint32_t kind) {
    return kind == kAdjBrightness  ? &brightness
           : kind == kAdjContrast  ? &contrast
           : kind == kAdjSharpness ? &sharpness
                                   : nullptr;
}

SharedBytes ImageAdjustments::applied_to(const std::vector<uint8_t>& picture,
                                         VIDDATFMT format) const {
    const auto [width, height] = frame_size(format.resolution);
    std::vector<uint8_t> rgb(bitmap_stride(width) * height);
    YV12_to_RGB24(picture.data(), rgb.data(), width, height, 0);
    if (brightness) Bright(rgb.data(), width, height, strength(brightness));
    if (contrast) Contrast(rgb.data(), width, height, strength(contrast));
    if (const int32_t* weights = kernel(sharpness)) {
        const std::vector<uint8_t> before = rgb;
        Filtering(before.data(), rgb.data(), width, height, weights, 3, 3);
    }
    std::vector<uint8_t> changed(picture.size());
    RGB24_to_YV12(rgb.data(), changed.data(), width, height);
    return share_bytes(std::move(changed));
}

}  // namespace zn
