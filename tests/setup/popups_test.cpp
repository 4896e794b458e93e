// The popups that pages open. PageHost lends them the frame.
#include "app/panels/settings/colour_panel.h"
#include "tests/setup/page_aid.h"
#include "tests/setup/page_host.h"

namespace zn {
namespace {

TEST(ColourPopup, TakesASwatchOrAnyColourByItsParts) {
    PageHost host(u"IDP_ADD_KEYPAD");
    ColourPanel panel(u"IDS_COLOUR", RGB(1, 2, 3));
    const zntest::Meanwhile meanwhile([&] {
        EXPECT_EQ(host.user.text("IDC_COLOUR_GREEN_EDIT"), "2");
        host.user.click("IDP_COLOUR", platform::POINT{20 + 51 + 5, 6 + 5});  // the second
        EXPECT_EQ(host.user.text("IDC_COLOUR_RED_EDIT"), "60");
        keep_picture(host, "colour.png");
        host.user.click("IDC_COLOUR_RED_EDIT");
        host.user.key("Ctrl+A");
        host.user.type("3x00");
        EXPECT_EQ(host.user.text("IDC_COLOUR_RED_EDIT"), "255");
        EXPECT_EQ(host.user.describe("IDC_COLOUR_RED"), "255");
        host.user.click("IDC_COLOUR_BLUE");
        host.user.key("Home");
        host.user.click("IDC_OK");
    });
    EXPECT_EQ(panel.DoModal(), IDOK);
    EXPECT_EQ(panel.colour(), RGB(255, 0xCB, 0));
}

}  // namespace
}  // namespace zn
