#include <gtest/gtest.h>

#include <climits>

#include "platform/text/format.h"
#include "platform/text/login_text.h"
#include "platform/text/scan.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

TEST(Format, FollowsTheSuitesPatterns) {
    const char16_t* const none = nullptr;
    EXPECT_EQ(format(u"%s %hs %c", u"wide", "n\xC3\xA4rrow", u'x'), u"wide n\u00E4rrow x");
    EXPECT_EQ(format(u"%I64d %ld %u", LLONG_MIN, 5'000'000'000, -1),
              u"-9223372036854775808 705032704 4294967295");
    EXPECT_EQ(format(u"%08X|%-5d|%+d|%5.2f|%.3d", 0xBEEF, 42, 7, 3.14159, 5),
              u"0000BEEF|42   |+7| 3.14|005");
    EXPECT_EQ(format("%02hhx %hu %#x", static_cast<signed char>(-1), 70000, 255), "ff 4464 0xff");
    EXPECT_EQ(format(u"%*d%%", 4, 12), u"  12%");
    EXPECT_EQ(format(u"%s", none), u"(null)");
    const char16_t open[] = {u'a', u'b'};  // not terminated
    EXPECT_EQ(format(u"%.2s", static_cast<const char16_t*>(open)), u"ab");
}

TEST(Format, WrongArgumentsPrintWrongTextAndNothingWorse) {
    EXPECT_EQ(format(u"%s %d %f", 12, u"text", 3), u"12 0 3.000000");
    EXPECT_EQ(format(u"%d %s.", 1), u"1 .");
    EXPECT_EQ(format(u"100%"), u"100");
}

TEST(Format, RealsLookLikeThoseOfTheStandardLibrary) {
    for (const double value : {0.0, -1.5, 1e300, 123456789.0, 0.0001234, 1e-9}) {
        for (const char* pattern : {"%f", "%g", "%e", "%.0f", "%012.3f", "%-12.3gx"}) {
            char expected[400];
            snprintf(expected, sizeof expected, pattern, value);
            EXPECT_EQ(format(pattern, value), expected) << pattern;
        }
    }
}

TEST(Scan, ReadsFieldsAndStopsAtTheFirstThatDoesNotFit) {
    int year = 0, month = 0;
    uint8_t low = 0;
    std::u16string name;
    char16_t few[4];
    EXPECT_EQ(scan(u"znsvr_2007_10.log", u"znsvr_%04d_%02d.log", &year, &month), 2);
    EXPECT_EQ(year * 100 + month, 200710);
    EXPECT_EQ(scan(u"name=a b;300", u"name=%[^;];%d", &name, &low), 2);
    EXPECT_EQ(name, u"a b");
    EXPECT_EQ(low, 44);
    EXPECT_EQ(scan(u"overlong", u"%s", &few), 1);
    EXPECT_EQ(std::u16string(few), u"ove");
    char bytes[4];
    EXPECT_EQ(scan("aa\xC3\xA4", "%s", &bytes), 1);
    EXPECT_STREQ(bytes, "aa");
    EXPECT_EQ(scan(u"", u"%d", &year), -1);
    EXPECT_EQ(scan(u"x", u"%d", &year), 0);
    uint64_t big = 0;
    double real = 0;
    EXPECT_EQ(scan("FFFFFFFFFFFFFFFF -2.5e1", "%I64x %lf", &big, &real), 2);
    EXPECT_EQ(big, ULLONG_MAX);
    EXPECT_EQ(real, -25.0);
}

TEST(Login, EscapesOnlyInTheLoginWhatWouldEndTheHost) {
    const std::pair<const char*, const char*> cases[] = {
        {"rtsp://ann:a#b/c?d@cam/live", "rtsp://ann:a%23b%2Fc%3Fd@cam/live"},
        {"ann:a/b@cam/live", "ann:a%2Fb@cam/live"},
        {"http://ann:p@s#s@cam", "http://ann:p@s%23s@cam"},
        {"http://ann:2580#@cam", "http://ann:2580%23@cam"},
        {"http://ann:123456/@cam", "http://ann:123456%2F@cam"},
        {"http://ann:a%23b@cam/?to=a@b", "http://ann:a%23b@cam/?to=a@b"},
        {"http://cam/?to=a@b", "http://cam/?to=a@b"},
        {"http://cam:80/?to=a@b", "http://cam:80/?to=a@b"},
        {"http://[fe80::1]/?to=a@b", "http://[fe80::1]/?to=a@b"},
        {"http://[fe80::1]:80/?to=a@b", "http://[fe80::1]:80/?to=a@b"},
        {"rtsp://cam/a#b?c", "rtsp://cam/a#b?c"},
    };
    for (const auto& [written, escaped] : cases) EXPECT_EQ(with_escaped_login(written), escaped);
}

TEST(Utf, BrokenTextBecomesReplacementsAndCutsFallBetweenCharacters) {
    EXPECT_EQ(to_utf16("a\xE2\x82\xAC\xF0\x9F\x98\x80"), u"a\u20AC\U0001F600");
    EXPECT_EQ(to_utf8(u"a\u20AC\U0001F600"), "a\xE2\x82\xAC\xF0\x9F\x98\x80");
    EXPECT_EQ(to_utf16("\xC0\x80\xE2\x82"), u"\uFFFD\uFFFD\uFFFD\uFFFD");
    EXPECT_EQ(to_utf8(std::u16string(1, 0xD800) + u"x"), "\xEF\xBF\xBDx");
    EXPECT_EQ(cut_utf8("a\xE2\x82\xAC", 3), "a");
}

}  // namespace
}  // namespace platform
