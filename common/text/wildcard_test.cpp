#include "common/text/wildcard.h"

#include <gtest/gtest.h>

#include <string>

namespace zn {
namespace {

struct Case {
    const char16_t *pattern, *text;
    bool matches;
    uint32_t flags = 0;
};

TEST(Wildcard, FileNames) {
    const Case cases[] = {
        {u"*.jpg", u"Photo.JPG", true, kMatchIgnoreCase},
        {u"*.jpg", u"Photo.JPG", false},
        {u"*", u".hidden", false, kMatchHiddenDot},
        {u"?hidden", u".hidden", false, kMatchHiddenDot},
        {u".*", u".hidden", true, kMatchHiddenDot},
        {u"*n", u"x.hidden", true, kMatchHiddenDot},
        {u"", u"", true},
        {u"", u"a", false},
        {u"*", u"", true},
        {u"a**", u"ab", true},
        {u"a**", u"a", true},
        {u"a**b", u"ab", false},
        {u"a**b", u"acb", true},
        {u"*?", u"", false},
        {u"*ab*cd", u"xabxcxcd", true},
        {u"*ab*cd", u"xabxcxc", false},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(ptmatch(c.pattern, c.text, c.flags) == 0, c.matches)
            << std::string(c.pattern, c.pattern + std::u16string(c.pattern).size());
    }
}

TEST(Wildcard, Names) {
    const Case cases[] = {
        {u"item", u"item", true},   {u"item", u"Item", false},  {u"item", u"items", false},
        {u"item*", u"item", true},  {u"item*", u"item1", true}, {u"[a-c]x", u"bx", true},
        {u"[a-c]x", u"dx", false},  {u"[!a-c]x", u"dx", true},  {u"[]]", u"]", true},
        {u"[!]]", u"]", false},     {u"a-", u"a-", true},       {u"[-a]", u"-", true},
        {u"[a", u"a", false},       {u"[", u"[", false},        {u"*[0-9]", u"cam12", true},
        {u"*[0-9]", u"cam", false}, {u"a*?", u"a", false},      {u"*a*b", u"xaxbxb", true},
        {u"", u"", true},           {u"", u"a", false},         {u"ab", u"a", false},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(name_match(c.pattern, c.text), c.matches)
            << std::string(c.pattern, c.pattern + std::u16string(c.pattern).size());
    }
    // Trying every '*' at every place would take for ever with this pattern.
    std::u16string stars;
    for (int i = 0; i < 30; ++i) stars += u"*a";
    EXPECT_FALSE(name_match(stars + u"b", std::u16string(2000, 'a')));
}

}  // namespace
}  // namespace zn
