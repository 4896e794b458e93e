// Tests single pages of the real setup console with a real recorder: what they show, and what their
// settings do.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "app/context/consoles/logins.h"
#include "config/records/devices.h"
#include "config/records/network.h"
#include "config/records/schedules.h"
#include "platform/disks/drives.h"
#include "platform/machine/adapters.h"
#include "services/identity/server_info.h"
#include "services/storage/stg_device.h"
#include "tests/devices/wire.h"
#include "tests/watch/watch_console.h"

namespace zntest {
namespace {

class LivePages : public testing::Test {
 protected:
    // `tab` is -1 for a category that has only one page, and so no tabs.
    void open(int main_tab, int tab, const std::string& page) {
        ASSERT_TRUE(recorder.Start()) << recorder.output();
        zn::SetServerLoginUser(u"admin", u"");
        console.emplace("zncsset", Driver::Words{}, Driver::Words{"ZORVANE_SCREENS=1280x720"});
        console->click("IDC_MAINCTG", platform::POINT{124 * main_tab + 62, 16});
        if (tab >= 0) console->click("IDC_SUBCTG", platform::POINT{148 * tab + 74, 20});
        console->wait_text(page, "loaded");
    }
    void keep_picture(const std::string& name) {
        if (const char* const folder = getenv("ZN_PICTURES"))
            console->picture(folder + std::string("/") + name);
    }

