// Writes codes, and reads them again.
#include "codecs/mpeg4core/stream/code_writer.h"

#include <gtest/gtest.h>

#include <vector>

#include "codecs/mpeg4core/stream/coefficients.h"

namespace zn::mpeg4 {
namespace {

class CodeWriter : public testing::Test {
 protected:
    // What stands in the stream now.
    BitReader written() {
        bits_.end();
        return {code_, bits_.size()};
    }
    void begin() { bits_ = BitWriter(code_); }

    uint8_t code_[100];
    BitWriter bits_{code_};
};

TEST_F(CodeWriter, CoefficientsAreReadBackWithAndWithoutTheirOwnCode) {
    const struct {
        const CoefficientWriter& writer;
        const CoefficientCodes& reader;
    } tables[] = {{kIntraWriter, kIntraCoefficients}, {kInterWriter, kInterCoefficients}};
    for (const auto& [writer, reader] : tables) {
        for (int run = 0; run < 63; ++run) {
            for (int level = -70; level <= 70; ++level) {
                if (!level) continue;
                begin();
                put(bits_, writer.find(false, run, level));
                put(bits_, writer.find(true, 62 - run, 25 * level));
                std::vector<std::pair<int, int>> found;
                BitReader bits = written();
                ASSERT_TRUE(read_coefficients(bits, reader, kZigzag, 0, [&](int place, int level) {
                    found.emplace_back(place, level);
                }));
                ASSERT_EQ(found, (std::vector<std::pair<int, int>>{{kZigzag[run], level},
                                                                   {kZigzag[63], 25 * level}}))
                    << run << ' ' << level;
            }
        }
    }
}

TEST_F(CodeWriter, TypesPatternsAndDifferencesAreReadBack) {
    for (int chroma = 0; chroma < 4; ++chroma) {
        for (int type = 0; type <= MacroblockType::kIntraQ; ++type) {
            const bool intra = type >= MacroblockType::kIntra;
            begin();
            put_type(bits_, {type, chroma});
            if (intra) put_key_type(bits_, {type, chroma});
            BitReader bits = written();
            for (int i = 0; i <= intra; ++i) {
                const MacroblockType found = i ? read_intra_type(bits) : read_inter_type(bits);
                EXPECT_EQ(found.type, type);
                EXPECT_EQ(found.chroma_pattern, chroma);
            }
        }
    }
    for (int value = -255; value <= 255; ++value) {
        begin();
        put_luma_pattern(bits_, value & 15);
        put_dc_difference(bits_, true, value);
        put_dc_difference(bits_, false, value);
        put_vector_difference(bits_, 1, value / 8);
        put_vector_difference(bits_, 4, value);
        BitReader bits = written();
        EXPECT_EQ(read_luma_pattern(bits), value & 15);
        EXPECT_EQ(read_dc_difference(bits, true), value);
        EXPECT_EQ(read_dc_difference(bits, false), value);
        EXPECT_EQ(read_vector_difference(bits, 1), value / 8);
        EXPECT_EQ(read_vector_difference(bits, 4), value);
    }
}

}  // namespace
}  // namespace zn::mpeg4
