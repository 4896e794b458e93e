#include <gtest/gtest.h>

#include "common/drawing/icons.h"
#include "common/drawing/images.h"
#include "common/drawing/shapes.h"
#include "common/drawing/strings.h"
#include "common/files/bitmap_file.h"
#include "platform/drawing/screen_dc.h"
#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "platform/testing/sheet.h"

namespace zn {
namespace {

using namespace platform;
using namespace zntest;

using OwnedImage = std::unique_ptr<Image, void (*)(HIMG)>;
OwnedImage owned(HIMG image) { return {image, DestroyImg}; }

// Red and green above blue and a transparent pixel.
std::string four_pixels() {
    Picture picture(2, 2, 0);
    picture.row(0)[0] = pixel_of(kRed);
    picture.row(0)[1] = pixel_of(kGreen);
    picture.row(1)[0] = pixel_of(kBlue);
    return encode_png(picture);
}

TEST(Images, AreDrawnWholeInPartTiledAndTurned) {
    const std::string file = four_pixels();
    const auto image = owned(LoadImg(file.data(), file.size()));
    const HIMG img = image.get();
    EXPECT_EQ(GetImgFlag(img), 0x86u);
    const POINT at{1, 1}, from{1, 0};
    const RECT all{0, 0, 3, 3}, corner{0, 1, 1, 2}, beyond{1, 0, 9, 1}, none{};
    const struct {
        std::function<void(HDC)> draw;
        const char* rows;
    } cases[] = {
        {[&](HDC dc) { DrawImage(dc, &at, img, -1); }, "... .rg .b."},
        {[&](HDC dc) { DrawImage(dc, &at, img, &none, 300); }, "... .rg .b."},
        {[&](HDC dc) { DrawImage(dc, &at, img, 128); }, "... .?? .?."},
        {[&](HDC dc) { DrawImage(dc, &at, img, 0); }, "... ... ..."},
        {[&](HDC dc) { DrawImage(dc, &at, img, &from, -1); }, "... .g. ..."},
        {[&](HDC dc) { DrawImage(dc, &at, img, &beyond, -1); }, "... .g. ..."},
        {[&](HDC dc) { DrawImage(dc, &all, img, &corner, -1); }, "bbb bbb bbb"},
        {[&](HDC dc) { DrawPattern(dc, CRect(-1, 0, 3, 3), img, nullptr, -1); }, "grg .b. grg"},
        {[&](HDC dc) { DrawAngleImage(dc, &at, img, 450, -1); }, "g.. rb. ..."},
    };
    for (const auto& one : cases) {
        Sheet sheet(3, 3);
        one.draw(sheet);
        EXPECT_EQ(sheet.rows(), one.rows) << &one - cases;
    }
    EXPECT_FALSE(CloneImg(img, &beyond));
    EXPECT_FALSE(LoadImg(file.data(), file.size() / 3));
    EXPECT_FALSE(LoadImg(u"no such file.png"));
}

TEST(Images, KeepTheirPixelsThroughBitmapsAndFiles) {
    // Blue below red: the lowest row comes first. A byte pads each row.
    const uint8_t rows[8] = {255, 0, 0, 0, 0, 0, 255, 0};
    Sheet sheet(1, 2);
    CBitmap bitmap;
    ASSERT_TRUE(bitmap.Attach(CreateBitmapHandle(sheet, rows, 1, 2)));
    BITMAPINFO info;
    uint8_t back[8];
    Fill_Rgb24_BitmapInfo(&info, 1, 2);
    ASSERT_TRUE(GetRgb24FromBitmapHandle(sheet, bitmap, &info, back));
    EXPECT_EQ(memcmp(rows, back, sizeof rows), 0);

    const POINT origin{};
    ASSERT_TRUE(WriteBitmapFile(u"a.bmp", &info, bitmap, sheet));
    DrawImage(sheet, &origin, owned(LoadImg(u"a.bmp")).get());
    EXPECT_EQ(sheet.rows(), "r b");
    ASSERT_TRUE(WriteBitmapFile(u"b.bmp", sheet, CRect(0, 1, 1, 2)));
    DrawImage(sheet, &origin, owned(LoadImg(u"b.bmp")).get());
    EXPECT_EQ(sheet.rows(), "b b");
    DrawImage(sheet, &origin, owned(LoadImg(u"a.bmp")).get());
    ASSERT_TRUE(WriteBitmapFile(u"b.bmp", sheet, CRect(0, 0, 1, 2)));
    EXPECT_FALSE(WriteBitmapFile(u"no folder\\b.bmp", sheet, CRect(0, 0, 1, 2)));

    const auto image = owned(LoadImg(u"b.bmp"));
    Param lock;
    uint8_t* pixels;
    ASSERT_TRUE(LockImgData(image.get(), &lock, &pixels));
    std::swap(pixels[1], pixels[2]);
    EXPECT_TRUE(UnlockImgData(image.get(), lock));
    DrawImage(sheet, &origin, image.get());
    EXPECT_EQ(sheet.rows(), "g b");
}

TEST(Icons, ComeFromIconAndCursorFiles) {
    const std::string png = four_pixels();
    const char size = static_cast<char>(png.size());
    std::string file =
        std::string{0, 0, 1, 0, 1, 0, 2, 2, 0, 0, 0, 0, 1, 0, size, 0, 0, 0, 22, 0, 0, 0} + png;
    replace_file(native_path(u"a.ico"), file);
    file[2] = 2;
    replace_file(native_path(u"a.cur"), file);

    const HICON icon = LoadIconW(u"a.ico", 32, 32), cursor = LoadCrs(u"a.cur");
    EXPECT_EQ(GetIconWidth(icon), 32);
    EXPECT_EQ(CSize(GetIconWidth(cursor), GetIconHeight(cursor)), CSize(0, 2));
    Sheet sheet(3, 2);
    const POINT at{1, 0};
    DrawIcon(sheet, &at, cursor);
    EXPECT_EQ(sheet.rows(), ".rg .b.");
    EXPECT_TRUE(DestroyIcon(icon) && DestroyIcon(cursor));
    EXPECT_EQ(GetIconWidth(icon), 0);
}

TEST(Shapes, OutlinesAndBlendsFollowTheirModes) {
    const RECT rect{10, 10, 30, 30};
    for (const auto& [mode, outline] :
         {std::pair{0, RECT{8, 8, 33, 33}}, {1, rect}, {2, {12, 12, 29, 29}}}) {
        Sheet sheet(40, 40);
        DrawBoundRect(sheet, &rect, kWhite, kBlack, 5, mode);
        EXPECT_EQ(sheet.ink(), inflated(outline, 2, 2)) << mode;
    }
    EXPECT_EQ(CalcAlphaColor(0xFF123456, 0xABCDEF, 255), 0x123456u);
    EXPECT_EQ(CalcAlphaColor(0x123456, 0xABCDEF, 0), 0xABCDEFu);

    Sheet sheet(40, 40);
    DrawGradation(sheet, &rect, kRed, kBlue, kGradationRightward, 0, 300);
    EXPECT_EQ(sheet.at(15, 10), sheet.at(15, 29));
    EXPECT_GT(GetRValue(sheet.at(10, 10)), 230);
    EXPECT_EQ(GetGValue(sheet.at(20, 20)), 0);
    DrawGradation(sheet, &rect, kRed, kBlue, kGradationDownward, 0, -1);
    EXPECT_EQ(sheet.at(10, 15), sheet.at(29, 15));

    RECT screen;
    GetDesktopRect(-5000, 10, &screen);
    EXPECT_EQ(screen, (RECT{-1280, 0, 0, 720}));
}

std::shared_ptr<Picture> screen;
std::vector<RECT> drawn;

TEST(Shapes, AWireFrameMovesOverTheScreenAndLeavesNothing) {
    Sheet sheet(100, 100);
    screen = sheet.picture;
    set_screen_dc_maker([] {
        return make_dc({screen, {}, screen->bounds(), [](const RECT& r) { drawn.push_back(r); }});
    });
    const RECT from{10, 10, 20, 20}, to{50, 50, 100, 100};
    DrawWireRects(&from, &to, 0, 10, kBlack, 1);
    set_screen_dc_maker(nullptr);
    ASSERT_EQ(drawn.size(), 4 * 2 * 10u);  // the 10 steps draw and erase 4 sides each
    EXPECT_EQ(drawn.front(), (RECT{10, 10, 20, 11}));
    EXPECT_EQ(drawn.back(), (RECT{46, 91, 92, 92}));
    EXPECT_EQ(sheet.ink(), RECT{});
}

TEST(Strings, MeasureAndAlignByTheirPath) {
    Sheet sheet(1, 1);
    const auto measured = [&](const char16_t* text, unsigned format) {
        CRect rect(0, 0, 100, 100);
        DrawString(sheet, text, 99, &rect, format | DT_CALCRECT);
        return rect;
    };
    const CSize size = sheet.GetTextExtent(u"Gate");
    EXPECT_EQ(measured(u"Gate", kStringShadow), CRect(0, 0, size.cx + 1, size.cy + 1));
    EXPECT_EQ(measured(u"a\nb", DT_VCENTER).Height(), size.cy);
    EXPECT_EQ(measured(u"Gate\nGate", kStringBlock | DT_CENTER | DT_RIGHT | DT_VCENTER),
              CRect({(100 - size.cx) / 2, 50 - size.cy}, {size.cx + 1, 2 * size.cy + 1}));
    EXPECT_EQ(measured(u"The drives are almost full", kStringBlock).Height(), 2 * size.cy + 1);

    Sheet plain(60, 30), edged(60, 30);
    DrawString(plain, u"Gate", 4, CRect(5, 5, 60, 30), 0);
    DrawEdgeText(edged, u"Gates", 4, CRect(5, 5, 60, 30), kBlack, kRed);
    EXPECT_EQ(edged.ink(), inflated(plain.ink(), 1, 1));
    EXPECT_EQ(edged.GetTextColor(), kBlack);
}

}  // namespace
}  // namespace zn
