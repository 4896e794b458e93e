#include "media/image/convert.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <vector>

#include "media/base/pixels/colour_rows.h"

namespace zn {
namespace {

// 0 for a picture without pixels, so that nothing is copied then.
size_t area(int width, int height) {
    return width > 0 && height > 0 ? static_cast<size_t>(width) * height : 0;
}

uint8_t* copy(uint8_t* out, const uint8_t* in, size_t size) {
    std::memcpy(out, in, size);
    return out + size;
}

// Takes rows from two fields in turn.
uint8_t* weave(uint8_t* out, const uint8_t* field_a, const uint8_t* field_b, int width,
               int height) {
    for (int y = 0; y < height; ++y)
        out = copy(out, (y % 2 ? field_b : field_a) + area(width, y / 2), width);
    return out;
}

void interleave(const uint8_t* y, const uint8_t* u, const uint8_t* v, uint8_t* __restrict yuyv,
                size_t groups) {
    for (size_t i = 0; i < groups; ++i) {
        yuyv[4 * i] = y[2 * i];
        yuyv[4 * i + 1] = u[i];
        yuyv[4 * i + 2] = y[2 * i + 1];
        yuyv[4 * i + 3] = v[i];
    }
}

using ToPlanar = decltype(ColourRows::bgr_to_planar);

void rgb_to_yv12(ToPlanar convert, const uint8_t* rgb, int source_stride, uint8_t* yv12, int width,
                 int height, const SIZE* target_size, int target_stride) {
    const int rows = target_size ? target_size->cy : height;
    uint8_t* v = yv12 + area(target_stride, rows);
    uint8_t* u = v + area(target_stride / 2, rows / 2);
    for (int y = 0; y + 1 < height; y += 2) {
        const uint8_t* const in[] = {rgb, rgb + source_stride};
        uint8_t* const luma[] = {yv12, yv12 + target_stride};
        convert(in, luma, u, v, width);
        rgb += 2 * static_cast<ptrdiff_t>(source_stride);
        yv12 += 2 * static_cast<ptrdiff_t>(target_stride);
        u += target_stride / 2;
        v += target_stride / 2;
    }
}

// Where a scaled sample lies between two samples of the source.
struct Tap {
    int first, second;
    double part;  // of the second

