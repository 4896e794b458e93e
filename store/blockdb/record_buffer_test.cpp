#include "store/blockdb/record_buffer.h"

#include <gtest/gtest.h>

#include <cstring>

namespace zn {
namespace {

uint32_t word(const BDBRecordBuffer& record, uint32_t offset) {
    uint32_t value;
    memcpy(&value, record.image() + offset, sizeof(value));
    return value;
}

TEST(RecordBuffer, LaysOutTwoFields) {
    BDBRecordBuffer record;
    record.Prepare(1000);
    std::string head(16, 'h'), picture(100, 'p');
    ASSERT_TRUE(record.SetField(0, head.data(), 5));  // a field may be written again
    ASSERT_TRUE(record.SetField(0, head.data(), 16));
    ASSERT_TRUE(record.SetField(1, picture.data(), 100));

    EXPECT_EQ(record.length(), 164u);
    EXPECT_EQ(word(record, 0), 0xA402u);
    EXPECT_EQ(word(record, 36), 48u << 8);
    EXPECT_EQ(word(record, 40), (64u << 8) + 1);
    EXPECT_EQ(word(record, 44), 164u << 8);
    EXPECT_EQ(memcmp(record.image() + 48, (head + picture).data(), 116), 0);
}

TEST(RecordBuffer, TakesOnlyRecordsThatHoldTogether) {
    BDBRecordBuffer source;
    source.Prepare(0);
    source.SetField(0, "head", 4);
    source.SetField(1, "data", 4);
    std::vector<uint8_t> good(source.image(), source.image() + source.length());

    BDBRecordBuffer record;
    ASSERT_TRUE(record.Take(good.data(), good.size()));
    // Number of fields, length, start of the first field, start of the second, end of the second.
    for (size_t offset : {0, 1, 37, 41, 45}) {
        std::vector<uint8_t> bad = good;
        bad[offset] ^= 0xFF;
        EXPECT_FALSE(record.Take(bad.data(), bad.size())) << offset;
    }
    uint32_t length = 0;
    const uint8_t* data = std::as_const(record).Field(1, &length);
    EXPECT_EQ(std::string(data, data + length), "data");
}

TEST(RecordBuffer, RefusesWhatNoLengthWordCanHold) {
    BDBRecordBuffer record;
    record.Prepare(0);
    EXPECT_TRUE(record.SetField(1, nullptr, kLargestRecord - 48));
    EXPECT_FALSE(record.SetField(1, nullptr, kLargestRecord - 47));
    EXPECT_TRUE(record.oversized());
}

}  // namespace
}  // namespace zn
