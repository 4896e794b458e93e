#include "common/ids/version.h"

#include <gtest/gtest.h>

#include <string>

namespace zn {
namespace {

TEST(Version, FinalBuildsAreTheNewest) {
    const struct {
        ZNVER a, b;
        int order;
    } cases[] = {
        {{1, 0, 0, 0, 0}, {1, 0, 0, 25, 9}, 1}, {{1, 0, 0, 7, 0}, {1, 0, 0, 8, 0}, -1},
        {{2, 0, 0, 5, 0}, {1, 9, 9, 0, 0}, 1},  {{1, 0, 0, 0, 1}, {1, 0, 0, 0, 2}, -1},
        {{1, 2, 3, 4, 5}, {1, 2, 3, 4, 5}, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(ver_compare(&c.a, &c.b), c.order);
        EXPECT_EQ(ver_compare(&c.b, &c.a), -c.order);
    }
}

TEST(Version, TextsAndDates) {
    ZNVER version;
    char16_t text[55];
    ver_get_kro_zns(&version);
    ver_to_str(&version, text);
    EXPECT_EQ(std::u16string(text), u"1.0.3.0.7093001");
    ver_from_str(&version, u"1..2.3");
    EXPECT_EQ(version, (ZNVER{1, 2, 3, 0, 0}));
    ver_from_date(&version, {2007, 9, 12});
    ZNVERDATE date;
    ver_to_date(&version, date);
    EXPECT_EQ(date.year * 10000 + date.month * 100 + date.day, 20070912);
}

}  // namespace
}  // namespace zn
