// The watch console with the devices of its recorder and its PC: PTZ cameras, a keypad, sound,
// drives.
#include <gmock/gmock.h>
#include <signal.h>
#include <unistd.h>

#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/ptz.h"
#include "config/records/system.h"
#include "platform/disks/drives.h"
#include "platform/text/utf.h"
#include "store/blockdb/core/space_watch.h"
#include "tests/devices/wire.h"
#include "tests/watch/watch_console.h"

namespace zntest {
namespace {

using namespace zn;
using testing::AllOf;
using testing::HasSubstr;

constexpr uint16_t kBothFields = 0x1114;  // 704 x 480
constexpr size_t kSecondOfSound = 64'000;

class WatchDevices : public testing::Test, protected WatchConsole {};

TEST_F(WatchDevices, PanelAndKeypadTurnTheSelectedCameraAndAlwaysStopIt) {
    const Wire bus(recorder, 3), keys(recorder, 4);
    recorder.Change<cfgSET_PTZ_CAM>([](auto& cameras) {
        cfgSET_PTZINFO& second = cameras.items[1];
        second.bPTZUsed = 1;
        second.szPTZModelName = u"Pelco D";
        second.nPTZAddress = 2;
        second.uPort = 3;
    });
    recorder.Change<cfgSET_KEYPAD>([](auto& keypads) {
        keypads.uDvrId = keypads.items[0].nAddress = keypads.items[0].bUse = 1;
        keypads.items[0].uPort = 4;
    });
    const auto hears = [&](const char* frame) { EXPECT_THAT(bus.ReceiveHex(7), HasSubstr(frame)); };
    const auto spot_shows = [&](int camera) {
        const std::string line = "spot 2: " + std::to_string(camera);
        console().wait_until(line,
                             [&] { return recorder.ReadFile("outputs").find(line) != line.npos; });
    };
    constexpr char kStop[] = "FF 02 00 00 00 00", kLeft[] = "FF 02 00 04";
    start();
    divide_by_four();

    console().click("IDC_DISP", view(1));
    console().wait_text("IDC_PTZ_NUM", "02");
    console().press("IDC_PTZ_LEFT");
    hears(kLeft);
    console().move("IDC_DISP");
    console().release();
    hears(kStop);
    console().click("IDC_PTZ_GO");
    hears("FF 02 00 07 00 01");
    const auto switch_aux = [&](const char* number, const char* frame) {
        console().click("IDC_PTZ_NUMBER");
        console().key("Ctrl+A");
        console().type(number);
        console().click("IDC_PTZ_AUX");
        hears(frame);
    };
    switch_aux("1", "FF 02 00 09 00 01");
    switch_aux("2", "FF 02 00 09 00 02");
    switch_aux("1", "FF 02 00 0B 00 01");
    console().click("IDC_PTZ_CLOSE");
    console().wait_for("IDP_SVRSTS");
    hears(kStop);
    console().click("IDC_DISP", view(1));
    console().wait_for("IDC_PTZ_NUM");

    keys.Send("1 1 move 9 5 0\n1 1 move 2 -5 0\n1 1 move 2 0 0\n1 1 zoom-in 2\n1 1 camera 3\n");
    hears(kLeft);
    hears(kStop);
    hears("FF 02 00 20");
    hears(kStop);
    shows("1\n2\n3 selected\n");
    console().wait_for("IDP_SVRSTS");
    console().click("IDC_DISP", view(1));
    console().wait_text("IDC_PTZ_NUM", "02");
    switch_aux("2", "FF 02 00 0B 00 02");  // it was still on
    switch_aux("1", "FF 02 00 09 00 01");
    keys.Send("1 1 move 2 -5 0\n1 1 camera 3\n");
    hears(kLeft);
    hears(kStop);
    console().wait_for("IDP_SVRSTS");

    console().click("IDC_DISP", view(1));
    console().wait_for("IDC_PTZ_NUM");
    keys.Send("1 1 record-pattern 2 5\n");
    hears("1F 00 05");
    console().click("IDC_PTZ_RECORD");
    hears("21 00 05");
    console().click("IDC_PTZ_SPOT_2");
    spot_shows(2);
    // The owner writes a tour in an editor, while the recorder runs.
    recorder.WriteFile(
        "c/zorvane/setup/preset_tour.xml",
        "<?xml version=\"1.0\"?>\n<proj><znset><tour_list>\n"
        "  <tour_cam ciCam=\"1\"><tour_item uTourSeq=\"16777220 16777221\"/></tour_cam>\n"
        "</tour_list></znset></proj>\n");
    console().click("IDC_PTZ_TOUR");
    for (const char* preset : {"07 00 04", "07 00 05", "07 00 04"}) hears(preset);
    console().click("IDC_PTZ_RECORD");
    std::string next;
    do next = bus.ReceiveHex(7);  // the tour may have gone on until the click
    while (next.find("07 00 0") != next.npos);
    EXPECT_THAT(next, HasSubstr("1F 00 01"));
    console().click("IDC_DISP", view(2));
    hears("21 00 01");
    spot_shows(0);

    console().click("IDC_DISP", view(1));
    console().wait_text("IDC_PTZ_NUM", "02");
    keys.Send("1 1 move 2 -5 0\n");
    hears(kLeft);
    {
        Driver setup("zncsset");  // it comes to the front
        setup.wait_for("IDP_WORKSPACE");
        keys.Send("1 1 move 2 0 0\n");
        hears(kStop);
    }
    console().click("IDC_PTZ_RECORD");
    hears("1F 00 01");
    exit();
    hears("21 00 01");
}

TEST_F(WatchDevices, TheLastMinutesGoOnTheBackupListForADriveWithoutRecordings) {
    platform::set_drive({u'E',
                         platform::DriveKind::kRemovable,
                         false,
                         false,
                         u"Exports",
                         recorder.root() + "/exports",
                         {}});
    start();
    wait_for_recordings(1);
    console().click("IDC_DISP", view(1, 4));
    console().click("IDC_TOOL_BAK");
    console().click("IDC_DROP_IBAK");
    console().click("IDC_FILE_OPEN");
    console().wait_until("the job is on the list", [&] {
        const std::string bytes = recorder.ReadFile("c/zorvane/baklist.xml");
        const std::u16string list(reinterpret_cast<const char16_t*>(bytes.data()),
                                  bytes.size() / 2);
        return testing::Value(platform::to_utf8(list),
                              AllOf(HasSubstr("cambit=\"2\""), HasSubstr("path=\"E:")));
    });
}

// The test's cameras are silent, but the file "heard" also grows while silence is played. The
// console plays the sound of a replay. Live sound is played by the recorder, because both run on
// one PC.
TEST_F(WatchDevices, TheCameraThatIsShownAloneIsHeardLiveOrInItsReplay) {
    recorder.Change<cfgSET_MIC>(
        [](cfgSET_MIC& all) { all.items[1].bLive = 0, all.items[1].bRec = 1; });
    recorder.Change<cfgSET_CAMABILITY>([](cfgSET_CAMABILITY& all) {
        for (auto& preset : all.items) preset.frames[1].vrfResFmt = kBothFields;
    });
    const auto heard = [&] { return recorder.ReadFile("heard").size(); };
    start();
    console().click("IDC_CAM_02");
    wait_for_recordings(1);
    EXPECT_EQ(heard(), 0u);
    console().click("IDC_TOOL_IPLB");
    console().wait_for("IDP_DEINT");
    console().wait_until("the replay's sound", heard);
    console().wait_gone("IDP_DEINT");

    const size_t before = heard();
    console().click("IDC_CAM_01");
    console().wait_until("live sound", [&] { return heard() > before + kSecondOfSound; });
    console().click("IDC_TOOL_VOL");
    console().click("IDC_WCH_MUTE");
    EXPECT_FALSE(console().enabled("IDC_WCH_VOL"));
    console().click("IDC_WCH_MUTE");
    EXPECT_TRUE(console().enabled("IDC_WCH_VOL"));

    kill(console().pid(), SIGKILL);
    EXPECT_TRUE(eventually([&] {
        const size_t so_far = heard();
        return sleep(1), heard() == so_far;
    }));
}

TEST_F(WatchDevices, AUsbDriveIsEjected) {
    platform::set_drive(
        {u'U', platform::DriveKind::kRemovable, true, false, u"Stick", recorder.root() + "/u", {}});
    open();
    console().double_click("IDC_USB");
    console().wait_text("IDC_USB_LIST", "U:  Stick");
    console().click("IDP_EJECT_USB/IDC_OK");
    console().wait_text("IDC_USB_MSG", "can be pulled out");
    EXPECT_FALSE(platform::drive_space(u'U'));
}

TEST_F(WatchDevices, ALostDriveIsSeenAlsoWithAPtzCameraChosen) {
    recorder.Change<cfgSET_PTZ_CAM>([](auto& cameras) { cameras.items[1].bPTZUsed = 1; });
    start();
    const std::string drives = recorder.ReadFile("drives");
    recorder.WriteFile("drives", "D: fixed d off\n");
    confirm("Drive D: is gone or cannot be written. Nothing is recorded.");
    console().wait_text("IDC_LOG", "Nothing is recorded.");
    EXPECT_EQ(console().text("IDC_HDD_SIZE"), "Stopped");
    console().click("IDC_CAM_02");
    console().wait_text("IDC_PTZ_NUM", "02");
    EXPECT_TRUE(console().visible("IDC_TROUBLE"));

    recorder.WriteFile("drives", drives);
    console().wait_gone("IDC_TROUBLE");

    // A box that nobody has answered closes when the drive is back.
    recorder.WriteFile("drives", "D: fixed d off\n");
    console().wait_for("IDC_MSGBOX_TEXT");
    recorder.WriteFile("drives", drives);
    console().wait_gone("IDC_MSGBOX_TEXT");
    console().wait_until("the figures",
                         [&] { return console().text("IDC_HDD_SIZE") != "Stopped"; });
}

TEST_F(WatchDevices, FullDrivesAreTold) {
    recorder.RecordEarlierDays();
    recorder.Change<cfgSET_SYSTEM>([](cfgSET_SYSTEM& system) { system.uDbWriteType = 1; });
    ASSERT_TRUE(recorder.Start() && recorder.Stop() == 0) << recorder.output();
    platform::set_drive({u'D', platform::DriveKind::kFixed, false, true, u"Recordings",
                         recorder.root() + "/d", kSpaceLowMark});
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    open();
    confirm("are full");
    console().wait_text("IDC_HDD_PERC", "(100%)");
}

}  // namespace
}  // namespace zntest
