// The transform is done on rows in 32 bits, then on all columns at once in 16, which is exact
// except for the last bit.
#include "codecs/mpeg4core/samples/inverse_dct.h"

#include <emmintrin.h>

#include <array>

namespace zn::mpeg4 {

namespace {

// The weights with which a row's eight coefficients make its samples 0 to 3. Each weights[i] is for
// two of the coefficients: 0 and 2, 4 and 6, 1 and 3, 5 and 7. Samples 7 to 4 come from the same
// products as samples 0 to 3, but with those of the odd coefficients subtracted.
struct alignas(16) RowTable {
    int16_t weights[4][8];
    int32_t rounding[4];
};

// Factors of the column transform. The rows are multiplied by them already, so that the steps of
// the columns need only sums, tangents and one cosine.
constexpr double kRowFactor[8] = {1.0, 1.3870399, 1.3065630, 1.1758756,
                                  1.0, 1.1758756, 1.3065630, 1.3870399};
// Added to each row's samples before their shift, so that rounding errors cancel out. The first
// also rounds the shift at the end of the columns.
constexpr int32_t kRowRounding[8] = {65536, 3597, 2260, 1203, 0, 120, 512, 512};

// sqrt(2) cos(n pi / 16), times 2^14, for n from 1 to 7. Entry 0 is not used.
constexpr double kCosine[8] = {0,       22725.26, 21406.73, 19265.55,
                               16384.0, 12872.83, 8866.96,  4520.34};

constexpr std::array<RowTable, 8> build_row_tables() {
    // For the samples 0 to 3 the index of the cosine and its sign.
    constexpr int kEven[4][4] = {{4, 2, 4, 6}, {4, 6, -4, -2}, {4, -6, -4, 2}, {4, -2, 4, -6}};
    constexpr int kOdd[4][4] = {{1, 3, 5, 7}, {3, -7, -1, -5}, {5, -1, 7, 3}, {7, -5, 3, -1}};
    std::array<RowTable, 8> tables{};
    for (int row = 0; row < 8; ++row) {
        const auto weight = [row](int index) {
            const double value = kCosine[index < 0 ? -index : index] * kRowFactor[row] + 0.5;
            return static_cast<int16_t>(index < 0 ? -static_cast<int>(value)
                                                  : static_cast<int>(value));
        };
        for (int sample = 0; sample < 4; ++sample) {
            for (int i = 0; i < 4; ++i) {
                tables[row].weights[i / 2][sample * 2 + i % 2] = weight(kEven[sample][i]);
                tables[row].weights[2 + i / 2][sample * 2 + i % 2] = weight(kOdd[sample][i]);
            }
            tables[row].rounding[sample] = kRowRounding[row];
        }
    }
    return tables;
}

constexpr std::array<RowTable, 8> kRowTables = build_row_tables();

__m128i load(const void* from) { return _mm_load_si128(static_cast<const __m128i*>(from)); }

__m128i transform_row(__m128i row, const RowTable& table) {
    // Coefficients in the order 0 2 1 3, 4 6 5 7: one pair in each 32 bits.
    row = _mm_shufflehi_epi16(_mm_shufflelo_epi16(row, 0xD8), 0xD8);
    const __m128i even =
        _mm_add_epi32(_mm_madd_epi16(_mm_shuffle_epi32(row, 0x00), load(table.weights[0])),
                      _mm_madd_epi16(_mm_shuffle_epi32(row, 0xAA), load(table.weights[1])));
    const __m128i odd =
        _mm_add_epi32(_mm_madd_epi16(_mm_shuffle_epi32(row, 0x55), load(table.weights[2])),
                      _mm_madd_epi16(_mm_shuffle_epi32(row, 0xFF), load(table.weights[3])));
    const __m128i rounded = _mm_add_epi32(even, load(table.rounding));
    const __m128i first = _mm_srai_epi32(_mm_add_epi32(rounded, odd), 11);
    const __m128i last = _mm_srai_epi32(_mm_sub_epi32(rounded, odd), 11);
    return _mm_packs_epi32(first, _mm_shuffle_epi32(last, 0x1B));
}

void transform_columns(__m128i (&x)[8]) {
    // The tangents and the cosine of n pi / 16, times 2^16. The last two are too large for 16 bits,
    // so tan3 holds the tangent minus 1, and cos4 half the cosine. times_tan3 and times_cos4 make
    // up for this.
    const __m128i tan1 = _mm_set1_epi16(13036);
    const __m128i tan2 = _mm_set1_epi16(27146);
    const __m128i tan3 = _mm_set1_epi16(43790 - 65536);
    const __m128i cos4 = _mm_set1_epi16(23170);
    const auto times_tan3 = [tan3](__m128i v) {
        return _mm_adds_epi16(_mm_mulhi_epi16(v, tan3), v);
    };
    const auto times_cos4 = [cos4](__m128i v) {
        const __m128i half = _mm_mulhi_epi16(v, cos4);
        return _mm_adds_epi16(half, half);
    };

    const __m128i sum17 = _mm_adds_epi16(x[1], _mm_mulhi_epi16(x[7], tan1));
    const __m128i difference17 = _mm_subs_epi16(_mm_mulhi_epi16(x[1], tan1), x[7]);
    const __m128i sum35 = _mm_adds_epi16(x[3], times_tan3(x[5]));
    const __m128i difference35 = _mm_subs_epi16(times_tan3(x[3]), x[5]);
    const __m128i b0 = _mm_adds_epi16(sum17, sum35);
    const __m128i b3 = _mm_subs_epi16(difference17, difference35);
    const __m128i t1 = _mm_subs_epi16(sum17, sum35);
    const __m128i t2 = _mm_adds_epi16(difference17, difference35);
    const __m128i b1 = times_cos4(_mm_adds_epi16(t1, t2));
    const __m128i b2 = times_cos4(_mm_subs_epi16(t1, t2));

    const __m128i sum04 = _mm_adds_epi16(x[0], x[4]);
    const __m128i difference04 = _mm_subs_epi16(x[0], x[4]);
    const __m128i sum26 = _mm_adds_epi16(x[2], _mm_mulhi_epi16(x[6], tan2));
    const __m128i difference26 = _mm_subs_epi16(_mm_mulhi_epi16(x[2], tan2), x[6]);
    const __m128i a0 = _mm_adds_epi16(sum04, sum26);
    const __m128i a3 = _mm_subs_epi16(sum04, sum26);
    const __m128i a1 = _mm_adds_epi16(difference04, difference26);
    const __m128i a2 = _mm_subs_epi16(difference04, difference26);

    x[0] = _mm_srai_epi16(_mm_adds_epi16(a0, b0), 6);
    x[1] = _mm_srai_epi16(_mm_adds_epi16(a1, b1), 6);
    x[2] = _mm_srai_epi16(_mm_adds_epi16(a2, b2), 6);
    x[3] = _mm_srai_epi16(_mm_adds_epi16(a3, b3), 6);
    x[4] = _mm_srai_epi16(_mm_subs_epi16(a3, b3), 6);
    x[5] = _mm_srai_epi16(_mm_subs_epi16(a2, b2), 6);
    x[6] = _mm_srai_epi16(_mm_subs_epi16(a1, b1), 6);
    x[7] = _mm_srai_epi16(_mm_subs_epi16(a0, b0), 6);
}

void transform(const Block& block, __m128i (&rows)[8]) {
    for (int i = 0; i < 8; ++i) rows[i] = transform_row(load(block.values + 8 * i), kRowTables[i]);
    transform_columns(rows);
}

}  // namespace

void store_samples(const Block& block, uint8_t* target, int stride) {
    __m128i rows[8];
    transform(block, rows);
    for (const __m128i& row : rows) {
        _mm_storel_epi64(reinterpret_cast<__m128i*>(target), _mm_packus_epi16(row, row));
        target += stride;
    }
}

void add_samples(const Block& block, uint8_t* target, int stride) {
    __m128i rows[8];
    transform(block, rows);
    for (const __m128i& row : rows) {
        auto* const samples = reinterpret_cast<__m128i*>(target);
        const __m128i before = _mm_unpacklo_epi8(_mm_loadl_epi64(samples), _mm_setzero_si128());
        const __m128i sum = _mm_adds_epi16(before, row);
        _mm_storel_epi64(samples, _mm_packus_epi16(sum, sum));
        target += stride;
    }
}

}  // namespace zn::mpeg4
