#include "gui/engine/layout/rule.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

TEST(Rule, PlacesARectangleInItsReference) {
    const std::pair<const char16_t*, RECT> cases[] = {
        {u"0,0,0#,0#", {0, 0, 400, 300}},          {u"*,*,100!,50!", {150, 125, 250, 175}},
        {u"110@,10,100!,20!", {290, 10, 390, 30}}, {u"250%,0,500/,100%", {100, 0, 300, 30}},
        {u"500@,0,500#,5%", {0, 0, 0, 2}},         {u"*,50%!,405!,60", {-2, 50, 403, 60}},
    };
    for (const auto& [text, wanted] : cases) {
        ResRcRule rule;
        ASSERT_TRUE(Str2ResRcRule(text, &rule));
        EXPECT_EQ(RcRuleToRect(rule, {-5, 7, 395, 307}),
                  (RECT{wanted.left - 5, wanted.top + 7, wanted.right - 5, wanted.bottom + 7}));
    }
    EXPECT_EQ(RcRule(RECT{-5, 0, 0, 0}).left.value(), -5);
    EXPECT_EQ(DivideRoundOff(-7, 2), -3);
}

}  // namespace
}  // namespace zn
