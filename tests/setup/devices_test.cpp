// The pages for sound, alarms, spot monitors and keypads.
#include <gmock/gmock.h>

#include "config/records/devices.h"
#include "config/records/events.h"
#include "tests/setup/page_aid.h"

namespace zn {
namespace {

using testing::HasSubstr;

TEST(SoundPage, AnInputServesOneCameraAndACameraHasOne) {
    PageHost host(u"IDP_HWR_AUD");
    host.give_the_rest();
    keep_picture(host, "sound.png");
    host.user.click("IDC_CAM_03");
    EXPECT_EQ(host.user.text("IDC_AUD_INPUT"), "3");
    host.user.click("IDC_AUD_INPUT");
    // After Escape, the first Up only opens the list again. If Up chose an input while the list is
    // closed, each input on the way would be taken from the camera that has it.
    for (const char* const key : {"Escape", "Up", "Up", "Enter"}) host.user.key(key);
    host.user.click("IDC_AUD_NAME");
    host.user.key("Ctrl+A");
    host.user.type("Till");
    EXPECT_TRUE(host.user.focused("IDC_AUD_NAME"));
    EXPECT_THAT(host.user.describe("IDC_AUD_LINKINFO_LISTCTRL"), HasSubstr("Till"));
    host.user.click("IDC_AUD_LINKINFO_LISTCTRL", platform::POINT{50, 24 + 24 + 12});
    EXPECT_EQ(host.user.text("IDC_AUD_INPUT"), "No sound");
    EXPECT_FALSE(host.user.enabled("IDC_AUD_NAME"));
    host.user.click("IDC_CAM_01");
    host.user.key("Tab");  // from the camera that was clicked to its page
    EXPECT_TRUE(host.user.focused("IDC_AUD_LINKINFO_LISTCTRL"));
    EXPECT_EQ(host.leave(IDYES), 1);
    const cfgSET_MIC saved = host.saved<cfgSET_MIC>();
    EXPECT_EQ(saved.items[1].cbLinkCam, 4u);
    EXPECT_EQ(saved.items[1].szAudName, u"Till");
    EXPECT_FALSE(saved.items[2].bEnable);
    EXPECT_TRUE(saved.items[0].bEnable && saved.items[3].bEnable);
}

TEST(AlarmsPage, KeepsWhatItsListsLackAndTheLinksOfOtherOutputs) {
    PageHost host(u"IDP_HWR_ARM", {.alarm_outputs = 4});
    cfgSET_ARMIN inputs;
    inputs.items.resize(2);
    inputs.items[0] = {.szName = u"Door", .uDiscardTime = 200};
    cfgSET_EVT_ARMIN events;
    events.items.resize(16);
    events.items[0] = {.bUse = 1, .uPreRecTime = 4000000000, .cbLinkRly = 1, .uFullScreen = 2};
    events.items[1] = {.bUse = 1, .uPreRecTime = 5, .cbLinkRly = 3};
    host.give(inputs);
    host.give(events);
    host.give_the_rest();
    keep_picture(host, "alarms.png");
    EXPECT_EQ(host.user.text("IDC_ARM_DISCARDTIME_COMBO"), "");
    EXPECT_EQ(host.leave(), 1);
    host.user.click("IDC_ARMOUT_LINKS", platform::POINT{20, 20});
    EXPECT_EQ(host.user.text("IDC_ARM_NUMBER_COMBO"), "Alarm 1 (Door)");
    choose_item(host, "IDC_ARM_NUMBER_COMBO", "Down");
    EXPECT_EQ(host.user.text("IDC_ARM_PRERECTIME_COMBO"), "5 s");
    host.user.click("IDC_ARM_CONTACTS", platform::POINT{20, 10});
    EXPECT_EQ(host.leave(IDYES), 1);
    events.items[0].cbLinkRly = events.items[0].bUse = 0;
    EXPECT_TRUE(host.saved<cfgSET_EVT_ARMIN>() == events);
    inputs.items[0].btSignalType = 1;
    EXPECT_TRUE(host.saved<cfgSET_ARMIN>().items[0] == inputs.items[0]);
    EXPECT_EQ(host.saves.size(), 2u);
}

TEST(SpotMonitorsPage, MakesItsEntriesWithTheFirstChange) {
    PageHost host(u"IDP_HWR_EXT_SPOT", {.denied = {PMS_CAM1 + 2}});
    host.give(cfgSET_EXTOUT{.uMode = 1});
    keep_picture(host, "spot-monitors.png");
    EXPECT_EQ(host.leave(), 1);
    host.user.click("IDC_SPOT2_DWELLTIME_EDIT");
    host.user.key("Ctrl+A");
    host.user.type("75");
    EXPECT_EQ(host.user.text("IDC_SPOT2_DWELLTIME_EDIT"), "60");
    host.user.click("IDC_SPOT2_CAM_CAMSEL", platform::POINT{20, 20});
    EXPECT_EQ(host.leave(IDYES), 1);
    const cfgSET_EXTOUT saved = host.saved<cfgSET_EXTOUT>();
    ASSERT_EQ(saved.spots.size(), 2);
    EXPECT_EQ(saved.spots[1].uDwellTime, 60);
    EXPECT_EQ(saved.spots[1].cbCam, 1u);
}

TEST(KeypadsPage, KeepsTheLineOfEachKeypad) {
    PageHost host(u"IDP_ADD_KEYPAD");
    cfgSET_KEYPAD keypads{.uDvrId = 1,
                          .items = {{.bUse = 1, .nBps = 49664, .uPort = 3}, {.bUse = 1}, {}}};
    for (auto& keypad : keypads.items) keypad.szKeypadName = keypad.szModelName = u"K";

    host.give(keypads);
    host.give_the_rest();
    keep_picture(host, "keypads.png");
    EXPECT_EQ(host.user.text("IDC_KEYPAD_BPS"), "115200");
    EXPECT_THAT(host.user.text("IDC_KEYPAD_NO_PORTS"), HasSubstr("/ports"));
    choose_item(host, "IDC_KEYPAD_ID_COMBO", "End");
    EXPECT_FALSE(host.user.enabled("IDC_KEYPAD_BPS"));
    EXPECT_FALSE(host.user.enabled("IDC_KEYPAD_USE"));  // there is no port for it
    EXPECT_EQ(host.leave(), 1);
    choose_item(host, "IDC_KEYPAD_ID_COMBO", "Up");
    choose_item(host, "IDC_KEYPAD_STOPBIT", "End");
    choose_item(host, "IDC_KEYPAD_USE", "Down");
    EXPECT_EQ(host.leave(IDYES), 1);
    keypads.items[1].bUse = 0;
    keypads.items[1].uStopbit = 2;
    const cfgSET_KEYPAD saved = host.saved<cfgSET_KEYPAD>();
    EXPECT_TRUE(saved.items[0] == keypads.items[0]);
    EXPECT_TRUE(saved.items[1] == keypads.items[1]);
}

}  // namespace
}  // namespace zn
