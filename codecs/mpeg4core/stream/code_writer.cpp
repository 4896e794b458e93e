#include "codecs/mpeg4core/stream/code_writer.h"

#include <array>
#include <bit>
#include <cstdlib>

namespace zn::mpeg4 {

namespace {

template <int Rows, int Places>
using CodeList = std::array<std::array<Code, Places>, Rows>;

template <int Rows, int Places>
constexpr CodeList<Rows, Places> list_codes(const char* text) {
    CodeList<Rows, Places> codes{};
    for_each_code(text, [&](int row, int place, Code code) { codes[row][place] = code; });
    return codes;
}

constexpr auto kInterTypes = list_codes<5, 4>(kInterTypeCodes);
constexpr auto kIntraTypes = list_codes<2, 4>(kIntraTypeCodes);
constexpr auto kLumaPatterns = list_codes<1, 16>(kLumaPatternCodes);
constexpr auto kVectorSizes = list_codes<1, 33>(kVectorSizeCodes);

Code join(Code a, Code b) { return {a.bits << b.length | b.bits, a.length + b.length}; }

}  // namespace

constexpr CoefficientWriter::CoefficientWriter(const char* const (&texts)[2]) {
    int count = 0;
    for (const bool last : {false, true}) {
        for_each_code(texts[last], [&](int run, int place, Code code) {
            Row& row = rows_[last][run];
            if (place == 0) row.before = static_cast<int8_t>(count - 1);
            row.highest = static_cast<uint8_t>(place + 1);
            longest_run_[last][place + 1] = static_cast<uint8_t>(run);
            codes_[count++] = code;
        });
    }
}

constexpr CoefficientWriter kIntraWriter{kIntraCodes};
constexpr CoefficientWriter kInterWriter{kInterCodes};

// Makes the code of a run of zeros and a level for which the table has none. An escape comes first,
// and then one of three things: the code of the same run and a lower level, the code of the same
// level and a shorter run, or both numbers in full. Takes the first that is possible, because the
// last is the longest.
Code CoefficientWriter::find_escaped(bool last, int run, int level) const {
    const int size = std::abs(level), highest = rows_[last][run].highest;
    const auto escaped = [](Code way, Code code) { return join(join(kEscapeCode, way), code); };
    if (size <= 2 * highest)
        return escaped({0, 1}, find(last, run, level < 0 ? level + highest : level - highest));
    if (size <= rows_[last][0].highest) {
        const int shorter = run - longest_run_[last][size] - 1;
        if (shorter >= 0 && size <= rows_[last][shorter].highest)
            return escaped({0b10, 2}, find(last, shorter, level));
    }
    const Code place = {last << 7 | run << 1 | 1, 1 + 6 + 1};
    return escaped({0b11, 2}, join(place, {(level & 0xFFF) << 1 | 1, 12 + 1}));
}

void put_key_type(BitWriter& bits, MacroblockType type) {
    put(bits, kIntraTypes[type.type - MacroblockType::kIntra][type.chroma_pattern]);
}

void put_type(BitWriter& bits, MacroblockType type) {
    put(bits, kInterTypes[type.type][type.chroma_pattern]);
}

void put_luma_pattern(BitWriter& bits, int pattern) { put(bits, kLumaPatterns[0][pattern]); }

void put_dc_difference(BitWriter& bits, bool luma, int difference) {
    static constexpr Code kSmallLuma[4] = {{0b011, 3}, {0b11, 2}, {0b10, 2}, {0b010, 3}};
    static constexpr Code kSmallChroma[3] = {{0b11, 2}, {0b10, 2}, {0b01, 2}};
    const int size = std::bit_width(static_cast<unsigned>(std::abs(difference)));
    if (luma)
        put(bits, size < 4 ? kSmallLuma[size] : Code{1, size - 1});
    else
        put(bits, size < 3 ? kSmallChroma[size] : Code{1, size});
    if (!size) return;
    // The bits of a negative difference are inverted.
    bits.put(size,
             static_cast<uint32_t>(difference < 0 ? difference + (1 << size) - 1 : difference));
    if (size > 8) bits.put(1, 1);
}

void put_vector_difference(BitWriter& bits, int range_code, int difference) {
    // Wraps the difference into the range, as the decoder does with the vector.
    const int range = 32 << (range_code - 1), rest_bits = range_code - 1;
    if (difference < -range) difference += 2 * range;
    if (difference >= range) difference -= 2 * range;
    if (!difference) return put(bits, kVectorSizes[0][0]);
    const int size = std::abs(difference) - 1;
    put(bits, kVectorSizes[0][(size >> rest_bits) + 1]);
    const int rest = size & ((1 << rest_bits) - 1);
    bits.put(1 + rest_bits, static_cast<uint32_t>((difference < 0) << rest_bits | rest));
}

}  // namespace zn::mpeg4
