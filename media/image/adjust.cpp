#include "media/image/adjust.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "media/base/pixels/colour_rows.h"

namespace zn {

const int32_t FLT_SMOOTH_1[9] = {0, 1, 0, 1, 3, 1, 0, 1, 0};
const int32_t FLT_SMOOTH_2[9] = {0, 1, 0, 1, 2, 1, 0, 1, 0};
const int32_t FLT_SMOOTH_3[9] = {0, 1, 0, 1, 1, 1, 0, 1, 0};
const int32_t FLT_SMOOTH_4[9] = {1, 1, 1, 1, 3, 1, 1, 1, 1};
const int32_t FLT_SMOOTH_5[9] = {1, 1, 1, 1, 2, 1, 1, 1, 1};
const int32_t FLT_SMOOTH_6[9] = {1, 1, 1, 1, 1, 1, 1, 1, 1};
const int32_t FLT_SHARP_1[9] = {0, -1, 0, -1, 7, -1, 0, -1, 0};
const int32_t FLT_SHARP_2[9] = {0, -1, 0, -1, 6, -1, 0, -1, 0};
const int32_t FLT_SHARP_3[9] = {0, -1, 0, -1, 5, -1, 0, -1, 0};
const int32_t FLT_SHARP_4[9] = {-1, -1, -1, -1, 11, -1, -1, -1, -1};
const int32_t FLT_SHARP_5[9] = {-1, -1, -1, -1, 10, -1, -1, -1, -1};
const int32_t FLT_SHARP_6[9] = {-1, -1, -1, -1, 9, -1, -1, -1, -1};

namespace {

uint8_t clamped(int value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); }

template <class Change>
void change_bytes(const uint8_t* source, uint8_t* target, int width, int height, Change change) {
    std::array<uint8_t, 256> changed;
    for (int value = 0; value < 256; ++value) changed[value] = clamped(change(value));
    const ptrdiff_t size = bitmap_stride(width) * height;
    for (ptrdiff_t i = 0; i < size; ++i) target[i] = changed[source[i]];
}

}  // namespace

void Filtering(const uint8_t* source, uint8_t* target, int width, int height, const int32_t* kernel,
               int, int) {
    const ptrdiff_t row = 3 * static_cast<ptrdiff_t>(width);
    int16_t k[9];  // short, for quick products
    std::copy_n(kernel, 9, k);
    // Divides floats, because the compiler can divide several of them at once. For sums below 2^24,
    // the quotient without its fraction is the same as that of integers.
    const int weight = std::accumulate(k, k + 9, 0);
    const float divisor = weight == 0 ? 1 : static_cast<float>(weight);
    for (int y = 1; y + 1 < height; ++y) {
        const uint8_t *const in = source + y * row, *const above = in - row,
                             *const below = in + row;
        uint8_t* __restrict const out = target + y * row;
        for (ptrdiff_t x = 3; x < row - 3; ++x) {
            const int sum = k[0] * above[x - 3] + k[1] * above[x] + k[2] * above[x + 3] +
                            k[3] * in[x - 3] + k[4] * in[x] + k[5] * in[x + 3] +
                            k[6] * below[x - 3] + k[7] * below[x] + k[8] * below[x + 3];
            out[x] = clamped(static_cast<int>(static_cast<float>(sum) / divisor));
        }
    }
}

void Bright(const uint8_t* source, uint8_t* target, int width, int height, int value) {
    change_bytes(source, target, width, height, [&](int v) { return v + 2 * value - 255; });
}

void Bright(uint8_t* data, int width, int height, int value) {
    Bright(data, data, width, height, value);
}

void Contrast(const uint8_t* source, uint8_t* target, int width, int height, int value) {
    const int strength = 2 * value - 255;
    change_bytes(source, target, width, height, [&](int v) {
        const int out = v + (v - 128) * strength / 128;
        // Less contrast draws a value towards the middle, and never past it.
        const bool past = v > 128 ? out < 128 : out > 128;
        return strength < 0 && past ? 128 : out;
    });
}

void Contrast(uint8_t* data, int width, int height, int value) {
    Contrast(data, data, width, height, value);
}

int Rgb2Bgr(uint8_t* data, int width, int height) {
    if (!data) return 0;
    for (int y = 0; y < height; ++y) {
        uint8_t* const row = data + y * bitmap_stride(width);
        colour_rows().bgr_to_rgb(row, row, width);
    }
    return 1;
}

int FlipImage(uint8_t* data, int width, int height) {
    if (!data) return 0;
    const ptrdiff_t stride = bitmap_stride(width);
    for (int y = 0; y < height / 2; ++y) {
        uint8_t* const row = data + y * stride;
        std::swap_ranges(row, row + stride, data + (height - 1 - y) * stride);
    }
    return 1;
}

int FlopImage(uint8_t* data, int width, int height) {
    if (!data) return 0;
    for (int y = 0; y < height; ++y) {
        uint8_t* const row = data + y * bitmap_stride(width);
        for (int x = 0; x < width / 2; ++x) {
            uint8_t* const pixel = row + 3 * x;
            std::swap_ranges(pixel, pixel + 3, row + 3 * (width - 1 - x));
        }
    }
    return 1;
}

}  // namespace zn
