#include "media/base/pixels/colour_rows_avx2.h"

#ifdef __x86_64__

#include <immintrin.h>

// The order of pixels in vectors: most instructions work on the two halves ("lanes") of a vector
// apart. So 32 pixels are held as 0-7 and 16-23 in one vector of 16-bit numbers, and as 8-15 and
// 24-31 in the next. Packing these two to bytes puts all 32 in order.

// This target holds up to the end of the file. Nothing may be included below: the linker could take
// an inline function from here for the whole program, which would then fail on an older processor.
#pragma GCC target("avx2")

namespace zn {
namespace {

using Vec = __m256i;

constexpr int kBlock = 32;

// Calls `convert(x)` for blocks that cover the row. The last one may overlap the one before: that
// writes the same bytes twice and nothing beyond the row.
template <class Convert>
inline void for_blocks(int width, Convert convert) {
    for (int x = 0; x < width; x += kBlock) convert(x <= width - kBlock ? x : width - kBlock);
}

inline Vec load(const uint8_t* p) { return _mm256_loadu_si256(reinterpret_cast<const Vec*>(p)); }
inline void store(uint8_t* p, Vec v) { _mm256_storeu_si256(reinterpret_cast<Vec*>(p), v); }
inline Vec load_half(const uint8_t* p) {
    return _mm256_cvtepu8_epi16(_mm_loadu_si128(reinterpret_cast<const __m128i*>(p)));
}

// a * first + b * second for pairs (a, b) of 16-bit numbers.
inline Vec weigh(Vec pairs, int first, int second) {
    return _mm256_madd_epi16(pairs, _mm256_set1_epi32(second * 65536 + (first & 0xFFFF)));
}

// Divides two vectors of 32-bit numbers by 1000 and packs them to 16 bits. Negative numbers give 0.
// Numbers above 255,999 give 256 or more, which the caller cuts to 255.
//
// Each number is divided by 8, and the result t by 125, which is done as t * 33,555 / 2^22. That is
// exact for all t below 59,000. Greater ones need not be exact, because they give more than 255
// anyway.
inline Vec from_thousandths(Vec low, Vec high) {
    const Vec eighths = _mm256_packus_epi32(_mm256_srai_epi32(low, 3), _mm256_srai_epi32(high, 3));
    return _mm256_srli_epi16(
        _mm256_mulhi_epu16(eighths, _mm256_set1_epi16(static_cast<int16_t>(33'555))), 6);
}

struct Bgr32 {
    Vec b, g, r;
};

// What 16 pairs of u and v add to the colours of their pixels, in thousandths.
struct Chroma {
    Vec b[2], g[2], r[2];

    Chroma(Vec uv_low, Vec uv_high) {
        const Vec uv[2] = {_mm256_sub_epi16(uv_low, _mm256_set1_epi16(128)),
                           _mm256_sub_epi16(uv_high, _mm256_set1_epi16(128))};
        for (int i = 0; i < 2; ++i) {
            b[i] = weigh(uv[i], 2018, 0);
            g[i] = weigh(uv[i], -391, -813);
            r[i] = weigh(uv[i], 0, 1596);
        }
    }
};

// 16 pixels: two vectors of luma in thousandths, and the chroma that each two of them share.
inline Vec colour(const Vec luma[2], Vec chroma) {
    return from_thousandths(_mm256_add_epi32(luma[0], _mm256_unpacklo_epi32(chroma, chroma)),
                            _mm256_add_epi32(luma[1], _mm256_unpackhi_epi32(chroma, chroma)));
}

inline Bgr32 to_bgr(Vec y_low, Vec y_high, const Chroma& chroma) {
    const Vec one = _mm256_set1_epi16(1);
    const Vec low[2] = {weigh(_mm256_unpacklo_epi16(y_low, one), 1164, -16 * 1164),
                        weigh(_mm256_unpackhi_epi16(y_low, one), 1164, -16 * 1164)};
    const Vec high[2] = {weigh(_mm256_unpacklo_epi16(y_high, one), 1164, -16 * 1164),
                         weigh(_mm256_unpackhi_epi16(y_high, one), 1164, -16 * 1164)};
    return {_mm256_packus_epi16(colour(low, chroma.b[0]), colour(high, chroma.b[1])),
            _mm256_packus_epi16(colour(low, chroma.g[0]), colour(high, chroma.g[1])),
            _mm256_packus_epi16(colour(low, chroma.r[0]), colour(high, chroma.r[1]))};
}

inline Vec both(__m128i lane) { return _mm256_broadcastsi128_si256(lane); }

// Shuffles each colour so that its bytes stand where they belong in the three vectors of the
// result, then mixes the colours.
inline void store_bgr(uint8_t* out, const Bgr32& pixels) {
    const Vec b = _mm256_shuffle_epi8(
        pixels.b, both(_mm_setr_epi8(0, 11, 6, 1, 12, 7, 2, 13, 8, 3, 14, 9, 4, 15, 10, 5)));
    const Vec g = _mm256_shuffle_epi8(
        pixels.g, both(_mm_setr_epi8(5, 0, 11, 6, 1, 12, 7, 2, 13, 8, 3, 14, 9, 4, 15, 10)));
    const Vec r = _mm256_shuffle_epi8(
        pixels.r, both(_mm_setr_epi8(10, 5, 0, 11, 6, 1, 12, 7, 2, 13, 8, 3, 14, 9, 4, 15)));
    const Vec second = both(_mm_setr_epi8(0, -1, 0, 0, -1, 0, 0, -1, 0, 0, -1, 0, 0, -1, 0, 0));
    const Vec third = both(_mm_setr_epi8(0, 0, -1, 0, 0, -1, 0, 0, -1, 0, 0, -1, 0, 0, -1, 0));
    const auto mix = [&](Vec v1, Vec v2, Vec v3) {
        return _mm256_blendv_epi8(_mm256_blendv_epi8(v1, v2, second), v3, third);
    };
    const Vec part0 = mix(b, g, r), part1 = mix(g, r, b), part2 = mix(r, b, g);
    store(out, _mm256_permute2x128_si256(part0, part1, 0x20));
    store(out + 32, _mm256_permute2x128_si256(part2, part0, 0x30));
    store(out + 64, _mm256_permute2x128_si256(part1, part2, 0x31));
}

inline void store_bgrx(uint8_t* out, const Bgr32& pixels, char fourth = 0) {
    const Vec x = _mm256_set1_epi8(fourth);
    const Vec bg[2] = {_mm256_unpacklo_epi8(pixels.b, pixels.g),
                       _mm256_unpackhi_epi8(pixels.b, pixels.g)};
    const Vec rx[2] = {_mm256_unpacklo_epi8(pixels.r, x), _mm256_unpackhi_epi8(pixels.r, x)};
    for (int i = 0; i < 2; ++i) {
        const Vec low = _mm256_unpacklo_epi16(bg[i], rx[i]);
        const Vec high = _mm256_unpackhi_epi16(bg[i], rx[i]);
        store(out + 32 * i, _mm256_permute2x128_si256(low, high, 0x20));
        store(out + 32 * i + 64, _mm256_permute2x128_si256(low, high, 0x31));
    }
}

// Calls `put(row, x, pixels)` for the blocks of both rows.
template <class Put>
inline void from_planar(const uint8_t* const y[2], const uint8_t* u, const uint8_t* v, int width,
                        Put put) {
    for_blocks(width, [&](int x) {
        const Vec u16 = load_half(u + x / 2), v16 = load_half(v + x / 2);
        const Chroma chroma(_mm256_unpacklo_epi16(u16, v16), _mm256_unpackhi_epi16(u16, v16));
        for (int row = 0; row < 2; ++row) {
            const Vec luma = load(y[row] + x), zero = _mm256_setzero_si256();
            put(row, x,
                to_bgr(_mm256_unpacklo_epi8(luma, zero), _mm256_unpackhi_epi8(luma, zero), chroma));
        }
    });
}

void planar_to_bgr(const uint8_t* const y[2], const uint8_t* u, const uint8_t* v,
                   uint8_t* const out[2], int width) {
    if (width < kBlock) return kPlainColourRows.planar_to_bgr(y, u, v, out, width);
    from_planar(y, u, v, width,
                [&](int row, int x, const Bgr32& pixels) { store_bgr(out[row] + 3 * x, pixels); });
}

void planar_to_bgra(const uint8_t* const y[2], const uint8_t* u, const uint8_t* v,
                    uint8_t* const out[2], int width) {
    if (width < kBlock) return kPlainColourRows.planar_to_bgra(y, u, v, out, width);
    from_planar(y, u, v, width, [&](int row, int x, const Bgr32& pixels) {
        store_bgrx(out[row] + 4 * x, pixels, -1);
    });
}

inline Bgr32 yuyv_to_bgr32(const uint8_t* in) {
    const Vec first = load(in), second = load(in + 32);
    const Vec low = _mm256_permute2x128_si256(first, second, 0x20);
    const Vec high = _mm256_permute2x128_si256(first, second, 0x31);
    const Vec luma = _mm256_set1_epi16(0xFF);
    return to_bgr(_mm256_and_si256(low, luma), _mm256_and_si256(high, luma),
                  Chroma(_mm256_srli_epi16(low, 8), _mm256_srli_epi16(high, 8)));
}

void yuyv_to_bgr(const uint8_t* in, uint8_t* out, int width) {
    if (width < kBlock) return kPlainColourRows.yuyv_to_bgr(in, out, width);
    for_blocks(width, [&](int x) { store_bgr(out + 3 * x, yuyv_to_bgr32(in + 2 * x)); });
}

void yuyv_to_bgrx(const uint8_t* in, uint8_t* out, int width) {
    if (width < kBlock) return kPlainColourRows.yuyv_to_bgrx(in, out, width);
    for_blocks(width, [&](int x) { store_bgrx(out + 4 * x, yuyv_to_bgr32(in + 2 * x)); });
}

// Eight pixels (or averages) as 16-bit pairs of blue and red, and of green and nothing.
struct Colours8 {
    Vec br, g;

    Vec y() const { return sum(weigh(br, 98, 257), weigh(g, 504, 0), 16'000); }
    Vec u() const { return sum(weigh(br, 439, -148), weigh(g, -291, 0), 128'000); }
    Vec v() const { return sum(weigh(br, -71, 439), weigh(g, -368, 0), 128'000); }

 private:
    static Vec sum(Vec a, Vec b, int c) {
        return _mm256_add_epi32(_mm256_add_epi32(a, b), _mm256_set1_epi32(c));
    }
};

template <int kPixelSize>
inline Colours8 load_colours(const uint8_t* in) {
    if constexpr (kPixelSize == 4) {
        const Vec pixels = load(in);
        return {_mm256_and_si256(pixels, _mm256_set1_epi32(0xFF00FF)),
                _mm256_and_si256(_mm256_srli_epi32(pixels, 8), _mm256_set1_epi32(0xFF))};
    }
    // Each lane has four pixels. The second lane is read from 4 bytes before its pixels, so that
    // nothing past them is read.
    const Vec pixels = _mm256_loadu2_m128i(reinterpret_cast<const __m128i*>(in + 8),
                                           reinterpret_cast<const __m128i*>(in));
    const Vec blue_red =
        _mm256_setr_epi8(0, -1, 2, -1, 3, -1, 5, -1, 6, -1, 8, -1, 9, -1, 11, -1,  //
                         4, -1, 6, -1, 7, -1, 9, -1, 10, -1, 12, -1, 13, -1, 15, -1);
    const Vec green =
        _mm256_setr_epi8(1, -1, -1, -1, 4, -1, -1, -1, 7, -1, -1, -1, 10, -1, -1, -1,  //
                         5, -1, -1, -1, 8, -1, -1, -1, 11, -1, -1, -1, 14, -1, -1, -1);
    return {_mm256_shuffle_epi8(pixels, blue_red), _mm256_shuffle_epi8(pixels, green)};
}

// Adds up each pair of neighbours in 16 pixels. The first lane gets sums 0, 1, 4 and 5, the second
// lane sums 2, 3, 6 and 7.
inline Vec add_neighbours(Vec a, Vec b) {
    const __m256 first = _mm256_castsi256_ps(a), second = _mm256_castsi256_ps(b);
    return _mm256_add_epi16(_mm256_castps_si256(_mm256_shuffle_ps(first, second, 0x88)),
                            _mm256_castps_si256(_mm256_shuffle_ps(first, second, 0xDD)));
}

// The luma of 32 pixels in order.
inline Vec luma_of(const Colours8 pixels[4]) {
    const Vec bytes = _mm256_packus_epi16(from_thousandths(pixels[0].y(), pixels[1].y()),
                                          from_thousandths(pixels[2].y(), pixels[3].y()));
    return _mm256_permutevar8x32_epi32(bytes, _mm256_setr_epi32(0, 4, 1, 5, 2, 6, 3, 7));
}

struct Uv16 {
    __m128i u, v;
};

// The chroma of 16 groups of 2^kShift pixels. `sums` holds 32 columns of pixels, each added up over
// the one or two rows that a group covers.
template <int kShift>
inline Uv16 chroma_of(const Colours8 sums[4]) {
    Colours8 mean[2];
    for (int i = 0; i < 2; ++i) {
        const Colours8 &a = sums[2 * i], &b = sums[2 * i + 1];
        mean[i] = {_mm256_srli_epi16(add_neighbours(a.br, b.br), kShift),
                   _mm256_srli_epi16(add_neighbours(a.g, b.g), kShift)};
    }
    const Vec uv = _mm256_packus_epi16(from_thousandths(mean[0].u(), mean[1].u()),
                                       from_thousandths(mean[0].v(), mean[1].v()));
    const __m128i low = _mm256_castsi256_si128(uv), high = _mm256_extracti128_si256(uv, 1);
    return {_mm_unpacklo_epi16(low, high), _mm_unpackhi_epi16(low, high)};
}

template <int kPixelSize>
inline void load_colours32(const uint8_t* in, Colours8 pixels[4]) {
    for (int i = 0; i < 4; ++i) pixels[i] = load_colours<kPixelSize>(in + 8 * kPixelSize * i);
}

template <int kPixelSize>
inline void to_planar(const uint8_t* const in[2], uint8_t* const y[2], uint8_t* u, uint8_t* v,
                      int width) {
    for_blocks(width, [&](int x) {
        Colours8 upper[4], lower[4];
        load_colours32<kPixelSize>(in[0] + kPixelSize * x, upper);
        load_colours32<kPixelSize>(in[1] + kPixelSize * x, lower);
        store(y[0] + x, luma_of(upper));
        store(y[1] + x, luma_of(lower));
        for (int i = 0; i < 4; ++i) {
            upper[i] = {_mm256_add_epi16(upper[i].br, lower[i].br),
                        _mm256_add_epi16(upper[i].g, lower[i].g)};
        }
        const Uv16 chroma = chroma_of<2>(upper);
        _mm_storeu_si128(reinterpret_cast<__m128i*>(u + x / 2), chroma.u);
        _mm_storeu_si128(reinterpret_cast<__m128i*>(v + x / 2), chroma.v);
    });
}

void bgr_to_planar(const uint8_t* const in[2], uint8_t* const y[2], uint8_t* u, uint8_t* v,
                   int width) {
    if (width < kBlock) return kPlainColourRows.bgr_to_planar(in, y, u, v, width);
    to_planar<3>(in, y, u, v, width);
}

void bgrx_to_planar(const uint8_t* const in[2], uint8_t* const y[2], uint8_t* u, uint8_t* v,
                    int width) {
    if (width < kBlock) return kPlainColourRows.bgrx_to_planar(in, y, u, v, width);
    to_planar<4>(in, y, u, v, width);
}

template <int kPixelSize>
inline void to_yuyv(const uint8_t* in, uint8_t* out, int width) {
    for_blocks(width, [&](int x) {
        Colours8 pixels[4];
        load_colours32<kPixelSize>(in + kPixelSize * x, pixels);
        const Vec y = luma_of(pixels);
        const Uv16 chroma = chroma_of<1>(pixels);
        const Vec uv = _mm256_set_m128i(_mm_unpackhi_epi8(chroma.u, chroma.v),
                                        _mm_unpacklo_epi8(chroma.u, chroma.v));
        const Vec low = _mm256_unpacklo_epi8(y, uv), high = _mm256_unpackhi_epi8(y, uv);
        store(out + 2 * x, _mm256_permute2x128_si256(low, high, 0x20));
        store(out + 2 * x + 32, _mm256_permute2x128_si256(low, high, 0x31));
    });
}

void bgr_to_yuyv(const uint8_t* in, uint8_t* out, int width) {
    if (width < kBlock) return kPlainColourRows.bgr_to_yuyv(in, out, width);
    to_yuyv<3>(in, out, width);
}

void bgrx_to_yuyv(const uint8_t* in, uint8_t* out, int width) {
    if (width < kBlock) return kPlainColourRows.bgrx_to_yuyv(in, out, width);
    to_yuyv<4>(in, out, width);
}

void bgr_to_rgb(const uint8_t* in, uint8_t* out, int width) {
    // Eight pixels are 24 bytes: the last 16 and the first 12 overlap, and the first 12 win.
    const __m128i first = _mm_setr_epi8(2, 1, 0, 5, 4, 3, 8, 7, 6, 11, 10, 9, -1, -1, -1, -1);
    const __m128i last = _mm_setr_epi8(-1, 3, 2, 1, 6, 5, 4, 9, 8, 7, 12, 11, 10, 15, 14, 13);
    int x = 0;
    for (; x + 8 <= width; x += 8, in += 24, out += 24) {
        const __m128i low =
            _mm_shuffle_epi8(_mm_loadu_si128(reinterpret_cast<const __m128i*>(in)), first);
        const __m128i high =
            _mm_shuffle_epi8(_mm_loadu_si128(reinterpret_cast<const __m128i*>(in + 8)), last);
        _mm_storeu_si128(reinterpret_cast<__m128i*>(out + 8), high);
        _mm_storel_epi64(reinterpret_cast<__m128i*>(out), low);
        _mm_storeu_si32(out + 8, _mm_srli_si128(low, 8));
    }
    kPlainColourRows.bgr_to_rgb(in, out, width - x);
}

}  // namespace

const ColourRows kAvx2ColourRows = {planar_to_bgr,  planar_to_bgra, bgr_to_planar,
                                    bgrx_to_planar, yuyv_to_bgr,    yuyv_to_bgrx,
                                    bgr_to_yuyv,    bgrx_to_yuyv,   bgr_to_rgb};

}  // namespace zn

#endif
