// Each new row is first mixed from the old ones above and below it, at the old width, and then
// gathered to the new width.
#include "media/base/pixels/plane_scaler.h"

#include <tmmintrin.h>

#include <algorithm>
#include <cmath>
#include <span>

namespace zn {
namespace {

using Gather = PlaneScaler::Gather;
using Rows = std::span<const uint8_t* const>;

constexpr int kWhole = 64;  // the weights of a sample add up to this
constexpr int kBlock = PlaneScaler::kBlock, kGathered = 8;
constexpr int kEdge = 2;  // taps reach at most this far beyond a row
constexpr int kMargin = 2 * kBlock;

uint8_t sample_of(int sum) { return static_cast<uint8_t>((sum + kWhole / 2) / kWhole); }

void mix_plainly(Rows rows, const int8_t* weights, uint8_t* to, int width) {
    for (int x = 0; x < width; ++x) {
        int sum = 0;
        for (size_t i = 0; i < rows.size(); ++i) sum += rows[i][x] * weights[i];
        to[x] = sample_of(sum);
    }
}

void gather_plainly(const uint8_t* from, std::span<const Gather> gathers, uint8_t* to) {
    for (const Gather& gather : gathers) {
        for (int i = 0; i < 2 * kGathered; i += 2) {
            const uint8_t* old = from + gather.first + gather.places[i];
            int sum = 0;
            for (int tap = 0; tap < 4; ++tap)
                sum += old[tap] * gather.weights[tap / 2][i + tap % 2];
            *to++ = sample_of(sum);
        }
    }
}

__m128i load(const void* from) { return _mm_loadu_si128(static_cast<const __m128i*>(from)); }
void store(void* to, __m128i samples) { _mm_storeu_si128(static_cast<__m128i*>(to), samples); }

// Halves the width of a row in place.
void halve(uint8_t* row, int new_width) {
    const auto means = [](__m128i pairs) {
        return _mm_avg_epu16(_mm_and_si128(pairs, _mm_set1_epi16(0xFF)), _mm_srli_epi16(pairs, 8));
    };
    for (int x = 0; x < new_width; x += kBlock) {
        store(row + x,
              _mm_packus_epi16(means(load(row + 2 * x)), means(load(row + 2 * x + kBlock))));
    }
}

[[gnu::target("ssse3")]] __m128i samples_of(__m128i low_sums, __m128i high_sums) {
    const __m128i share = _mm_set1_epi16(0x8000 / kWhole);
    return _mm_packus_epi16(_mm_mulhrs_epi16(low_sums, share), _mm_mulhrs_epi16(high_sums, share));
}

// `width` is at least a block. The last block overlaps the one before, so nothing is read beyond a
// row.
template <size_t kRows>
[[gnu::target("ssse3")]] void mix(std::span<const uint8_t* const, kRows> rows,
                                  const int8_t* __restrict weights, uint8_t* __restrict to,
                                  int width) {
    const size_t count = rows.size();
    for (int next = 0; next < width; next += kBlock) {
        const int x = std::min(next, width - kBlock);
        __m128i low = _mm_setzero_si128(), high = low;
#pragma GCC unroll 2
        for (size_t i = 0; i < count; i += 2) {
            const __m128i pair = _mm_set1_epi16(weights[i] | weights[i + 1] << 8);
            const __m128i upper = load(rows[i] + x), lower = load(rows[i + 1] + x);
            low = _mm_add_epi16(low, _mm_maddubs_epi16(_mm_unpacklo_epi8(upper, lower), pair));
            high = _mm_add_epi16(high, _mm_maddubs_epi16(_mm_unpackhi_epi8(upper, lower), pair));
        }
        store(to + x, samples_of(low, high));
    }
}

// With the usual numbers of rows known to the compiler, their weights stay in registers.
void mix_rows(Rows rows, const int8_t* weights, uint8_t* to, int width) {
    if (rows.size() == 2) return mix(rows.first<2>(), weights, to, width);
    if (rows.size() == 4) return mix(rows.first<4>(), weights, to, width);
    mix(rows, weights, to, width);
}

template <bool kFour>
[[gnu::target("ssse3")]] __m128i sums_of(const uint8_t* from, const Gather& gather) {
    const __m128i places = load(gather.places);
    from += gather.first;
    const __m128i sums =
        _mm_maddubs_epi16(_mm_shuffle_epi8(load(from), places), load(gather.weights[0]));
    if (!kFour) return sums;
    return _mm_add_epi16(
        sums, _mm_maddubs_epi16(_mm_shuffle_epi8(load(from + 2), places), load(gather.weights[1])));
}

template <bool kFour>
[[gnu::target("ssse3")]] void gather(const uint8_t* from, std::span<const Gather> gathers,
                                     uint8_t* to) {
    for (size_t i = 0; i < gathers.size(); i += 2, to += kBlock) {
        store(to,
              samples_of(sums_of<kFour>(from, gathers[i]), sums_of<kFour>(from, gathers[i + 1])));
    }
}

}  // namespace

bool PlaneScaler::has_vectors() { return __builtin_cpu_supports("ssse3"); }

PlaneScaler::Taps::Taps(int from, int to) : count(2 * ((from + to - 1) / to)) {
    const double step = static_cast<double>(from) / to, reach = std::max(step, 1.0);
    for (int i = 0; i < to; ++i) {
        const double middle = (i + 0.5) * step - 0.5;
        first.push_back(static_cast<int>(std::floor(middle)) + 1 - count / 2);
        const auto weight = [&](int tap) {
            return std::max(reach - std::abs(first.back() + tap - middle), 0.0);
        };
        double total = 0, sum = 0;
        for (int tap = 0; tap < count; ++tap) total += weight(tap);
        // Rounds the running sum and not each weight. So the weights add up to kWhole, and a plain
        // colour stays what it is.
        for (int tap = 0, given = 0; tap < count; ++tap) {
            sum += weight(tap);
            weights.push_back(static_cast<int8_t>(std::lround(sum / total * kWhole) - given));
            given += weights.back();
        }
    }
}

PlaneScaler::PlaneScaler(SIZE from, SIZE to, bool vectors)
    : from_(from),
      to_(to),
      vectors_(vectors && from.cx >= kBlock),
      down_(from.cy, to.cy),
      across_((to.cx + kBlock - 1) / kBlock * (kBlock / kGathered)),
      rows_(down_.count),
      row_(from.cx + 2 * kMargin) {
    int width = from.cx;
    for (; width > 2 * to.cx; width = (width + 1) / 2) ++halvings_;
    const Taps taps(width, to.cx);
    four_across_ = taps.count == 4;
    for (int x = 0; x < to.cx; ++x) {
        Gather& gather = across_[x / kGathered];
        const int pair = x % kGathered * 2;
        if (pair == 0) gather.first = taps.first[x];
        for (int tap = 0; tap < taps.count; ++tap) {
            gather.places[pair + tap % 2] = taps.first[x] - gather.first + tap % 2;
            gather.weights[tap / 2][pair + tap % 2] = taps.weights[x * taps.count + tap];
        }
    }
}

void PlaneScaler::scale(const uint8_t* from, int from_stride, uint8_t* to, int to_stride) {
    uint8_t* const row = row_.data() + kMargin;
    for (int y = 0; y < to_.cy; ++y, to += to_stride) {
        for (int tap = 0; tap < down_.count; ++tap)
            rows_[tap] = from + std::clamp(down_.first[y] + tap, 0, from_.cy - 1) * from_stride;
        int width = from_.cx;
        (vectors_ ? mix_rows : mix_plainly)(rows_, &down_.weights[y * down_.count], row, width);
        for (int i = 0; i < halvings_; ++i) {
            row[width] = row[width - 1];
            halve(row, width = (width + 1) / 2);
        }
        std::fill_n(row - kEdge, kEdge, row[0]);
        std::fill_n(row + width, kEdge, row[width - 1]);
        (!vectors_      ? gather_plainly
         : four_across_ ? gather<true>
                        : gather<false>)(row, across_, to);
    }
}

}  // namespace zn
