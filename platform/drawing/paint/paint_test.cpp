#include <gtest/gtest.h>

#include "platform/drawing/classes/image_list.h"
#include "platform/testing/sheet.h"

namespace platform {
namespace {

using namespace zntest;

TEST(Paint, ShapesTakeExactlyTheirPixels) {
    const auto line = [](POINT from, POINT to) {
        return [=](Sheet& s) { s.MoveTo(from), s.LineTo(to); };
    };
    const struct {
        std::function<void(Sheet&)> draw;
        const char* rows;
    } cases[] = {
        {line({0, 1}, {3, 1}), ".... ###. .... ...."},
        {line({2, 3}, {2, 0}), ".... ..#. ..#. ..#."},
        {line({3, 0}, {0, 3}), "...# ..#. .#.. ...."},
        {line({-1'000'000, -1'000'000}, {1'000'000, 1'000'000}), "#... .#.. ..#. ...#"},
        {[](Sheet& s) { SelectObject(s, CBrush(kRed)), Rectangle(s, 0, 0, 4, 3); },
         "#### #rr# #### ...."},
        {[](Sheet& s) {
             SelectObject(s, CBrush(kRed)), SelectObject(s, null_pen()), Rectangle(s, 0, 0, 4, 3);
         },
         "rrr. rrr. .... ...."},
        {[](Sheet& s) { Draw3dRect(s, {0, 0, 3, 3}, kRed, kBlue); }, "rrb. r.b. bbb. ...."},
        {[](Sheet& s) { s.DrawFocusRect(CRect(0, 0, 4, 4)); }, "#.#. ...# #... .#.#"},
        {[](Sheet& s) { s.DrawFocusRect(CRect(0, 0, 4, 4)), s.DrawFocusRect(CRect(0, 0, 4, 4)); },
         ".... .... .... ...."},
    };
    for (const auto& one : cases) {
        Sheet sheet(4, 4);
        one.draw(sheet);
        EXPECT_EQ(sheet.rows(), one.rows);
    }
}

TEST(Paint, AWindowsContextStaysInItsPlaceAndTellsWhatItDrew) {
    Sheet sheet(6, 3);
    RECT told{};
    CDC dc;
    dc.Attach(make_dc(
        {sheet.picture, {2, 1}, RECT{1, 1, 9, 9}, [&](const RECT& r) { told = around(told, r); }}));
    {
        const SavedDc saved(dc);
        ExcludeClipRect(dc, 0, 0, 1, 1);
        dc.SetWindowOrg(100, 100);
        RECT box;
        EXPECT_TRUE(dc.GetClipBox(&box));
        EXPECT_EQ(box, (RECT{99, 100, 104, 102}));
        fill_rect(dc, {0, 0, INT32_MAX, INT32_MAX}, kRed);
    }
    EXPECT_EQ(sheet.rows(), "...... .r.rrr .rrrrr");
    EXPECT_EQ(told, (RECT{1, 1, 6, 3}));

    // The window shrinks while another thread still has its context.
    sheet.picture->resize(3, 2);
    fill_rect(dc, {0, 0, 50, 50}, kBlue);
    EXPECT_EQ(sheet.rows(), "... .rb");
}

TEST(Paint, CopiesWorkFromMemoryAndWithinOnePicture) {
    Sheet sheet(4, 3);
    CDC memory;
    CBitmap bitmap;
    ASSERT_TRUE(memory.CreateCompatibleDC(&sheet) && bitmap.CreateCompatibleBitmap(&sheet, 2, 1));
    EXPECT_TRUE(memory.SelectObject(&bitmap));
    memory.SetWindowOrg(10, 10);
    memory.SetPixel(10, 10, kRed);
    sheet.BitBlt(0, 0, 4, 3, &memory, 10, 10);
    EXPECT_EQ(sheet.rows(), "r#.. .... ....");
    sheet.BitBlt(1, 1, 4, 3, &sheet, 0, 0);
    EXPECT_EQ(sheet.rows(), "r#.. .r#. ....");
    EXPECT_TRUE(TransparentBlt(sheet, 2, 2, 2, 1, memory, 10, 10, 2, 1, kBlack));
    EXPECT_FALSE(TransparentBlt(sheet, 0, 2, 3, 1, memory, 10, 10, 3, 1, kBlack));
    EXPECT_EQ(sheet.rows(), "r#.. .r#. ..r.");

    CImageList list;
    list.Create(1, 1);
    EXPECT_EQ(list.Add(&bitmap, kBlack), 0);
    EXPECT_TRUE(list.Draw(&sheet, 0, {3, 0}) && list.Draw(&sheet, 1, {3, 1}));
    EXPECT_FALSE(list.Draw(&sheet, 2, {3, 2}));
    EXPECT_EQ(sheet.rows(), "r#.r .r#. ..r.");
}

TEST(Paint, StretchingNeitherBleedsNorSkips) {
    Picture stripes(64, 2, pixel_of(kRed));
    for (int x = 0; x < 64; ++x) stripes.row(0)[x] = pixel_of(x % 8 < 4 ? kBlack : kWhite);
    Sheet sheet(4, 2);
    draw_picture(sheet, {0, 0, 4, 2}, stripes, {0, 1, 1, 2});
    EXPECT_EQ(sheet.rows(), "rrrr rrrr");
    draw_picture(sheet, {0, 0, 4, 1}, stripes, {0, 0, 64, 1});
    EXPECT_NEAR(GetRValue(sheet.at(1, 0)), 128, 2);
}

TEST(Paint, APlateInANarrowCellKeepsItsSignInShape) {
    Picture plate(40, 20, pixel_of(kRed));
    for (int y = 6; y < 14; ++y) std::fill_n(plate.row(y) + 16, 8, pixel_of(kBlue));
    Sheet sheet(20, 20);
    draw_plate(sheet, {0, 0, 20, 20}, plate);
    for (const POINT p : {POINT{6, 10}, {13, 10}, {10, 6}, {10, 13}})
        EXPECT_EQ(sheet.at(p.x, p.y), kBlue);
    for (const POINT p : {POINT{5, 10}, {14, 10}, {10, 5}, {10, 14}})
        EXPECT_EQ(sheet.at(p.x, p.y), kRed);
}

TEST(Paint, SlicesOfARingMeetAndLeaveItsMiddle) {
    Sheet sheet(41, 41);
    fill_pie(sheet, {0, 0, 41, 41}, 0, 90, kRed, 8);
    fill_pie(sheet, {0, 0, 41, 41}, 90, 225, kBlue, 8);
    EXPECT_EQ(sheet.at(32, 8), kRed);
    EXPECT_EQ(sheet.at(32, 32), kBlue);
    EXPECT_EQ(sheet.at(3, 20), kBlue);
    for (const POINT p : {POINT{14, 4}, {20, 20}, {40, 0}}) EXPECT_EQ(sheet.at(p.x, p.y), kWhite);
}

TEST(Paint, ARegionIsWhatItsOutlineWindsAround) {
    const POINT star[] = {{50, 0}, {80, 100}, {0, 35}, {100, 35}, {20, 100}};
    const POINT square[] = {{0, 0}, {10, 0}, {10, 10}, {0, 10}};
    const HRGN crossed = CreatePolygonRgn(star, 5), plain = CreatePolygonRgn(square, 4);
    EXPECT_TRUE(PtInRegion(crossed, 50, 55));
    EXPECT_FALSE(PtInRegion(crossed, 50, 95));
    EXPECT_TRUE(PtInRegion(plain, 0, 0) && PtInRegion(plain, 9, 9));
    EXPECT_FALSE(PtInRegion(plain, 10, 5) || PtInRegion(plain, 5, 10));
    EXPECT_TRUE(DeleteObject(crossed) && DeleteObject(plain));
    EXPECT_FALSE(PtInRegion(plain, 0, 0) || DeleteObject(plain));
}

}  // namespace
}  // namespace platform
