#include "codecs/mpeg4core/encoding/forward_dct.h"

#include <immintrin.h>

#include <cstring>

namespace zn::mpeg4 {

namespace sse2 {

constexpr int kBlocks = 1;
typedef int16_t Row __attribute__((vector_size(16)));
typedef int32_t Sums __attribute__((vector_size(16)));

inline Row times_high(Row a, int16_t b) {
    return Row(_mm_mulhi_epi16(__m128i(a), _mm_set1_epi16(b)));
}
inline Sums products(Row a, Row b) { return Sums(_mm_madd_epi16(__m128i(a), __m128i(b))); }
inline Row packed(Sums a, Sums b) { return Row(_mm_packs_epi32(__m128i(a), __m128i(b))); }
inline Row low16(Row a, Row b) { return Row(_mm_unpacklo_epi16(__m128i(a), __m128i(b))); }
inline Row high16(Row a, Row b) { return Row(_mm_unpackhi_epi16(__m128i(a), __m128i(b))); }
inline Row low32(Row a, Row b) { return Row(_mm_unpacklo_epi32(__m128i(a), __m128i(b))); }
inline Row high32(Row a, Row b) { return Row(_mm_unpackhi_epi32(__m128i(a), __m128i(b))); }
inline Row low64(Row a, Row b) { return Row(_mm_unpacklo_epi64(__m128i(a), __m128i(b))); }
inline Row high64(Row a, Row b) { return Row(_mm_unpackhi_epi64(__m128i(a), __m128i(b))); }
inline uint32_t byte_mask(Row a) { return _mm_movemask_epi8(__m128i(a)); }

inline Row load(const Samples<const uint8_t>& from, int block, int y) {
    const auto [samples, stride] = from.block(block);
    const auto* const row = reinterpret_cast<const __m128i*>(samples + y * stride);
    return Row(_mm_unpacklo_epi8(_mm_loadl_epi64(row), _mm_setzero_si128()));
}

#include "codecs/mpeg4core/encoding/forward_dct_steps.h"

}  // namespace sse2

#pragma GCC push_options
#pragma GCC target("avx2")

namespace avx2 {

constexpr int kBlocks = 2;
typedef int16_t Row __attribute__((vector_size(32)));
typedef int32_t Sums __attribute__((vector_size(32)));

inline Row times_high(Row a, int16_t b) {
    return Row(_mm256_mulhi_epi16(__m256i(a), _mm256_set1_epi16(b)));
}
inline Sums products(Row a, Row b) { return Sums(_mm256_madd_epi16(__m256i(a), __m256i(b))); }
inline Row packed(Sums a, Sums b) { return Row(_mm256_packs_epi32(__m256i(a), __m256i(b))); }
inline Row low16(Row a, Row b) { return Row(_mm256_unpacklo_epi16(__m256i(a), __m256i(b))); }
inline Row high16(Row a, Row b) { return Row(_mm256_unpackhi_epi16(__m256i(a), __m256i(b))); }
inline Row low32(Row a, Row b) { return Row(_mm256_unpacklo_epi32(__m256i(a), __m256i(b))); }
inline Row high32(Row a, Row b) { return Row(_mm256_unpackhi_epi32(__m256i(a), __m256i(b))); }
inline Row low64(Row a, Row b) { return Row(_mm256_unpacklo_epi64(__m256i(a), __m256i(b))); }
inline Row high64(Row a, Row b) { return Row(_mm256_unpackhi_epi64(__m256i(a), __m256i(b))); }
inline uint32_t byte_mask(Row a) { return _mm256_movemask_epi8(__m256i(a)); }

inline Row load(const Samples<const uint8_t>& from, int block, int y) {
    const auto [samples, stride] = from.block(block);
    const auto* const row = reinterpret_cast<const __m128i*>(samples + y * stride);
    if (block < 4) return Row(_mm256_cvtepu8_epi16(_mm_loadu_si128(row)));  // two luma blocks
    const auto* const v = reinterpret_cast<const __m128i*>(from.planes[2] + y * stride);
    return Row(_mm256_cvtepu8_epi16(_mm_unpacklo_epi64(_mm_loadl_epi64(row), _mm_loadl_epi64(v))));
}

#include "codecs/mpeg4core/encoding/forward_dct_steps.h"

}  // namespace avx2

#pragma GCC pop_options

TransformMacroblock* const transform_macroblock =
    __builtin_cpu_supports("avx2") ? avx2::transform : sse2::transform;

}  // namespace zn::mpeg4
