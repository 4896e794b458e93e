#include "gui/engine/core/test_windows.h"
#include "gui/engine/drawings/caches.h"
#include "gui/engine/drawings/img_list.h"
#include "platform/desktop/menus/menu.h"
#include "platform/drawing/classes/image_list.h"
#include "platform/drawing/module/module.h"
#include "platform/testing/sheet.h"
#include "platform/testing/test_aid.h"

namespace zntest {
namespace {

using Loaders = WithWindows;
using Text = std::u16string;

TEST_F(Loaders, TheFramesOfAStripBecomeTheStatesOfItsWindow) {
    open();
    const DrawingUse button = use_drawing(MakeDrawing(u"IDB_MAIN_BTN", kDrawOwn, kCtrlButton));
    const std::pair<uint32_t, COLORREF> states[] = {{IDDRI_BTN, look::kAccent},
                                                    {IDDRI_BTN_PRESSED, look::kAccentDown},
                                                    {IDDRI_BTN_DISABLED, look::kRaised},
                                                    {IDDRI_BTN_HOVER, look::kAccentHover}};
    for (const auto& [key, colour] : states) {
        Sheet sheet(120, 32);
        button->Draw(key, sheet, sheet.picture->bounds());
        for (int x = 0; x < 120; ++x) ASSERT_EQ(sheet.at(x, 16), colour) << key << " at " << x;
    }
    const auto items = [](const char16_t* name, uint32_t window_type) {
        return use_drawing(MakeDrawing(name, kDrawOwn, window_type))->GetCount();
    };
    EXPECT_EQ(items(u"IDB_CHECK", kCtrlCheck), 12u);
    EXPECT_EQ(items(u"IDB_CHECK", kCtrlPicture), 12u);
    EXPECT_EQ(items(u"IDB_CHECK", kCtrlButton), 4u);
    EXPECT_EQ(items(u"IDB_CHECK", kWndPanel), 1u);
}

TEST_F(Loaders, WindowsShareADrawingAndRefuseASecondOfItsType) {
    open();
    EXPECT_TRUE(frame.LoadDrawing(u"IDDR_TOOLTIP", kDrawToolTip));
    EXPECT_TRUE(panel->LoadDrawing(u"IDDR_TOOLTIP", kDrawToolTip));
    EXPECT_TRUE(panel->LoadDrawing(u"IDDR_TOOLTIP", kDrawBorder));
    EXPECT_FALSE(panel->LoadDrawing(u"IDDR_SCROLL", kDrawToolTip));
    EXPECT_EQ(panel->GetDrawing(kDrawToolTip), frame.GetDrawing(kDrawToolTip));

    const DrawingUse of_a_popup = use_drawing(frame.GetDrawing(kDrawToolTip));
    frame.DestroyWindow();
    EXPECT_EQ(of_a_popup->GetColor(IDDRI_TTP_TCOLOR), look::kText);
}

TEST_F(Loaders, LoadsTextsMenusAndImageLists) {
    open(
        uR"(<menu_table id="M"><menu id="IDM_A"><menu_item id="IDC_YES" name="IDS_OK"/>
        <menu_item id="NAMELESS"/><menu_item id="LINE" name="-------"/>
        <menu_item id="MORE" name="More"><menu_item id="IDC_NO" name="No"/></menu_item>
        </menu></menu_table>)");
    const Text long_id(300, u'x');
    Text text;
    EXPECT_EQ(Text(LoadStringW(u"IDS_OK, more")), u"OK");
    EXPECT_EQ(LoadStringW((long_id + u",y").c_str()), long_id);
    EXPECT_EQ(LoadStringW(u""), nullptr);
    EXPECT_TRUE(LoadStringW(u"IDS_OK, more", &text));
    EXPECT_EQ(text, u"OK more");

    const CMenu menu(LoadMenuW(u"IDM_A"));
    ASSERT_EQ(menu.GetMenuItemCount(), 3);
    EXPECT_EQ(menu.GetMenuItemID(0), Id(u"IDC_YES"));
    EXPECT_EQ(menu.GetMenuItemID(1), 0u);
    EXPECT_EQ(menu.GetSubMenu(2)->GetMenuItemID(0), Id(u"IDC_NO"));

    ImgList own;
    CImageList native;
    ASSERT_TRUE(LoadImgList(u"IDIL_REC_TYPES", &own) && LoadImgList(u"IDIL_REC_TYPES", &native));
    EXPECT_EQ(native.GetImageCount(), own.GetCount());
    Sheet one(24, 24), other(24, 24);
    const POINT corner{};
    own.DrawImg(one, 2, &corner);
    native.Draw(&other, 2, corner);
    EXPECT_NE(one.ink(), RECT{});
    EXPECT_EQ(one.rows(), other.rows());
}

const Part without_skin("without_skin", [](Channel&) {
    return run_beside_pictures([] {
        return SkinEngine::LoadSkin(u"res\\gone.xml", u"IDFR_MAIN") ? 1 : !tell_unread_skin_files();
    });
});

TEST(UnreadFiles, AreNamedInABoxThatNeedsNoSkin) {
    Driver program("/proc/self/exe", {"--part=without_skin"});
    program.wait_text("active", "res\\gone.xml");
    program.key("Enter");
    EXPECT_EQ(program.wait_for_end(), 0);
}

}  // namespace
}  // namespace zntest
