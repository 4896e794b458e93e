// The variable-length codes of MPEG-4 video, as tables from the next bits of the stream to what
// they mean.
#pragma once

#include <array>
#include <cstdint>

#include "codecs/mpeg4core/stream/bit_reader.h"

namespace zn::mpeg4 {

// A coefficient that is not zero, and how many zeros stand before it.
struct Coefficient {
    enum Kind : uint8_t {
        kMore,
        kLast,     // the last one of its block
        kEscape,   // only the mark before a coefficient that has no code
        kInvalid,  // no code begins like this
    };
    int16_t level;
    uint8_t run;
    uint8_t length : 6;  // bits of the code, its sign included
    uint8_t kind : 2;
};
static_assert(sizeof(Coefficient) == 4);

// Codes have up to 12 bits and a sign. Those with more than 9 begin with four zeros and stand in a
// table of their own, so that what most blocks need stays in the processor's nearest cache.
struct CoefficientCodes {
    static constexpr int kLongCodes = 272;

    std::array<Coefficient, 1024> short_codes{};       // by the next 10 bits
    std::array<Coefficient, kLongCodes> long_codes{};  // by the next 13
    // Which coefficients have a code: the highest level for each run of zeros before it, and the
    // longest run for each level. The first index is 1 for the last coefficient of a block.
    uint8_t highest_level[2][64] = {};  // [last][run]
    uint8_t longest_run[2][32] = {};    // [last][level]

    const Coefficient& find(uint64_t window) const {
        const auto bits = static_cast<uint32_t>(window >> 51);
        return bits < kLongCodes ? long_codes[bits] : short_codes[bits >> 3];
    }
};

extern const CoefficientCodes kIntraCoefficients, kInterCoefficients;

// Type of a macroblock, and which of its two chroma blocks are coded (bit 1 the first).
struct MacroblockType {
    enum { kInter, kInterQ, kInter4V, kIntra, kIntraQ, kStuffing = 7 };
    int type;
    int chroma_pattern;
};
MacroblockType read_intra_type(BitReader& bits);
MacroblockType read_inter_type(BitReader& bits);

// Which luma blocks are coded: bit 3 the first. For macroblocks that are predicted from another
// picture the bits mean the opposite.
int read_luma_pattern(BitReader& bits);

// Difference of an intra block's DC coefficient to its prediction.
int read_dc_difference(BitReader& bits, bool luma);

// Difference of a vector component to its prediction, in half samples. The range code is 1 to 7.
int read_vector_difference(BitReader& bits, int range_code);

}  // namespace zn::mpeg4
