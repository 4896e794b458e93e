// The popups that pages open. PageHost lends them the frame.
#include "app/panels/settings/colour_panel.h"
#include "programs/setup/system/clock_back_panel.h"
#include "tests/setup/page_aid.h"
#include "tests/setup/page_host.h"

namespace zn {
namespace {

TEST(ColourPopup, TakesASwatchOrAnyColourByItsParts) {
    PageHost host(u"IDP_ADD_KEYPAD");
    ColourPanel panel(u"IDS_COLOUR", RGB(1, 2, 3));
    const zntest::Meanwhile meanwhile([&] {
        EXPECT_EQ(host.user.text("IDC_COLOUR_GREEN_EDIT"), "2");
        host.user.click("IDP_COLOUR", platform::POINT{20 + 51 + 5, 6 + 5});  // the second swatch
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

TEST(ClockBackPopup, EnterAloneDeletesNoRecordings) {
    PageHost host(u"IDP_SYS_DTM");
    for (const uint16_t suggested : {kClockOverwrite, kClockSkip}) {
        ClockBackPanel question(suggested);
        const zntest::Meanwhile meanwhile([&] {
            host.user.wait_for("IDP_DB_CONFIRM");
            keep_picture(host, "clock-back.png");
            host.user.key("Enter");
        });
        const bool is_confirmed = question.DoModal() == IDOK;
        EXPECT_EQ(is_confirmed, suggested == kClockSkip);
        EXPECT_EQ(question.mode(), suggested);
    }
}

}  // namespace
}  // namespace zn
