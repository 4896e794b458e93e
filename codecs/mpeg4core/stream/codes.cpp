#include "codecs/mpeg4core/stream/codes.h"

#include <bit>

#include "codecs/mpeg4core/stream/code_texts.h"

namespace zn::mpeg4 {

namespace {

// Calls `use` with each number of `width` bits that begins with the code.
template <class Use>
constexpr void for_each_window(Code code, int width, Use use) {
    const int rest = width - code.length;
    for (int i = 0; i < 1 << rest; ++i) use(code.bits << rest | i);
}

constexpr void add(CoefficientCodes& codes, Code code, Coefficient value) {
    if (code.length > 10)
        for_each_window(code, 13, [&](int window) { codes.long_codes[window] = value; });
    else
        for_each_window(code, 10, [&](int window) { codes.short_codes[window] = value; });
}

constexpr CoefficientCodes build(const char* const (&texts)[2]) {
    CoefficientCodes codes;
    codes.long_codes.fill({0, 0, 12, Coefficient::kInvalid});
    for_each_window(kEscapeCode, 13, [&](int window) {
        codes.long_codes[window] = {0, 0, 7, Coefficient::kEscape};
    });
    for (const bool last : {false, true}) {
        for_each_code(texts[last], [&](int run, int place, Code code) {
            const int level = place + 1;
            codes.highest_level[last][run] = static_cast<uint8_t>(level);
            codes.longest_run[last][level] = static_cast<uint8_t>(run);
            for (const int sign : {0, 1}) {
                const Coefficient value{static_cast<int16_t>(sign ? -level : level),
                                        static_cast<uint8_t>(run),
                                        static_cast<uint8_t>(code.length + 1),
                                        last ? Coefficient::kLast : Coefficient::kMore};
                add(codes, {code.bits << 1 | sign, code.length + 1}, value);
            }
        });
    }
    return codes;
}

// A table from the next bits to a value, for all codes but those of coefficients.
struct Entry {
    int8_t value, length;
};
template <int Bits>
using Table = std::array<Entry, 1 << Bits>;

// Bits that begin no code are skipped and read as `invalid`.
template <int Bits, class Value>
constexpr Table<Bits> build_table(const char* text, int8_t invalid, Value value_of) {
    Table<Bits> table;
    table.fill({invalid, Bits});
    for_each_code(text, [&](int row, int place, Code code) {
        for_each_window(code, Bits, [&](int window) {
            table[window] = {static_cast<int8_t>(value_of(row, place)),
                             static_cast<int8_t>(code.length)};
        });
    });
    return table;
}

template <size_t Size>
int read(BitReader& bits, const std::array<Entry, Size>& table) {
    const Entry entry = table[bits.show(std::countr_zero(Size))];
    bits.skip(entry.length);
    return entry.value;
}

// Bits that are no type count as stuffing.
constexpr auto kInterTypes =
    build_table<9>(kInterTypeCodes, MacroblockType::kStuffing,
                   [](int type, int chroma) { return type | chroma << 4; });
constexpr auto kIntraTypes = build_table<9>(
    kIntraTypeCodes, MacroblockType::kStuffing,
    [](int type, int chroma) { return (type + MacroblockType::kIntra) | chroma << 4; });

constexpr auto kLumaPatterns =
    build_table<6>(kLumaPatternCodes, 0, [](int, int pattern) { return pattern; });

constexpr auto kVectorCodes =
    build_table<12>(kVectorSizeCodes, 0, [](int, int size) { return size; });

MacroblockType type_of(int value) { return {value & 7, value >> 4}; }

}  // namespace

constexpr CoefficientCodes kIntraCoefficients = build(kIntraCodes);
constexpr CoefficientCodes kInterCoefficients = build(kInterCodes);

MacroblockType read_intra_type(BitReader& bits) { return type_of(read(bits, kIntraTypes)); }
MacroblockType read_inter_type(BitReader& bits) { return type_of(read(bits, kInterTypes)); }

int read_luma_pattern(BitReader& bits) { return read(bits, kLumaPatterns); }

// The size of the difference comes first. The smallest sizes have codes of their own, which differ
// between luma and chroma; a larger size is told by the number of zeros before the next 1.
int read_dc_difference(BitReader& bits, bool luma) {
    static constexpr Entry kSmallLuma[8] = {{}, {}, {3, 3}, {0, 3}, {2, 2}, {2, 2}, {1, 2}, {1, 2}};
    static constexpr Entry kSmallChroma[4] = {{}, {2, 2}, {1, 2}, {0, 2}};
    const uint32_t next = bits.show(12);
    Entry size = luma ? kSmallLuma[next >> 9] : kSmallChroma[next >> 10];
    if (!size.length) {
        const int zeros = std::countl_zero(next << 20 | 1u << 19);
        size = luma ? Entry{int8_t(zeros + 2), int8_t(zeros + 1)}
                    : Entry{int8_t(zeros + 1), int8_t(zeros + 1)};
    }
    bits.skip(size.length);
    if (!size.value) return 0;
    const int difference = static_cast<int>(bits.get(size.value));
    if (size.value > 8) bits.skip(1);
    const int half = 1 << (size.value - 1);
    return difference < half ? difference + 1 - 2 * half : difference;
}

int read_vector_difference(BitReader& bits, int range_code) {
    const int code = read(bits, kVectorCodes);
    if (!code) return 0;
    const bool negative = bits.flag();
    const int rest_bits = range_code - 1;
    const int size = ((code - 1) << rest_bits) + static_cast<int>(bits.get(rest_bits)) + 1;
    return negative ? -size : size;
}

}  // namespace zn::mpeg4