    Tap(double position, int last)
        : first(std::min(static_cast<int>(position), last)),
          second(std::min(first + 1, last)),
          part(position - first) {}
};

// Adds up the position step by step in the precision of `Position`, because stored pictures were
// made that way.
template <class Position>
std::vector<Tap> make_taps(int count, float ratio, int last) {
    std::vector<Tap> taps;
    Position position = 0;
    for (int i = 0; i < count; ++i, position += ratio) taps.emplace_back(position, last);
    return taps;
}

// Scales one kind of sample (Y, U or V) of a row. The samples lie `step` bytes apart in source and
// target.
void blend(const uint8_t* upper, const uint8_t* lower, double lower_part, uint8_t* out, int step,
           const std::vector<Tap>& taps) {
    for (const Tap& tap : taps) {
        const auto across = [&](const uint8_t* row) {
            const int first = row[tap.first * step], second = row[tap.second * step];
            return first + tap.part * (second - first);
        };
        const double top = across(upper), bottom = across(lower);
        *out = static_cast<uint8_t>(top + lower_part * (bottom - top));
        out += step;
    }
}

}  // namespace

void YUV422_to_RGB24(const uint8_t* yuyv, uint8_t* rgb, int width, int height, int flip) {
    for (int y = 0; y < height; ++y) {
        colour_rows().yuyv_to_bgr(yuyv + area(2 * width, y),
                                  rgb + area(3 * width, flip ? height - 1 - y : y), width);
    }
}

void YV12_to_RGB24(const uint8_t* yv12, uint8_t* rgb, int width, int height, int flip) {
    if (height < 1) return;
    const uint8_t* const v = yv12 + area(width, height);
    const uint8_t* const u = v + area(width / 2, height) / 2;
    for (int y = 0; y + 1 < height; y += 2) {
        const uint8_t* const luma[] = {yv12 + area(width, y), yv12 + area(width, y + 1)};
        uint8_t* const out[] = {rgb + area(3 * width, flip ? height - 1 - y : y),
                                rgb + area(3 * width, flip ? height - 2 - y : y + 1)};
        const size_t chroma = area(width / 2, y / 2);
        colour_rows().planar_to_bgr(luma, u + chroma, v + chroma, out, width);
    }
}

void RGB24_to_YUV422(const uint8_t* rgb, uint8_t* yuyv, int width, int height) {
    for (int y = 0; y < height; ++y)
        colour_rows().bgr_to_yuyv(rgb + area(3 * width, y), yuyv + area(2 * width, y), width);
}

void RGB32_to_YUV422(const uint8_t* rgb, uint8_t* yuyv, int width, int height, int source_stride,
                     int target_stride) {
    if (source_stride == -1) source_stride = 4 * width;
    if (target_stride == -1) target_stride = 2 * width;
    for (int y = 0; y < height; ++y, rgb += source_stride, yuyv += target_stride)
        colour_rows().bgrx_to_yuyv(rgb, yuyv, width);
}

void RGB24_to_YV12(const uint8_t* rgb, uint8_t* yv12, int width, int height, const SIZE*,
                   const SIZE* target_size, int source_stride, int target_stride) {
    rgb_to_yv12(colour_rows().bgr_to_planar, rgb, source_stride == -1 ? 3 * width : source_stride,
                yv12, width, height, target_size, target_stride == -1 ? width : target_stride);
}

void RGB32_to_YV12(const uint8_t* rgb, uint8_t* yv12, int width, int height, const SIZE*,
                   const SIZE* target_size, int source_stride, int target_stride) {
    rgb_to_yv12(colour_rows().bgrx_to_planar, rgb, source_stride == -1 ? 4 * width : source_stride,
                yv12, width, height, target_size, target_stride == -1 ? width : target_stride);
}

void YUYV_to_YV12(const uint8_t* yuyv, uint8_t* yv12, int width, int height) {
    if (!yuyv || !yv12) return;
    uint8_t* const v = yv12 + area(width, height);
    uint8_t* const u = v + area(width, height) / 4;
    for (int y = 0; y < height; ++y) {
        const uint8_t* const in = yuyv + area(2 * width, y);
        uint8_t* __restrict const luma = yv12 + area(width, y);
        for (int x = 0; x < width; ++x) luma[x] = in[2 * x];
        if (y % 2 == 0) continue;
        uint8_t* __restrict const u_row = u + area(width / 2, y / 2);
        uint8_t* __restrict const v_row = v + area(width / 2, y / 2);
        for (int x = 0; x < width / 2; ++x) {
            u_row[x] = in[4 * x + 1];
            v_row[x] = in[4 * x + 3];
        }
    }
}

void YUV420_to_YUV422_V(const uint8_t* y, const uint8_t* u, const uint8_t* v, uint8_t* yuyv,
                        int width, int height) {
    for (int row = 0; row < height; ++row) {
        const size_t chroma = area(width / 2, row / 2);
        interleave(y + area(width, row), u + chroma, v + chroma, yuyv + area(2 * width, row),
                   width / 2);
    }
}

void YUV420_to_YUV422_H(const uint8_t* y, const uint8_t* u, const uint8_t* v, uint8_t* yuyv,
                        int width, int height) {
    interleave(y, u, v, yuyv, area(width, height) / 4);
}

void YUV420_to_YUV422_Intlac(const uint8_t* odd_field, const uint8_t* even_field, uint8_t* yuyv,
                             int width, int height) {
    const size_t luma_size = area(width, height) / 2;
    for (int row = 0; row < height; ++row) {
        // Luma rows come from the two fields in turn. A row of chroma serves two rows of the frame.
        const uint8_t* const luma = row % 2 ? odd_field : even_field;
        const uint8_t* const u = (row % 4 < 2 ? even_field : odd_field) + luma_size;
        const uint8_t* const v = u + luma_size / 4;
        const size_t chroma = area(width / 2, row / 4);
        interleave(luma + area(width, row / 2), u + chroma, v + chroma, yuyv + area(2 * width, row),
                   width / 2);
    }
}

void YV12(const uint8_t* y, const uint8_t* u, const uint8_t* v, uint8_t* yv12, int width,
          int height) {
    const size_t size = area(width, height);
    copy(copy(copy(yv12, y, size), v, size / 4), u, size / 4);
}

void I420(const uint8_t* y, const uint8_t* u, const uint8_t* v, uint8_t* i420, int width,
          int height) {
    YV12(y, v, u, i420, width, height);
}

void YV12_D1(const uint8_t* y_a, const uint8_t* u_a, const uint8_t* v_a, const uint8_t* y_b,
             const uint8_t* u_b, const uint8_t* v_b, uint8_t* yv12, int width, int height) {
    yv12 = weave(yv12, y_a, y_b, width, height);
    yv12 = weave(yv12, v_a, v_b, width / 2, height / 2);
    weave(yv12, u_a, u_b, width / 2, height / 2);
}

void I420_D1(const uint8_t* y_a, const uint8_t* u_a, const uint8_t* v_a, const uint8_t* y_b,
             const uint8_t* u_b, const uint8_t* v_b, uint8_t* i420, int width, int height) {
    YV12_D1(y_a, v_a, u_a, y_b, v_b, u_b, i420, width, height);
}

void HalfD1ToD1_RGB24(uint8_t* target, const uint8_t* source, int width, int height) {
    const size_t row = area(3, width);
    for (int y = 0; y < height / 2; ++y, source += row)
        target = copy(copy(target, source, row), source, row);
}

void YUV422_SCALE_TRANS(const uint8_t* source, uint8_t* target, int source_width, int source_height,
                        int target_width, int target_height) {
    constexpr int kLargest = 1024;
    if (!source || source_width < 2 || source_height < 1 || target_width < 1 || target_height < 1)
        return;
    if (source_width > kLargest || source_height > kLargest) return;

    const float across = static_cast<float>(source_width) / static_cast<float>(target_width);
    const float down = static_cast<float>(source_height) / static_cast<float>(target_height);
    const auto luma = make_taps<float>(target_width, across, source_width - 1);
    const auto chroma = make_taps<double>(target_width / 2, across, source_width / 2 - 1);
    const auto rows = make_taps<float>(target_height, down, source_height - 1);
    for (const Tap& row : rows) {
        const uint8_t* const upper = source + area(2 * source_width, row.first);
        const uint8_t* const lower = source + area(2 * source_width, row.second);
        blend(upper, lower, row.part, target, 2, luma);
        blend(upper + 1, lower + 1, row.part, target + 1, 4, chroma);
        blend(upper + 3, lower + 3, row.part, target + 3, 4, chroma);
        target += area(2, target_width);
    }
}

}  // namespace zn