    ServedRecorder recorder{2};
    std::optional<Driver> console;
};

TEST_F(LivePages, FindWhatTheRecorderHasLogged) {
    open(5, 1, "IDP_SYS_SET");
    console->click("IDC_LOG_INFO_BTN");
    console->click("IDC_LOG_SEARCH_BTN");
    console->wait_text("IDC_LOG_VIEW_LIST", "System On");
    keep_picture("event-log-real.png");
    console->click("IDP_LOG/IDC_CANCEL");
    console->wait_gone("IDP_LOG");
}

TEST_F(LivePages, MarkMotionInTheCamerasPicture) {
    open(2, 0, "IDP_MOT");
    // The cameras show a drawn room. "!" marks motion, once somebody walks through that room.
    console->wait_text("IDC_MOTION_AREA", "!");
    keep_picture("motion-real.png");
    console->click("IDC_MOTION_ALLAREA_CLR_BTN");
    console->wait_until("no block is marked", [&] {
        return console->describe("IDC_MOTION_AREA").find('!') == std::string::npos;
    });
}

TEST_F(LivePages, ShowNoCameraAfterTheirUserHasLoggedOut) {
    constexpr struct {
        int main_tab;
        const char *page, *picture;
    } kPages[] = {{0, "IDP_HWR_CAM", "IDC_IMAGE_AREA"}, {2, "IDP_MOT", "IDC_MOTION_AREA"}};
    for (const auto& [main_tab, page, picture] : kPages) {
        SCOPED_TRACE(page);
        open(main_tab, 0, page);
        // The test's cameras show a bright room. What stands in place of missing video is dark.
        const auto is_bright = [&] {
            const platform::RECT area = console->rect(picture);
            const platform::POINT above_the_logo{(area.right - area.left) / 3,
                                                 (area.bottom - area.top) / 3};
            return (console->pixel(picture, above_the_logo) & 0xFF) > 0x28;
        };
        console->wait_until("a picture", is_bright);
        zn::share_log_out();
        console->wait_until("no picture", [&] { return !is_bright(); });
        keep_picture(std::string(page) + "-logged-out.png");
        console.reset();
        recorder.Stop();
    }
}

TEST_F(LivePages, LeaveOutACameraWhoseInputIsOff) {
    recorder.WriteFile("cameras", "2: off\n");
    open(1, 1, "IDP_REC");
    const std::string rows = console->describe("IDC_SET_RECYEARSCHD");
    EXPECT_THAT(rows, testing::HasSubstr("Camera 1"));
    EXPECT_THAT(rows, testing::Not(testing::HasSubstr("Camera 2")));
}

// A camera that is connected later is then recorded like the others.
TEST_F(LivePages, GiveACameraThatIsOffWhatAllCamerasGet) {
    recorder.WriteFile("cameras", "2: off\n");
    open(1, 0, "IDP_CRS");
    console->click("IDC_GRID_CAMFRAME", platform::POINT{400, 36});  // the size in the first row
    console->key("End");
    console->key("Enter");
    EXPECT_THAT(console->describe("IDC_GRID_CAMFRAME"),
                testing::HasSubstr("Camera 2\t9\t10\tNormal\t704×480"));
}

TEST_F(LivePages, SayWhatALostPictureSetsOff) {
    recorder.ShowClip();
    open(2, 2, "IDP_HWR_VLS");
    const platform::RECT cells = console->rect("IDC_SET_EVTVLOSS_ALMOUT_CAMSEL");
    console->click("IDC_SET_EVTVLOSS_ALMOUT_CAMSEL",
                   platform::POINT{(cells.right - cells.left) * 3 / 32, 15});  // the second output
    console->click("IDC_SET_OK");
    console->click("IDC_MSGBOX_1");
    console->wait_for_end();
    recorder.LoseClip();
    EXPECT_TRUE(eventually(
        [&] { return recorder.ReadFile("outputs").find("alarm: 2\n") != std::string::npos; }));
}

TEST_F(LivePages, KeepTheFolderOfABackupWhoseDriveIsChosenAgain) {
    recorder.Change<zn::cfgSET_BACKSCHD>([](auto& schedule) {
        zn::cfgSET_BACKSCHD_ITEM night;
        night.uMediaType = zn::DT_FIXED;
        night.szDeviceName = u"G:\\", night.szMediaPath = u"G:\\Nights";
        schedule.items = {night};
    });
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    for (const char letter : {'F', 'G'}) {
        const std::string folder = recorder.root() + "/disk" + letter;
        std::filesystem::create_directories(folder + "/Nights");
        platform::set_drive({static_cast<char16_t>(letter), platform::DriveKind::kFixed, false,
                             false, u"More", folder, 0});
    }
    open(3, -1, "IDP_BAK_SCHD");
    console->wait_text("IDC_COMBO_BAK_MEDIA_DEVICE", "G:");
    for (const char* box : {"IDC_COMBO_BAK_MEDIA_DEVICE", "IDC_COMBO_BAK_MEDIA_TYPE"}) {
        console->click(box);
        console->key("Enter");
        EXPECT_EQ(console->text("IDC_EDIT_BAK_MEDIA_PATH"), "G:\\Nights") << box;
    }
}

// The receipts go to the system's drive, because all others hold recordings. The till gets the port
// that the keypad has left free.
TEST_F(LivePages, AddATillOnAPcWithOneDriveForRecordings) {
    const Wire keypad(recorder, 3), till(recorder, 4);
    recorder.Change<zn::cfgSET_KEYPAD>([](zn::cfgSET_KEYPAD& keypads) {
        keypads.items[0].bUse = 1;
        keypads.items[0].uPort = 3;
    });
    open(6, 1, "IDP_ADD_POS");
    console->wait_text("IDC_POS_DB_COMBO", "C: ");
    console->click("IDC_POS_DEVICE");
    console->key("Ctrl+A");
    console->type("Till at the door");
    keep_picture("tills-real.png");
    console->click("IDC_POS_ADD_BTN");
    console->click("IDC_SET_OK");
    console->click("IDC_MSGBOX_1");
    console->wait_for_end();
    Peer owner = recorder.LogIn();
    const auto tills = record_of<zn::cfgSET_POS_SETTING_LIST>(owner);
    ASSERT_GT(tills.items.size(), 0);
    EXPECT_EQ(tills.items.end()[-1].szPosModel, u"Till at the door");
    EXPECT_EQ(tills.items.end()[-1].uPort, 4);
}

// A new keypad names COM1, which this PC lacks.
TEST_F(LivePages, GiveAKeypadThatIsSwitchedOnAPort) {
    const Wire keypad(recorder, 4);
    open(6, 0, "IDP_ADD_KEYPAD");
    console->click("IDC_KEYPAD_USE");
    console->key("Up");
    console->key("Enter");
    EXPECT_THAT(console->text("IDC_KEYPAD_PORT"), testing::HasSubstr("COM4"));
    console->click("IDC_SET_OK");
    console->click("IDC_MSGBOX_1");
    console->wait_for_end();
    Peer owner = recorder.LogIn();
    EXPECT_EQ(record_of<zn::cfgSET_KEYPAD>(owner).items[0].uPort, 4);
}

// Scripts stand in for the PC's own tools. They note their arguments, and refuse to change
// addresses.
TEST_F(LivePages, SetTheAddressZoneAndClockOfThePcAsShown) {
    if (platform::adapters().empty()) GTEST_SKIP() << "no network adapter";
    const TempFolder tools;
    const std::string path = getenv("PATH"), notes = tools.path() + "/notes";
    for (const char* const name : {"/nmcli", "/timedatectl"}) {
        std::ofstream(tools.path() + name) << "#!/bin/sh\necho \"$*\" >>" << notes
                                           << "\ncase \"$*\" in\n*'device show'*) echo 22-bb ;;\n"
                                              "*ipv4.addresses*) exit 4 ;;\nesac\n";
        std::filesystem::permissions(tools.path() + name, std::filesystem::perms::owner_all);
    }
    const auto is_told = [&](const std::string& words) {
        std::ostringstream told;
        told << std::ifstream(notes).rdbuf();
        return told.str().find(words) != std::string::npos;
    };
    const auto type_address = [&](const char* field, std::initializer_list<const char*> parts) {
        console->click(field, platform::POINT{20, 16});
        for (const char* const part : parts) {
            console->key("Ctrl+A");
            console->type(part + std::string("."));
        }
    };
    recorder.WriteFile("options", "clock on\nnetwork on\n");
    setenv("PATH", tools.path().c_str(), 1);
    open(4, 0, "IDP_NET_INF");
    setenv("PATH", path.c_str(), 1);
    const auto leave = [&](const char* page) {
        console->click("IDC_MAINCTG", platform::POINT{124 * 5 + 62, 16});
        console->click("IDC_MSGBOX_1");
        console->wait_text(page, "loaded");
    };

    type_address("IDC_NETCON_IP_IP", {"10", "9", "8", "7"});
    type_address("IDC_NETCON_DNS1_IP", {"9", "9", "9", "9"});
    leave("IDP_SYS_USR");
    ASSERT_TRUE(recorder.WaitForOutput("the address of the PC could not be changed."));
    Peer owner = recorder.LogIn();
    EXPECT_NE(record_of<zn::cfgSET_NETINFO>(owner).uIP, 0x0A090807u) << "the PC has another one";
    EXPECT_FALSE(is_told("9.9.9.9")) << "what was refused with the address is not half done";

    console->click("IDC_MAINCTG", platform::POINT{124 * 4 + 62, 16});
    console->wait_text("IDP_NET_INF", "loaded");
    type_address("IDC_NETCON_DNS1_IP", {"9", "9", "9", "9"});
    leave("IDP_SYS_USR");
    console->wait_until("the name server", [&] {
        return is_told("device reapply " + platform::adapters().back().name);
    });

    console->click("IDC_SUBCTG", platform::POINT{148 * 2 + 74, 20});
    console->wait_until("the zone", [&] { return !console->text("IDC_TMZONE_COMBO").empty(); });
    console->click("IDC_TMZONE_COMBO");
    console->key("Down");
    console->key("Enter");
    std::string zone = console->text("IDC_TMZONE_COMBO");
    zone.erase(0, zone.find(' ') + 1);  // "(UTC+00:00) Europe/Isle of Man"
    std::ranges::replace(zone, ' ', '_');
    console->click("IDC_TMZONE_UPDATE_BTN");
    console->click("IDC_MSGBOX_1");
    console->wait_until("the zone's change",
                        [&] { return is_told("--no-ask-password set-timezone " + zone); });

    console->click("IDC_DT_DATE", platform::POINT{12, 10});
    console->type("20400115");
    console->click("IDC_DT_UPDATE_BTN");
    console->wait_until("the typed date", [&] { return is_told("set-time 2040-01-1"); });
}

}  // namespace
}  // namespace zntest
