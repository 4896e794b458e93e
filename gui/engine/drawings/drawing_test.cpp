#include <gtest/gtest.h>

#include "gui/engine/drawings/caches.h"
#include "gui/engine/drawings/mem_dc.h"
#include "platform/testing/sheet.h"

namespace zn {
namespace {

using zntest::Sheet;

// An image from rows of r, g, b and #, as a Sheet writes them.
SharedImg image_of(const std::vector<std::string>& rows) {
    const int width = rows[0].size(), stride = (3 * width + 3) / 4 * 4;
    std::vector<uint8_t> pixels(stride * rows.size());
    for (size_t y = 0; y < rows.size(); ++y) {
        for (int x = 0; x < width; ++x) {
            const size_t channel = std::string_view("bgr").find(rows[y][x]);
            if (channel < 3) pixels[(rows.size() - 1 - y) * stride + 3 * x + channel] = 255;
        }
    }
    return SharedImg(LoadImg(pixels.data(), width, rows.size()), DestroyImg);
}

TEST(Drawing, AStateFallsBackToThePlainItemAndAFailedAdderKeepsTheOldOne) {
    Drawing drawing(1, kDrawOwn);
    drawing.AddColor(IDDRI_BTN, zntest::kRed);
    drawing.AddGradation(IDDRI_BTN_ICON_HOVER, 1, 2, 1);
    EXPECT_FALSE(drawing.AddImage(IDDRI_BTN, u"no such file.png"));
    EXPECT_FALSE(drawing.IsExist(IDDRI_BTN_HOVER, 0));
    EXPECT_EQ(drawing.GetColor(IDDRI_BTN_HOVER), zntest::kRed);
    EXPECT_FALSE(drawing.IsExist(IDDRI_BTN_ICON));
    EXPECT_EQ(drawing.GetColor(IDDRI_BTN_ICON_HOVER), 0u);
    EXPECT_FALSE(drawing.SetColor(IDDRI_BTN_ICON_HOVER, 5));
}

TEST(Drawing, AResizableImageKeepsItsEndsAndLeavesOutItsGuides) {
    const struct {
        std::vector<std::string> image;
        RszMarks horz, vert;
        SIZE target;
        const char* painted;
    } cases[] = {
        {{"rr#g#b"}, {3, 5}, {}, {7, 1}, "rrggggb"},
        {{"r", "#", "g", "#", "b"}, {}, {2, 4}, {1, 4}, "r g g b"},
        {{"r#g#bb#g#rrr"}, {2, 4, 7, 9}, {}, {13, 1}, "rgggbbggggrrr"},
        {{"r#g#b", "#####", "g#r#g", "#####", "b#g#r"},
         {2, 4},
         {2, 4},
         {4, 4},
         "rggb grrg grrg bggr"},
        {{"rr"}, {1}, {}, {4, 1}, "rrrr"},
    };
    for (const auto& c : cases) {
        const SharedImg image = image_of(c.image);
        Drawing drawing(1, kDrawOwn);
        ASSERT_TRUE(drawing.AddRszImage(1, image.get(), nullptr, c.horz, c.vert));
        Sheet sheet(c.target.cx, c.target.cy);
        drawing.Draw(1, sheet, sheet.picture->bounds());
        EXPECT_EQ(sheet.rows(), c.painted);
    }
    Drawing drawing(1, kDrawOwn);
    drawing.Add(1, make_rsz_image_item(image_of({"rrrr#gg#b"}), nullptr, {5, 8}, {}));
    EXPECT_EQ(drawing.GetWidth(1, 0, 0), 4);
    EXPECT_EQ(drawing.GetWidth(1, 4, 0), 2);
    EXPECT_EQ(drawing.GetWidth(1, -1, 0), 0);
}

TEST(DrawingLib, ADrawingGoesWithItsLastUserAndANamesakeDoesNotTakeItsPlace) {
    DrawingUse first = use_drawing(new Drawing(7, kDrawOwn)), second = use_drawing(first.get());
    use_drawing(new Drawing(7, kDrawBorder));
    first.reset();
    EXPECT_EQ(drawing_lib().GetDrawing(7), second.get());
    second.reset();
    EXPECT_EQ(drawing_lib().GetDrawing(7), nullptr);
}

TEST(MemDC, HasTheTargetsCoordinatesAndShowsNothingBeforeItsEnd) {
    Sheet sheet(4, 2);
    {
        MemDC hidden(&sheet, CRect(1, 1, 4, 2));
        fill_rect(hidden, {0, 0, 3, 2}, zntest::kRed);
        hidden.SetViewportOrg(1, 0);
        EXPECT_EQ(sheet.rows(), ".... ....");
    }
    EXPECT_EQ(sheet.rows(), ".... .rr#");
}

}  // namespace
}  // namespace zn
