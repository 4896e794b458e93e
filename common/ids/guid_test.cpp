#include "common/ids/guid.h"

#include <gtest/gtest.h>

#include <string>

namespace zn {
namespace {

TEST(Guid, TextFormIsReadBack) {
    const ZNGUID id = {0x1A2B3C4D, 0x5E6F, 0x0708, {9, 0xA0, 0xB1, 0xC2, 0xD3, 0xE4, 0xF5, 6}};
    char16_t text[39];
    for (const int braces : {0, 1}) {
        guid_to_str(&id, text, braces);
        ZNGUID read;
        guid_from_str(&read, text, braces);
        EXPECT_TRUE(guid_is_equal(&id, &read));
    }
    EXPECT_EQ(std::u16string(text), u"{1A2B3C4D-5E6F-0708-09A0-B1C2D3E4F506}");

    const ZNGUID null = {};
    guid_to_str(&null, text, 0);
    EXPECT_EQ(std::u16string(text), u"00000000-0000-0000-0000-000000000000");
    ZNGUID read;
    guid_from_str(&read, u"", 1);
    EXPECT_TRUE(guid_is_null(&read));
}

TEST(Guid, ComparesFieldByField) {
    const ZNGUID low = {1, 2, 3, {0, 0, 0, 0, 0, 0, 0, 1}};
    ZNGUID high = low;
    high.Data4[7] = 0xFF;
    EXPECT_EQ(guid_compare(&high, &low), 1);
    EXPECT_EQ(guid_compare(&low, &high), -1);
    high.Data1 = 0;
    EXPECT_EQ(guid_compare(&high, &low), -1);
}

TEST(Guid, NewOnesDiffer) {
    ZNGUID a, b;
    ASSERT_TRUE(guid_gen(&a) && guid_gen(&b));
    EXPECT_FALSE(guid_is_equal(&a, &b));
    EXPECT_FALSE(guid_is_null(&a));
}

}  // namespace
}  // namespace zn
