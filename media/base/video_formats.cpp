#include "media/base/video_formats.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace zn {
namespace {

// A resolution code tells a scene's shape as a number of steps from 16:9: -13 is 4:3, -26 is 1:1,
// -39 is 3:4, and -52 is 9:16. The number has seven bits with its sign.
const double kStep = std::log(4 / 3.) / 13;
constexpr int kLeastSteps = -64, kMostSteps = 63;

// The scene's width divided by its height.
double shape_of(uint16_t resolution) {
    const int bits = (resolution >> 6 & 3) | (resolution >> 8 & 0xC) | (resolution >> 9 & 0x70);
    return 16 / 9. * std::exp(kStep * (bits > kMostSteps ? bits + 2 * kLeastSteps : bits));
}

}  // namespace

const int32_t avf_tab_w[16] = {180, 360, 720, 720, 160, 320, 640, 640,
                               180, 360, 720, 720, 192, 384, 768, 768};
const int32_t avf_tab_h[16] = {120, 240, 240, 480, 120, 240, 240, 480,
                               144, 288, 288, 576, 144, 288, 288, 576};
const int32_t avf_tab_w_var[16] = {176, 352, 704, 704, 160, 320, 640, 640,
                                   176, 352, 704, 704, 192, 384, 768, 768};
const int32_t avf_tab_h_var[16] = {120, 240, 240, 480, 120, 240, 240, 480,
                                   144, 288, 288, 576, 144, 288, 288, 576};

const int32_t vqt_tab_zn_rec[5] = {96, 94, 90, 80, 70};
const int32_t vqt_tab_zn_trs[5] = {96, 94, 90, 80, 70};
const int32_t vqt_tab_816_rec[5] = {99, 95, 90, 80, 70};
const int32_t vqt_tab_816_trs[5] = {99, 95, 90, 80, 70};
const int32_t vqt_tab_304_rec[5] = {99, 95, 90, 80, -1};
const int32_t vqt_tab_304_trs[5] = {99, 95, 90, 80, -1};
const int32_t vqt_tab_616_rec[5] = {99, 95, 90, 80, -1};
const int32_t vqt_tab_616_trs[5] = {99, 95, 90, 80, -1};
const int32_t vqt_tab_716_rec[5] = {99, 95, 90, 80, -1};
const int32_t vqt_tab_716_trs[5] = {99, 95, 90, 80, -1};

SIZE frame_size(uint16_t resolution) {
    const int index =
        (resolution & 0xF) - 1 + (resolution & 0x20 ? 4 : 0) + (resolution & 0x200 ? 8 : 0);
    if (index < 0 || index > 15) return {0, 0};
    return resolution & 0x1000 ? SIZE{avf_tab_w_var[index], avf_tab_h_var[index]}
                               : SIZE{avf_tab_w[index], avf_tab_h[index]};
}

uint16_t resolution_code(SIZE size) {
    for (int index = 0; index < 16; ++index) {
        const int code =
            (index < 8 ? 0x100 : 0x200) | (index % 8 < 4 ? 0x10 : 0x20) | (index % 4 + 1);
        for (const int variant : {0, 0x1000}) {
            const auto resolution = static_cast<uint16_t>(code | variant);
            if (frame_size(resolution) == size) return resolution;
        }
    }
    return 0;
}

uint16_t with_shape(uint16_t resolution, SIZE scene) {
    int steps = 0;
    if (scene.cx > 0 && scene.cy > 0) {
        const double shape = std::log(scene.cx * 9. / (scene.cy * 16.));
        steps = std::clamp(static_cast<int>(std::lround(shape / kStep)), kLeastSteps, kMostSteps);
    }
    const int bits = (steps & 3) << 6 | (steps & 0xC) << 8 | (steps & 0x70) << 9;
    return static_cast<uint16_t>((resolution & ~kShapeBits) | bits);
}

SIZE square_size(uint16_t resolution) {
    const SIZE size = frame_size(resolution);
    const double shape = shape_of(resolution);
    return {std::max(size.cx, static_cast<int>(std::lround(size.cy * shape))),
            std::max(size.cy, static_cast<int>(std::lround(size.cx / shape)))};
}

SIZE pixel_shape(uint16_t resolution) {
    constexpr int kMost = 255;
    const SIZE size = frame_size(resolution);
    const double wanted = shape_of(resolution) * size.cy / std::max(size.cx, 1);
    SIZE best{1, 1};
    double least = std::abs(1 - wanted);
    for (int height = 1; height <= kMost; ++height) {
        const int width = static_cast<int>(std::lround(wanted * height));
        const double error = std::abs(1. * width / height - wanted);
        if (width > 0 && width <= kMost && error < least - 1e-9)
            best = {width, height}, least = error;
    }
    return best;
}

int vdf_calc_size(uint16_t resolution, uint16_t pixel_format) {
    const SIZE size = frame_size(resolution);
    const int pixels = size.cx * size.cy;
    switch (pixel_format) {
        case kYuyv:
        case 0x2002:
        case 0x2003:
            return pixels * 2;
        case 0x1001:
        case 0x1002:
        case kCapturedYvu:
        case kDecodedYvu:
            return pixels * 3 / 2;
        case kBgr:
            return pixels * 3;
        case kBgra:
            return pixels * 4;
        default:
            return 0;
    }
}

int vdf_calc_size(const VIDDATFMT& format) {
    return vdf_calc_size(format.resolution, format.pixel_format);
}

void FillFrame(uint8_t* target, const uint8_t* source, uint32_t row_length, uint32_t rows,
               uint32_t source_step) {
    for (; rows; --rows, target += row_length, source += source_step)
        std::memcpy(target, source, row_length);
}

void FillNoSigFrame(uint32_t* target, uint32_t row_step, uint32_t row_words, uint32_t rows) {
    constexpr uint32_t kDarkBlue = 0x7220D420;  // Y 32, U 212, Y 32, V 114
    for (; rows; --rows, target += row_step) std::fill_n(target, row_words, kDarkBlue);
}

}  // namespace zn
