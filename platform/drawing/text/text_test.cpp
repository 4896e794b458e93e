#include <gtest/gtest.h>

#include <thread>

#include "platform/testing/sheet.h"

namespace platform {
namespace {

using namespace zntest;

CSize measured(HDC dc, const char16_t* text, int width, uint32_t format) {
    CRect rect(5, 7, 5 + width, 7);
    DrawText(dc, text, -1, &rect, format | DT_CALCRECT);
    EXPECT_EQ(rect.TopLeft(), CPoint(5, 7));
    return rect.Size();
}

TEST(Text, TakesTheRoomThatItMeasures) {
    Sheet sheet(1, 1);
    const int line = font_metrics(nullptr).tmHeight;
    const auto width = [](const char16_t* text) { return text_width(nullptr, text); };
    EXPECT_EQ(line, 16);
    const char16_t hebrew[] = u"\u05D0\u2026";  // from right to left
    const struct {
        const char16_t* text;
        int room;
        uint32_t format;
        CSize size;
    } cases[] = {
        {u"", 0, 0, {0, line}},
        {u"a\r\nGate\n\nb\n", 0, 0, {width(u"Gate"), 4 * line}},
        {u"a\nb", 0, DT_SINGLELINE, {width(u"a b"), line}},
        {u"&Save && go", 0, 0, {width(u"Save & go"), line}},
        {u"&Save", 0, DT_NOPREFIX, {width(u"&Save"), line}},
        {u"Back door  open", width(u"Back door"), DT_WORDBREAK, {width(u"Back door"), 2 * line}},
        {u"Ww", 1, DT_WORDBREAK, {width(u"W"), 2 * line}},
        {u"a\tb", 0, DT_EXPANDTABS, {8 * font_metrics(nullptr).tmAveCharWidth + width(u"b"), line}},
        {u"Loading bay", width(u"Load\u2026") + 1, DT_END_ELLIPSIS, {width(u"Load\u2026"), line}},
        {u"\u05D0\u05D1\u05D2", width(hebrew) + 1, DT_END_ELLIPSIS, {width(hebrew), line}},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(measured(sheet, one.text, one.room, one.format), one.size) << &one - cases;
    }
}

TEST(Text, StandsWhereItIsAlignedAndStaysInside) {
    const auto ink = [](std::u16string_view text, uint32_t format) {
        Sheet sheet(140, 60);
        DrawText(sheet, text, {20, 10, 120, 50}, format);
        return CRect(sheet.ink());
    };
    const CRect plain = ink(u"HH", 0);
    const POINT spare{100 - text_width(nullptr, u"HH"), 40 - font_metrics(nullptr).tmHeight};
    EXPECT_NEAR(plain.Height(), 10, 1);
    EXPECT_EQ(ink(u"HH", DT_RIGHT | DT_BOTTOM | DT_SINGLELINE), moved(plain, spare));
    EXPECT_EQ(ink(u"HH", DT_CENTER | DT_VCENTER | DT_SINGLELINE),
              moved(plain, {spare.x / 2, spare.y / 2}));
    EXPECT_EQ(ink(u"HH", DT_VCENTER), plain);
    const CRect endless = ink(std::u16string(50'000, u'_'), DT_RIGHT);
    EXPECT_EQ(endless.left, 20);
    EXPECT_NEAR(endless.right, 120, 1);
}

TEST(Text, FindsFacesAndWeightsByName) {
    const auto width = [](const char16_t* face, int weight) {
        CFont font;
        font.Attach(create_font(face, 40, weight));
        return text_width(font, u"Main street shop");
    };
    EXPECT_EQ(width(u"Arial", FW_NORMAL), width(u"Inter", FW_NORMAL));
    EXPECT_EQ(width(u"No such face", FW_NORMAL), width(u"Inter", FW_NORMAL));
    EXPECT_GT(width(u"Inter Medium", FW_NORMAL), width(u"Inter", FW_NORMAL));
    EXPECT_GT(width(u"Inter", FW_BOLD), width(u"Inter Medium", FW_NORMAL));

    Sheet sheet(200, 40);
    draw_symbol(sheet, {10, 10, 30, 30}, u"stop", 24, kRed);
    EXPECT_EQ(sheet.ink(), (RECT{14, 14, 26, 26}));
}

TEST(Text, ACaretNeverStandsInsideACharacter) {
    std::vector<int> places;
    for (const CaretStop& stop : caret_stops(nullptr, u"e\u0301\U0001F600x"))
        places.push_back(stop.index);
    EXPECT_EQ(places, (std::vector{0, 2, 4, 5}));
}

TEST(Text, ManyThreadsDrawAtOnce) {
    const auto stamp = [] {
        Sheet sheet(80, 16);
        for (char16_t letter = u'!'; letter < u'\u0200'; ++letter) {
            fill_rect(sheet, {0, 0, 80, 16}, kWhite);
            TextOut(sheet, 0, 0, std::u16string(u"Camera ") + letter);
        }
        return sheet.rows();
    };
    std::string rows[4];
    {
        std::vector<std::jthread> threads;
        for (std::string& own : rows) threads.emplace_back([&] { own = stamp(); });
    }
    for (const std::string& own : rows) EXPECT_EQ(own, stamp());
}

}  // namespace
}  // namespace platform
