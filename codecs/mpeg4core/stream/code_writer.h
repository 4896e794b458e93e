// Writes the codes that codes.h reads.
#pragma once

#include <cstdint>

#include "codecs/mpeg4core/stream/bit_writer.h"
#include "codecs/mpeg4core/stream/code_texts.h"
#include "codecs/mpeg4core/stream/codes.h"

namespace zn::mpeg4 {

inline void put(BitWriter& bits, Code code) {
    bits.put(code.length, static_cast<uint32_t>(code.bits));
}

// The codes of coefficients that are not zero. Intra and inter blocks have equally many codes.
class CoefficientWriter {
 public:
    explicit constexpr CoefficientWriter(const char* const (&texts)[2]);

    // `run`: the number of zeros before the coefficient.
    Code find(bool last, int run, int level) const {
        const bool negative = level < 0;
        const int size = negative ? -level : level;
        const Row row = rows_[last][run];
        if (size > row.highest) [[unlikely]]
            return find_escaped(last, run, level);
        const Code code = codes_[row.before + size];
        return {code.bits << 1 | negative, code.length + 1};
    }

 private:
    // For one `run`: where codes_ holds the codes of the levels 1 to `highest`.
    struct Row {
        int8_t before = -1;  // the index before the code of level 1
        uint8_t highest = 0;
    };
    Code find_escaped(bool last, int run, int level) const;

    Code codes_[102]{};
    Row rows_[2][64];
    uint8_t longest_run_[2][28] = {};  // by level: the longest run after which it has a code
};
extern const CoefficientWriter kIntraWriter, kInterWriter;

void put_key_type(BitWriter& bits, MacroblockType type);  // in a key picture
void put_type(BitWriter& bits, MacroblockType type);
void put_luma_pattern(BitWriter& bits, int pattern);
void put_dc_difference(BitWriter& bits, bool luma, int difference);
void put_vector_difference(BitWriter& bits, int range_code, int difference);

}  // namespace zn::mpeg4
