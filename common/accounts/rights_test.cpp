#include "common/accounts/rights.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

Bitmask256 rights(std::initializer_list<int16_t> numbers) {
    Bitmask256 set;
    for (const int16_t number : numbers) set.SetBit(number, 1);
    return set;
}

TEST(Rights, LieInTheBytesThatFilesHold) {
    EXPECT_EQ(rights({0}).bytes[0], 0x01);
    EXPECT_EQ(rights({64}).bytes[8], 0x01);
    EXPECT_EQ(rights({255}).bytes[31], 0x80);
    EXPECT_EQ(rights({PMS_CAM32}).GetBit(211), 1);
    Bitmask256 all(5);
    all.SetBit(161, 0);
    EXPECT_EQ(all.GetBit(161) + all.GetBit(160), 1);
}

TEST(Rights, JoinAndCompare) {
    EXPECT_TRUE((rights({34}) | rights({51, 180})) == rights({34, 51, 180}));
    EXPECT_TRUE((rights({34}) & rights({51, 180})) == Bitmask256());
    EXPECT_EQ(rights({0}) != rights({}), 1);
    EXPECT_EQ(rights({}) != rights({0}), -1);
    tagBitmask256 record = {};
    Bitmask256::FromStruct(record).SetBit(9, 1);
    EXPECT_EQ(record.bytes[1], 2);
}

}  // namespace
}  // namespace zn
