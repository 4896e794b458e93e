#include "common/text/zn_string.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

ZnStringW changed(const char16_t* text, void (ZnStringW::*change)()) {
    ZnStringW s = text;
    (s.*change)();
    return s;
}

TEST(ZnString, TakesNumbersAsDecimalAndGivesThemBack) {
    ZnStringW s;
    s = 4000000000u;
    EXPECT_EQ(s, u"-294967296");
    EXPECT_EQ(static_cast<unsigned>(s), 4000000000u);
    EXPECT_EQ(ZnStringW(u"-") + 5'000'000'000, u"-5000000000");
    EXPECT_EQ(ZnStringW(u"C:") + '\\' + 5, u"C:\\5");
    s = 1.5f;
    EXPECT_EQ(s, u"1.500000");
    EXPECT_EQ(static_cast<double>(ZnStringW(u"2.25")), 2.25);
    EXPECT_EQ(static_cast<uint16_t>(ZnStringW(u"70000")), 4464);
    EXPECT_EQ(static_cast<unsigned char>(ZnStringW(u"300")), 44);
    EXPECT_EQ(static_cast<int>(ZnStringW(u"12abc")), 12);
    EXPECT_EQ(static_cast<int>(ZnStringW(u"abc")), 0);
    EXPECT_EQ(static_cast<int>(ZnStringA("  -7")), -7);
}

TEST(ZnString, NullTextsChangeNothing) {
    const char16_t* none = nullptr;
    EXPECT_TRUE(ZnStringW(none, 3).empty());
    ZnStringW s = u"kept";
    s = none;
    s.push_back(none);
    EXPECT_EQ(s, u"kept");
    EXPECT_GT(s.compare_nocase(none), 0);
}

TEST(ZnString, TrimsAndFoldsAsTheSuiteExpects) {
    EXPECT_EQ(changed(u" a b ", &ZnStringW::trim), u"ab");
    EXPECT_EQ(changed(u"   ", &ZnStringW::trimleft), u"   ");
    EXPECT_EQ(changed(u"x \t ", &ZnStringW::trimright), u"x \t");
    EXPECT_EQ(changed(u"stra\u00DFe", &ZnStringW::upper), u"STRA\u00DFE");
    EXPECT_EQ(ZnStringW(u"File").compare_nocase(u"FILE"), 0);
    EXPECT_NE(ZnStringW(u"A").compare_nocase(u"\u00E4"), 0);
}

TEST(ZnString, CutsAndFinds) {
    const ZnStringW s = u"hello";
    EXPECT_EQ(s.subleft(2, 0), u"he");
    EXPECT_EQ(s.subright(2, 0), u"lo");
    EXPECT_EQ(s.subright(2, 1), u"ll");
    EXPECT_EQ(s.substr(1, -1), u"ello");
    EXPECT_EQ(s.substr(6) + s.subright(9), u"hello");
    EXPECT_EQ(s.find(u"x"), -1);
    EXPECT_EQ(ZnStringW(u"C:\\a\\b").rfind(u'\\', -1), 4);
    EXPECT_LT(s, u"help");
    EXPECT_EQ(s[0], u'h');
}

TEST(ZnString, FormatsTextsOfAnyLength) {
    ZnStringW s;
    const std::u16string big(5000, u'x');
    EXPECT_EQ(s.format(u"<%s>", big), 5002);
    EXPECT_EQ(s.length(), 5002);
    s = u"a";
    EXPECT_EQ(s.append_format(u"%s%d", s, 12), 3);
    EXPECT_EQ(s, u"aa12");
    int x = 0, y = 0;
    EXPECT_EQ(ZnStringW(u"3, 4").scan(u"%d,%d", &x, &y), 2);
    EXPECT_EQ(x * 10 + y, 34);
}

TEST(ZnString, AssignsAsManyCharactersAsItIsTold) {
    EXPECT_EQ(ZnStringW(u"old").assign(u"text", 0), u"");
    EXPECT_EQ(ZnStringW(u"old").assign(u"text", 2), u"te");
    EXPECT_EQ(ZnStringW(u"old").assign(u"text"), u"text");
}

}  // namespace
}  // namespace zn
