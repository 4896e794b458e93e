#include "gui/controls/buttons/multi_button.h"
#include "gui/controls/signs/label.h"
#include "gui/controls/signs/picture.h"
#include "gui/controls/signs/prgs_ctrl.h"
#include "gui/engine/drawings/img_list.h"
#include "tests/controls/gallery_fixture.h"

namespace zn {
namespace {

using Buttons = GalleryTest;
using Signs = GalleryTest;

TEST_F(Buttons, ClickOnlyWhenReleasedOverThemAndShowEachLook) {
    const POINT face{10, 16};
    EXPECT_EQ(user.pixel("IDC_OK", face), look::kAccent);
    EXPECT_EQ(user.pixel("IDC_OK", {0, 0}), look::kPanel) << "the card shows at its corner";
    EXPECT_EQ(user.pixel("IDC_OK_OFF", face), look::kRaised);
    user.move("IDC_OK");
    EXPECT_EQ(user.pixel("IDC_OK", face), look::kAccentHover);
    user.press("IDC_OK");
    EXPECT_EQ(user.pixel("IDC_OK", face), look::kAccentDown);
    user.release();
    EXPECT_EQ(heard(), "IDC_OK 2, IDC_OK 0");

    user.press("IDC_CANCEL", POINT{1, 5});
    user.move("IDC_CANCEL", POINT{-3, 5});
    user.release();
    EXPECT_EQ(heard(), "IDC_CANCEL 2");

    user.click("IDC_MORE");
    EXPECT_EQ(heard(), "IDC_MORE 2") << "a drop-down button";

    the<Button>(u"IDC_SETUP").EnableButton(0);
    user.click("IDC_SETUP");
    EXPECT_EQ(heard(), "");
}

TEST_F(Buttons, CheckBoxRunsThroughItsStatesByMouseAndSpace) {
    user.click("IDC_SOUND");
    EXPECT_EQ(user.describe("IDC_SOUND"), "");
    user.key("Space");
    EXPECT_EQ(user.describe("IDC_SOUND"), "checked");
    EXPECT_EQ(heard(), "IDC_SOUND 2, IDC_SOUND 0, IDC_SOUND 2, IDC_SOUND 0");
    user.double_click("IDC_SOUND", POINT{5, 5});
    EXPECT_EQ(user.describe("IDC_SOUND"), "checked") << "both clicks count";

    Button& mixed = the<Button>(u"IDC_MIXED");
    mixed.SetCheck(7);
    EXPECT_EQ(mixed.GetCheck(), 3u);
    user.click("IDC_MIXED");
    EXPECT_EQ(mixed.GetCheck(), 1u);
}

TEST_F(Buttons, OneOfAGroupStaysDown) {
    Button& first = the<Button>(u"IDC_DIV_01");
    EXPECT_EQ(first.GetGroupCheck(), -1);
    user.click("IDC_DIV_16");
    first.SetCheck(1);
    user.click("IDC_DIV_04");
    EXPECT_EQ(first.GetGroupCheck(), 1);
    EXPECT_EQ(user.describe("IDC_DIV_16"), "");

    user.click("IDC_STOP");
    user.key("Space");
    EXPECT_EQ(user.describe("IDC_STOP"), "checked");
    EXPECT_EQ(user.describe("IDC_OVERWRITE"), "");
}

TEST_F(Buttons, DragBeginsAtTenPixelsAndItsOwnerMayEndThePress) {
    int drags = 0;
    the<Button>(u"IDC_OK").SetData(77);
    gallery().listener = [&](const NMHDR& header) {
        drags +=
            header.code == kButtonDragged && reinterpret_cast<const NMCTRL&>(header).data == 77;
        return 1;
    };
    user.press("IDC_OK", POINT{10, 10});
    user.move("IDC_OK", POINT{19, 10});
    EXPECT_EQ(drags, 0);
    user.move("IDC_OK", POINT{20, 10});
    user.move("IDC_OK", POINT{40, 10});
    EXPECT_EQ(drags, 1);
    heard();
    user.release();
    EXPECT_EQ(heard(), "");
}

TEST_F(Buttons, PartsOfAMultiButtonAreScaledWithItsPicture) {
    user.click("IDC_PAD", POINT{40, 20});
    user.click("IDC_PAD", POINT{3, 30});  // beside the triangle
    user.click("IDC_PAD", POINT{75, 75});
    EXPECT_EQ(heard(), "IDC_PAD_UP 2, IDC_PAD_UP 0, IDC_PAD_DOWN 2, IDC_PAD_DOWN 0");
    the<MultiButton>(u"IDC_PAD").EnableButton(Id(u"IDC_PAD_UP"), 0);
    user.click("IDC_PAD", POINT{40, 20});
    EXPECT_EQ(heard(), "");
}

TEST_F(Signs, TellDoubleClicksAndShowTheirState) {
    user.double_click("IDC_CUT");
    user.double_click("IDC_PATCH");
    EXPECT_EQ(heard(), "IDC_CUT -99 0, IDC_PATCH -99 0");

    const POINT cog{16, 10};
    EXPECT_EQ(user.pixel("IDC_LAMP", cog), look::kMuted);
    the<Picture>(u"IDC_LAMP").SetState(1);
    EXPECT_EQ(user.pixel("IDC_LAMP", cog), look::kAccent);

    ImgList frames;
    EXPECT_FALSE(the<Picture>(u"IDC_LAMP").StartAnimation(10));
    ASSERT_TRUE(LoadImgList(u"IDIL_REC_TYPES", &frames));
    the<Picture>(u"IDC_LAMP").SetImgList(&frames);
    EXPECT_TRUE(the<Picture>(u"IDC_LAMP").StartAnimation(10));
    user.wait_until("a later frame", [&] { return user.describe("IDC_LAMP") != "frame 0"; });
    the<Picture>(u"IDC_LAMP").SetImgList(nullptr);
}

TEST_F(Signs, ProgressIsClampedToItsRange) {
    const struct {
        int lower, upper, position;
        const char* shown;
    } kCases[] = {{0, 1000, 259, "25%"},
                  {10, 20, 99, "100%"},
                  {5, 5, 5, "0%"},
                  {INT32_MIN, INT32_MAX, 1, "50%"}};
    for (const auto& [lower, upper, position, shown] : kCases) {
        the<PrgsCtrl>(u"IDC_PROGRESS").SetRange(lower, upper);
        the<PrgsCtrl>(u"IDC_PROGRESS").SetPos(position);
        EXPECT_EQ(user.describe("IDC_PROGRESS"), shown);
    }
    EXPECT_EQ(user.pixel("IDC_PROGRESS", {100, 3}), look::kAccent);
    EXPECT_EQ(user.pixel("IDC_PROGRESS", {130, 3}), look::kHover);
}

}  // namespace
}  // namespace zn
