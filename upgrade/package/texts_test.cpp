#include "upgrade/package/texts.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

TEST(Texts, NameTheUnitAndTheHalfOfTheDay) {
    std::u16string text;
    for (const auto& [bytes, size] : {std::pair(0ull, u"0.0 KB"),
                                      {102'400, u"100.0 KB"},
                                      {1'048'576, u"1.0 MB"},
                                      {300ull << 30, u"0.3 TB"}}) {
        FileSizeToString(bytes, text);
        EXPECT_EQ(text, size);
        NetSpeedToString(bytes, text);
        EXPECT_EQ(text, std::u16string(size) + u"/s");
    }
    SystemTimeToString({2007, 9, 0, 30, 13, 5, 9, 0}, text);
    EXPECT_EQ(text, u"2007-09-30 SUN 01:05:09 PM");
    SystemTimeToString({2007, 9, 9, 30, 12, 30, 0, 0}, text);
    EXPECT_EQ(text, u"2007-09-30  00:30:00 AM");
}

}  // namespace
}  // namespace zn
