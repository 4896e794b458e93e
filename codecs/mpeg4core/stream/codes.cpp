#include "codecs/mpeg4core/stream/codes.h"

#include <bit>

namespace zn::mpeg4 {

namespace {

// The tables of codes are texts: codes are separated by blanks, rows by commas. What a code means
// follows from its row and its place there.

struct Code {
    int bits, length;
};

template <class Use>
constexpr void for_each_code(const char* text, Use use) {
    int row = 0, place = 0;
    Code code{};
    for (;; ++text) {
        if (*text == '0' || *text == '1') {
            code = {code.bits << 1 | (*text == '1'), code.length + 1};
            continue;
        }
        if (code.length) use(row, place++, code);
        code = {};
        if (*text == ',') ++row, place = 0;
        if (!*text) return;
    }
}

// Gives every value of the next `width` bits that begins with the code.
template <class Use>
constexpr void for_each_window(Code code, int width, Use use) {
    const int rest = width - code.length;
    for (int i = 0; i < 1 << rest; ++i) use(code.bits << rest | i);
}

// A row for each run of zeros from 0 on, in it the levels 1, 2, 3 ... behind that run. The second
// text holds the codes for the last coefficient of a block.
constexpr const char* kIntraCodes[2] = {
    "10 110 1111 01101 01100 010101 010011 010010 0010111 00011111 00011110 00011101 "
    "000100101 000100100 000100011 000100001 0000100001 0000100000 0000001111 0000001110 "
    "00000000111 00000000110 00000100000 00000100001 000001010000 000001010001 "
    "000001010010, "
    "1110 010100 0010110 00011100 000100000 000011111 0000001101 00000100010 000001010011 "
    "000001010101, 01011 0010101 000011110 0000001100 000001010110, "
    "010001 00011011 000011101 0000001011, 010000 000100010 0000001010, "
    "001101 000011100 0000001000, 0010010 000011011 000001010100, "
    "0010100 000011010 000001010111, 00011001 0000001001, 00011000 00000100011, 00010111, "
    "000011001, 000011000, 0000000111, 000001011000",
    "0111 001100 00010110 000010111 0000000110 00000000101 00000000100 000001011001, "
    "001111 000010110 0000000101, 001110 0000000100, 0010001 00000100100, "
    "0010000 00000100101, 0010011 000001011010, 00010101 000001011011, 00010100, 00010011, "
    "00011010, 000010101, 000010100, 000010011, 000010010, 000010001, 00000100110, "
    "00000100111, 000001011100, 000001011101, 000001011110, 000001011111",
};

constexpr const char* kInterCodes[2] = {
    "10 1111 010101 0010111 00011111 000100101 000100100 0000100001 0000100000 00000000111 "
    "00000000110 00000100000, 110 010100 00011110 0000001111 00000100001 000001010000, "
    "1110 00011101 0000001110 000001010001, 01101 000100011 0000001101, "
    "01100 000100010 000001010010, 01011 0000001100 000001010011, "
    "010011 0000001011 000001010100, 010010 0000001010, 010001 0000001001, "
    "010000 0000001000, 0010110 000001010101, 0010101, 0010100, 00011100, 00011011, "
    "000100001, 000100000, 000011111, 000011110, 000011101, 000011100, 000011011, "
    "000011010, 00000100010, 00000100011, 000001010110, 000001010111",
    "0111 000011001 00000000101, 001111 00000000100, 001110, 001101, 001100, 0010011, "
    "0010010, 0010001, 0010000, 00011010, 00011001, 00011000, 00010111, 00010110, "
    "00010101, 00010100, 00010011, 000011000, 000010111, 000010110, 000010101, 000010100, "
    "000010011, 000010010, 000010001, 0000000111, 0000000110, 0000000101, 0000000100, "
    "00000100100, 00000100101, 00000100110, 00000100111, 000001011000, 000001011001, "
    "000001011010, 000001011011, 000001011100, 000001011101, 000001011110, 000001011111",
};

constexpr Code kEscapeCode = {0b0000011, 7};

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

// A table from the next bits to a value, for the small alphabets.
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

// A row for each type, in it the chroma patterns. Everything else counts as stuffing.
constexpr auto kInterTypes = build_table<9>(
    "1 0011 0010 000101, 011 0000111 0000110 000000101, 010 0000101 0000100 00000101, "
    "00011 00000100 00000011 0000011, 000100 000000100 000000011 000000010",
    MacroblockType::kStuffing, [](int type, int chroma) { return type | chroma << 4; });
constexpr auto kIntraTypes = build_table<9>(
    "1 001 010 011, 0001 000001 000010 000011", MacroblockType::kStuffing,
    [](int type, int chroma) { return (type + MacroblockType::kIntra) | chroma << 4; });

constexpr auto kLumaPatterns = build_table<6>(
    "0011 00101 00100 1001 00011 0111 000010 1011 00010 000011 0101 1010 0100 1000 0110 11", 0,
    [](int, int pattern) { return pattern; });

constexpr auto kVectorCodes = build_table<12>(
    "1 01 001 0001 000011 0000101 0000100 0000011 000001011 000001010 000001001 0000010001 "
    "0000010000 0000001111 0000001110 0000001101 0000001100 0000001011 0000001010 0000001001 "
    "0000001000 0000000111 0000000110 0000000101 0000000100 00000000111 00000000110 "
    "00000000101 00000000100 00000000011 00000000010 000000000011 000000000010",
    0, [](int, int size) { return size; });

MacroblockType type_of(int value) { return {value & 7, value >> 4}; }

}  // namespace

constexpr CoefficientCodes kIntraCoefficients = build(kIntraCodes);
constexpr CoefficientCodes kInterCoefficients = build(kInterCodes);

MacroblockType read_intra_type(BitReader& bits) { return type_of(read(bits, kIntraTypes)); }
MacroblockType read_inter_type(BitReader& bits) { return type_of(read(bits, kInterTypes)); }

int read_luma_pattern(BitReader& bits) { return read(bits, kLumaPatterns); }

// The size of the difference comes first: luma has codes of its own for 0 to 3, larger sizes are
// told by the number of zeros before the next one.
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
