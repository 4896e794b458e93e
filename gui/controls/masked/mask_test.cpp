#include "gui/controls/masked/mask.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

TEST(Mask, SplitsATextIntoItsFields) {
    const struct {
        const char16_t *mask, *text;
        std::vector<std::u16string> fields;
    } cases[] = {
        {u"###.###.###.###", u"1..3.4", {u"1", u"", u"3", u"4"}},
        {u"###.###.###.###", u"1.2", {u"1"}},
        {u"## -- ##", u"12 ", {u"12", u""}},
        {u"(##) ##", u"(12) 34", {u"12", u"34"}},
        {u"####", u"12", {u"12"}},
        {u"--", u"--", {}},
    };
    for (const auto& [mask, text, fields] : cases)
        EXPECT_EQ(field_texts(cut_mask(mask, u'#'), text), fields);
}

}  // namespace
}  // namespace zn
