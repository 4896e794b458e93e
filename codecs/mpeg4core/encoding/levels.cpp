#include "codecs/mpeg4core/encoding/levels.h"

#include <emmintrin.h>

#include <bit>

#include "codecs/mpeg4core/stream/scan_orders.h"

namespace zn::mpeg4 {

namespace {

typedef int16_t Row __attribute__((vector_size(16)));

constexpr ScanOrder kPlaceInScan = [] {
    ScanOrder places{};
    for (uint8_t i = 0; i < 64; ++i) places[kZigzag[i]] = i;
    return places;
}();

}  // namespace

void quantise(const Coefficients& from, int dead, int quantiser, Levels& levels, Block& decoded) {
    // Levels count steps of 2 * quantiser, and `from` holds eight times the coefficients, so its
    // values are divided by 16 * quantiser. For that, multiplies by 65536 / (16 * quantiser) and
    // takes the upper 16 bits.
    const __m128i divisor =
        _mm_set1_epi16(static_cast<int16_t>((4096 + quantiser - 1) / quantiser));
    const __m128i nothing = _mm_set1_epi16(static_cast<int16_t>(dead));
    const auto step = static_cast<int16_t>(2 * quantiser);
    const auto rounding = static_cast<int16_t>((quantiser - 1) | 1);
    levels.coded = 0;
    for (int y = 0; y < 8; ++y) {
        const Row value =
            Row(_mm_load_si128(reinterpret_cast<const __m128i*>(from.values + 8 * y)));
        const Row sign = value >> 15, size = (value ^ sign) - sign;
        const Row level = Row(_mm_mulhi_epu16(_mm_subs_epu16(__m128i(size), nothing), divisor));
        const Row coded = level > 0;
        const Row found = ((level * step + (coded & rounding)) ^ sign) - sign;
        _mm_storeu_si128(reinterpret_cast<__m128i*>(levels.values + 8 * y),
                         __m128i((level ^ sign) - sign));
        _mm_store_si128(reinterpret_cast<__m128i*>(decoded.values + 8 * y), __m128i(found));
        const int mask = _mm_movemask_epi8(_mm_packs_epi16(__m128i(coded), _mm_setzero_si128()));
        levels.coded |= static_cast<uint64_t>(mask) << 8 * y;
    }
}

void put_levels(BitWriter& out, const CoefficientWriter& codes, const Levels& levels, int next) {
    BitWriter bits = out;  // a copy can stay in registers
    uint64_t in_order = 0;
    for (uint64_t coded = levels.coded; coded; coded &= coded - 1)
        in_order |= uint64_t{1} << kPlaceInScan[std::countr_zero(coded)];
    in_order = in_order >> next << next;
    while (in_order) {
        const int at = std::countr_zero(in_order);
        in_order &= in_order - 1;
        put(bits, codes.find(!in_order, at - next, levels.values[kZigzag[at]]));
        next = at + 1;
    }
    out = bits;
}

}  // namespace zn::mpeg4
