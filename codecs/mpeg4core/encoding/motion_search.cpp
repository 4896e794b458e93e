#include "codecs/mpeg4core/encoding/motion_search.h"

#include <emmintrin.h>

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace zn::mpeg4 {

namespace {

__m128i load(const uint8_t* from) {
    return _mm_loadu_si128(reinterpret_cast<const __m128i*>(from));
}

// Adds up the differences between 16 x 16 samples and a block of the reference. row(from) returns
// the row of that block that begins at `from`, or a row averaged from neighbouring samples there.
template <class Row>
int sum_differences(const uint8_t* samples, int stride, const uint8_t* from, int from_stride,
                    Row row) {
    __m128i sums = _mm_setzero_si128();
    for (int y = 0; y < 16; ++y, samples += stride, from += from_stride)
        sums = _mm_add_epi64(sums, _mm_sad_epu8(load(samples), row(from)));
    return _mm_cvtsi128_si32(sums) + _mm_cvtsi128_si32(_mm_unpackhi_epi64(sums, sums));
}

}  // namespace

int difference(const uint8_t* a, int a_stride, const uint8_t* b, int b_stride) {
    return sum_differences(a, a_stride, b, b_stride, load);
}

MotionSearch::MotionSearch(const Samples<const uint8_t>& macroblock, const Plane& reference,
                           int column, int row, int range, Vector predicted, int bit_price)
    : samples_(macroblock.planes[0]),
      stride_(macroblock.luma_stride),
      origin_(reference.origin + 16 * (row * reference.stride + column)),
      reference_stride_(reference.stride),
      left_(std::max(-32 * column, -range)),
      right_(std::min(2 * (reference.width - 16 * column - 16), range - 1)),
      above_(std::max(-32 * row, -range)),
      below_(std::min(2 * (reference.height - 16 * row - 16), range - 1)),
      predicted_(predicted),
      bit_price_(bit_price) {}

void MotionSearch::run(std::initializer_list<Vector> candidates) {
    const Vector* const first = candidates.begin();
    for (const Vector& candidate : candidates) {
        // Rounds to full samples, and moves what lies outside the range to its edge.
        const auto whole = [](int value, int least, int most) {
            return std::clamp(value, least, most) & ~1;
        };
        const int x = whole(candidate.x, left_, right_), y = whole(candidate.y, above_, below_);
        const bool known = std::any_of(first, &candidate, [&](const Vector& earlier) {
            return whole(earlier.x, left_, right_) == x && whole(earlier.y, above_, below_) == y;
        });
        if (!known) try_vector(x, y);
    }
    // Goes to the best neighbour, as long as one is better. Skips the neighbour that it came from,
    // because that one was worse.
    constexpr Vector kSteps[4] = {{2, 0}, {0, 2}, {-2, 0}, {0, -2}};
    for (int came = -1, went = 0; went >= 0; came = went ^ 2) {
        const Vector centre = best_;
        went = -1;
        for (int i = 0; i < 4; ++i) {
            const int before = least_;
            if (i != came && try_vector(centre.x + kSteps[i].x, centre.y + kSteps[i].y) < before)
                went = i;
        }
    }
    // Tries places between the samples: left and right, above and below, and then the corner
    // between the better two.
    const Vector centre = best_;
    const int x = try_vector(centre.x - 1, centre.y) < try_vector(centre.x + 1, centre.y) ? -1 : 1;
    const int y = try_vector(centre.x, centre.y - 1) < try_vector(centre.x, centre.y + 1) ? -1 : 1;
    try_vector(centre.x + x, centre.y + y);
}

int MotionSearch::try_vector(int x, int y) {
    if (x < left_ || x > right_ || y < above_ || y > below_) return INT32_MAX;
    const int step = reference_stride_;
    const uint8_t* const from = origin_ + (y >> 1) * step + (x >> 1);
    const auto sum = [&](auto row) { return sum_differences(samples_, stride_, from, step, row); };
    const auto between = [](int distance) {
        return [=](const uint8_t* p) { return _mm_avg_epu8(load(p), load(p + distance)); };
    };
    int found;
    if (x & 1 && y & 1)
        found = sum([=](const uint8_t* p) {
            return _mm_avg_epu8(_mm_avg_epu8(load(p), load(p + 1)),
                                _mm_avg_epu8(load(p + step), load(p + step + 1)));
        });
    else if (x & 1 || y & 1)
        found = sum(between(x & 1 ? 1 : step));
    else
        found = sum(load);
    found += price(x, y);
    if (found < least_) {
        least_ = found;
        best_ = {static_cast<int16_t>(x), static_cast<int16_t>(y)};
    }
    return found;
}

int MotionSearch::price(int x, int y) const {
    const auto bits = [](int distance) {
        return 2 * std::bit_width(static_cast<unsigned>(std::abs(distance)));
    };
    return bit_price_ * (bits(x - predicted_.x) + bits(y - predicted_.y));
}

}  // namespace zn::mpeg4
