#include "media/base/pixels/colour_rows.h"

#include <algorithm>
#include <cstdlib>

#include "media/base/pixels/colour_rows_avx2.h"

namespace zn {
namespace {

// Rounds towards zero.
uint8_t from_thousandths(int value) {
    return static_cast<uint8_t>(std::clamp(value / 1000, 0, 255));
}

void store_bgr(uint8_t* out, int y, int u, int v) {
    const int luma = 1164 * (y - 16);
    out[0] = from_thousandths(luma + 2018 * (u - 128));
    out[1] = from_thousandths(luma - 813 * (v - 128) - 391 * (u - 128));
    out[2] = from_thousandths(luma + 1596 * (v - 128));
}

struct Bgr {
    int b, g, r;

    Bgr(int blue, int green, int red) : b(blue), g(green), r(red) {}
    explicit Bgr(const uint8_t* pixel) : Bgr(pixel[0], pixel[1], pixel[2]) {}
    Bgr operator+(const Bgr& o) const { return {b + o.b, g + o.g, r + o.r}; }
    Bgr operator/(int n) const { return {b / n, g / n, r / n}; }

    uint8_t y() const { return from_thousandths(98 * b + 504 * g + 257 * r + 16'000); }
    uint8_t u() const { return from_thousandths(439 * b - 291 * g - 148 * r + 128'000); }
    uint8_t v() const { return from_thousandths(439 * r - 368 * g - 71 * b + 128'000); }
};

template <int kPixelSize>
void from_planar(const uint8_t* const y[2], const uint8_t* u, const uint8_t* v,
                 uint8_t* const out[2], int width) {
    for (int row = 0; row < 2; ++row) {
        for (int x = 0; x < width; ++x) {
            store_bgr(out[row] + kPixelSize * x, y[row][x], u[x / 2], v[x / 2]);
            if constexpr (kPixelSize == 4) out[row][4 * x + 3] = 255;
        }
    }
}

template <int kPixelSize>
void to_planar(const uint8_t* const in[2], uint8_t* const y[2], uint8_t* u, uint8_t* v, int width) {
    for (int x = 0; x < width; x += 2) {
        Bgr sum(0, 0, 0);
        for (int row = 0; row < 2; ++row) {
            for (int i = x; i < x + 2; ++i) {
                const Bgr pixel(in[row] + kPixelSize * i);
                y[row][i] = pixel.y();
                sum = sum + pixel;
            }
        }
        u[x / 2] = (sum / 4).u();
        v[x / 2] = (sum / 4).v();
    }
}

template <int kPixelSize>
void from_yuyv(const uint8_t* in, uint8_t* out, int width) {
    for (int x = 0; x < width; x += 2, in += 4) {
        for (int i = 0; i < 2; ++i, out += kPixelSize) {
            store_bgr(out, in[2 * i], in[1], in[3]);
            if (kPixelSize == 4) out[3] = 0;
        }
    }
}

template <int kPixelSize>
void to_yuyv(const uint8_t* in, uint8_t* out, int width) {
    for (int x = 0; x < width; x += 2, in += 2 * kPixelSize, out += 4) {
        const Bgr left(in), right(in + kPixelSize), both = (left + right) / 2;
        out[0] = left.y();
        out[1] = both.u();
        out[2] = right.y();
        out[3] = both.v();
    }
}

void bgr_to_rgb(const uint8_t* in, uint8_t* out, int width) {
    for (int x = 0; x < width; ++x, in += 3, out += 3) {
        const uint8_t blue = in[0], green = in[1], red = in[2];
        out[0] = red;
        out[1] = green;
        out[2] = blue;
    }
}

}  // namespace

const ColourRows kPlainColourRows = {from_planar<3>, from_planar<4>, to_planar<3>,
                                     to_planar<4>,   from_yuyv<3>,   from_yuyv<4>,
                                     to_yuyv<3>,     to_yuyv<4>,     bgr_to_rgb};

const ColourRows& colour_rows() {
#ifdef __x86_64__
    // Tests set the variable to run as on an older processor.
    static const bool avx2 = __builtin_cpu_supports("avx2") && !std::getenv("ZORVANE_WITHOUT_AVX2");
    if (avx2) return kAvx2ColourRows;
#endif
    return kPlainColourRows;
}

}  // namespace zn
