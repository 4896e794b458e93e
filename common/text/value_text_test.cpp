#include "common/text/value_text.h"

#include <gmock/gmock.h>

namespace zn {
namespace {

using testing::ElementsAre;

// What a list reader makes of a text.
template <class T, class Reader>
std::vector<T> read(Reader reader, const char16_t* text, int count, T otherwise = {}) {
    std::vector<T> values(count);
    EXPECT_EQ(reader(text, values.data(), count, otherwise), text != nullptr);
    return values;
}

TEST(ValueText, ReadsListsOfNumbers) {
    EXPECT_THAT(read<int>(Str2Int, u"1, 2 3", 5, 9), ElementsAre(1, 2, 3, 9, 9));
    EXPECT_THAT(read<int>(Str2Int, nullptr, 2, 9), ElementsAre(9, 9));
    EXPECT_THAT(read<int>(Str2Int, u"4294967295 x -7y", 3, 9), ElementsAre(-1, 0, -7));
    EXPECT_THAT(read<int>(Str2Bool, u"True FALSE 0 no", 4), ElementsAre(1, 0, 0, 1));
    EXPECT_THAT(read<unsigned>(Str2Uint, u"192.168.0.1", 4), ElementsAre(192, 168, 0, 1));
    EXPECT_THAT(read<uint16_t>(Str2Uint16, u"12:30", 2), ElementsAre(12, 30));
    EXPECT_THAT(read<uint32_t>(Str2Uint32, u"4294967295 99999999999999999999 -1", 3),
                ElementsAre(UINT32_MAX, UINT32_MAX, UINT32_MAX));
    EXPECT_THAT(read<int8_t>(Str2Int8, u"300", 1), ElementsAre(44));
    EXPECT_THAT(read<float>(Str2Float, u"-1.5,2e1", 2), ElementsAre(-1.5f, 20.f));
}

TEST(ValueText, ReadsColoursPlacesAndTexts) {
    const COLORREF otherwise = 51 | 34 << 8 | 17 << 16;
    EXPECT_THAT(read<COLORREF>(Str2Color, u"#FF8000 255 128 0 #FFF 10", 4, otherwise),
                ElementsAre(0x000080FF, 0x000080FF, otherwise, 10 | 34 << 8 | 17 << 16));
    EXPECT_THAT(read<RECT>(Str2Rect, u"1 2 3 4 5 6", 2, RECT{0, 0, 100, 100}),
                ElementsAre(RECT{1, 2, 3, 4}, RECT{5, 6, 100, 100}));
    EXPECT_THAT(read<std::u16string>(Str2TStr, u"a||b;c", 4, std::u16string(u"d")),
                ElementsAre(u"a", u"b", u"c", u"d"));
    EXPECT_THAT(read<std::u16string>(Str2TStr, u"a||b;c", 1), ElementsAre(u"a||b;c"));
    char16_t* texts[2];
    Str2Str(u"a", texts, 2, nullptr);
    EXPECT_EQ(std::u16string(texts[0]), u"a");
    EXPECT_EQ(texts[1], nullptr);
    delete[] texts[0];
}

template <class T, size_t N>
void expect_round_trip(int type, const T (&values)[N], const char16_t* expected) {
    std::u16string text;
    ASSERT_EQ(Data2Str(type, text, values, N), 1);
    EXPECT_EQ(text, expected);
    T back[N];
    ASSERT_EQ(Str2Data(type, text.c_str(), back, N, nullptr), 1);
    EXPECT_TRUE(std::equal(values, values + N, back)) << type;
}

TEST(ValueText, WritesWhatItReads) {
    expect_round_trip<int>(kValueBool, {1, 0}, u"true false ");
    expect_round_trip<int8_t>(kValueInt8, {-128, 127}, u"-128 127");
    expect_round_trip<uint8_t>(kValueUint8, {255, 0}, u"255 0");
    expect_round_trip<int16_t>(kValueInt16, {-32768}, u"-32768");
    expect_round_trip<uint16_t>(kValueUint16, {65535, 1}, u"65535 1");
    expect_round_trip<int>(kValueInt, {1, -2, 3}, u"1 -2 3");
    expect_round_trip<uint32_t>(kValueUint32, {UINT32_MAX}, u"4294967295");
    expect_round_trip<int64_t>(kValueInt64, {INT64_MIN}, u"-9223372036854775808");
    expect_round_trip<uint64_t>(kValueUint64, {UINT64_MAX, 1}, u"18446744073709551615 1");
    expect_round_trip<float>(kValueFloat, {1.5f, -0.25f}, u"1.500000 -0.250000");
    expect_round_trip<RECT>(kValueRect, {{1, 2, 3, 4}, {5, 6, 7, 8}}, u"1 2 3 4 5 6 7 8");
    expect_round_trip<POINT>(kValuePoint, {{1, 2}}, u"1 2");
    expect_round_trip<COLORREF>(kValueColor, {0x000080FF}, u"255 128 0");
    expect_round_trip<std::u16string>(kValueString, {u"a", std::u16string(5000, 'x')},
                                      (u"a|" + std::u16string(5000, 'x')).c_str());
    std::u16string kept = u"kept";
    EXPECT_EQ(Data2Str(1013, kept, nullptr, 1), 0);
    EXPECT_EQ(Str2Data(1001, u"1", nullptr, 1, u"1"), 0);
    EXPECT_EQ(kept, u"kept");

    const char16_t* list[] = {u"a", nullptr, u"b"};
    const char16_t** field = list;
    EXPECT_EQ(Data2Str(kValueText, kept, &field, 3), 1);
    EXPECT_EQ(kept, u"a|b");
}

TEST(ValueText, CutsAndTrims) {
    char16_t out[16];
    const auto cut = [&](auto function, auto... where) {
        function(u"hello", out, where...);
        return std::u16string(out);
    };
    EXPECT_EQ(cut(str_left, 99), u"hello");
    EXPECT_EQ(cut(str_right, 2), u"lo");
    EXPECT_EQ(cut(str_mid, 1, 3), u"ell");
    EXPECT_EQ(cut(str_mid, 9, 3), u"");
    char16_t blanks[] = u" \t a\u3000", none[] = u" \t";
    trim_left(blanks);
    trim_right(blanks);
    trim_left(none);
    EXPECT_EQ(std::u16string(blanks) + none, u"a");
    EXPECT_EQ(str_cmpnc(u"File", u"FILE"), 0);
    EXPECT_LT(str_cmp(u"a", u"ab"), 0);
}

}  // namespace
}  // namespace zn
