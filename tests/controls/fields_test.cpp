#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/fields/spin_ctrl.h"
#include "tests/controls/gallery_fixture.h"

namespace zn {
namespace {

using Fields = GalleryTest;

TEST_F(Fields, EditTellsEachKeyAndStillTakesIt) {
    user.click("IDC_EDIT", POINT{-5, 5});  // on its border
    user.key("End");
    user.key("Backspace");
    EXPECT_EQ(heard(), "IDC_EDIT -99 35, IDC_EDIT -99 8, IDC_EDIT 1024, IDC_EDIT 768");
    EXPECT_EQ(user.text("IDC_EDIT"), "Main street sho");

    const POINT ground{200, 5};
    the<Edit>(u"IDC_EDIT").SetFocusColor(look::kText, look::kAccentDim);
    EXPECT_EQ(user.pixel("IDC_EDIT", ground), look::kAccentDim);
    user.key("Tab");
    EXPECT_TRUE(user.focused("IDC_SOUND"));
    EXPECT_EQ(user.pixel("IDC_EDIT", ground), look::kWindow);
}

TEST_F(Fields, ComboBoxIsChosenFromByMouseAndKeys) {
    user.click("IDC_COMBO");
    user.click("class:ComboLBox", POINT{20, 3 * 16 + 8});
    EXPECT_EQ(user.text("IDC_COMBO"), "Low");
    heard();
    user.key("Down");
    EXPECT_EQ(heard(), "IDC_COMBO 9, IDC_COMBO 1");
    EXPECT_EQ(user.text("IDC_COMBO"), "Lowest");

    user.click("IDC_NAME");
    user.key("Ctrl+A");
    user.type("Night");
    EXPECT_EQ(user.text("IDC_NAME"), "Night");
}

TEST_F(Fields, OwnerCanKeepATypedNameWhenAnotherItemIsChosen) {
    ComboBox& box = the<ComboBox>(u"IDC_NAME");
    user.click("IDC_NAME");
    user.key("Ctrl+A");
    user.type("Night");
    gallery().on_heard = [&] {
        if (heard().ends_with("IDC_NAME 1")) box.SetItemText(1, box.GetWindowText());
    };
    for (const char* key : {"F4", "Down", "Enter"}) user.key(key);
    EXPECT_EQ(user.describe("IDC_NAME"), "*Best\nNight\nNormal\nLow\nLowest\n");
    EXPECT_EQ(user.text("IDC_NAME"), "Best");
}

TEST_F(Fields, ComboItemsKeepTheirDataUntilTheOwnerWasTold) {
    ComboBox& box = the<ComboBox>(u"IDC_COMBO");
    box.SetItemImage(1, 3);
    box.SetItemText(1, u"Good");
    EXPECT_EQ(user.describe("IDC_COMBO"), "Best\n*Good\nNormal\nLow\nLowest\n");
    EXPECT_EQ(box.GetItemImage(1), 3);
    EXPECT_EQ(box.GetItemData(5), 0);
    char16_t text[5] = u"none";
    EXPECT_FALSE(box.GetItemText(0, text, 4));
    EXPECT_EQ(std::u16string(text), u"none");

    std::vector<Param> freed;
    gallery().listener = [&, window = box.m_hWnd](const NMHDR& header) {
        if (header.hwndFrom == window && header.code == kItemDeleted)
            freed.push_back(reinterpret_cast<const NMCTRL&>(header).data);
        return 0;
    };
    box.DeleteItem(1);
    gallery().RemWnd(u"IDC_COMBO", 1);
    EXPECT_EQ(freed, (std::vector<Param>{11, 14, 13, 12, 10}));
}

// The slider's thumb moves over 100 pixels, from x = 7 on.
TEST_F(Fields, SliderTellsWhereThePointerIsWhateverItsOwnerSets) {
    gallery().listener = [](const NMHDR&) { return the<SliderCtrl>(u"IDC_SLIDER").SetPos(0), 0; };
    user.press("IDC_SLIDER", POINT{27, 10});
    user.move("IDC_SLIDER", POINT{27, 12});
    user.move("IDC_SLIDER", POINT{300, 10});
    user.release();
    EXPECT_EQ(heard(), "IDC_SLIDER -97 20, IDC_SLIDER -97 100, IDC_SLIDER -98 100");

    user.press("IDC_SLIDER", POINT{57, 10});
    CWnd::ReleaseCapture();
    user.release();
    EXPECT_EQ(heard(), "IDC_SLIDER -97 50");
}

TEST_F(Fields, SliderKeysWorkOnTheWidestRange) {
    the<SliderCtrl>(u"IDC_SLIDER").SetRange(0, INT32_MAX);
    user.click("IDC_SLIDER", POINT{0, 10});
    const std::pair<const char*, std::string> kSteps[] = {
        {"Left", "0"},         {"Right", "1"},          {"PageUp", "214748365"},
        {"End", "2147483647"}, {"Right", "2147483647"}, {"Home", "0"}};
    for (const auto& [key, position] : kSteps) {
        heard();
        user.key(key);
        EXPECT_EQ(heard(), "IDC_SLIDER -97 " + position + ", IDC_SLIDER -98 " + position);
    }
}

TEST_F(Fields, SpinStandsBesideItsBuddyAndCountsItsText) {
    const RECT field = user.rect("IDC_DAYS");
    EXPECT_EQ(user.rect("IDC_SPIN"),
              (RECT{field.right, field.top, field.right + 16, field.bottom}));

    const POINT up{8, 8}, down{8, 24};
    user.double_click("IDC_SPIN", up);
    EXPECT_EQ(user.text("IDC_DAYS"), "31");
    EXPECT_FALSE(user.focused("IDC_SPIN"));

    gallery().SetChildWndText(u"IDC_DAYS", 4);
    user.press("IDC_SPIN", down);
    user.wait_until("it has repeated", [&] { return user.text("IDC_DAYS") == "1"; });
    user.release();

    the<SpinCtrl>(u"IDC_SPIN").SetBuddyWnd(nullptr);
    heard();
    user.click("IDC_SPIN", POINT{2, 28});
    EXPECT_TRUE(heard().starts_with("IDC_SPIN -98 -1"));
}

}  // namespace
}  // namespace zn
