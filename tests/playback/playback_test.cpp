#include <filesystem>

#include "app/common/programs/messages.h"
#include "app/context/recorders/app_ctx.h"
#include "common/accounts/account.h"
#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "media/image/watermark.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "platform/fitted.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"
#include "services/identity/app_id.h"
#include "store/blockdb/formats.h"
#include "tests/backups/backup_console.h"
#include "tests/backups/targets.h"
#include "tests/devices/wire.h"
#include "tests/playback/playback_console.h"

namespace zntest {
namespace {

using platform::POINT;
using testing::HasSubstr;

constexpr COLORREF kGreen = 0x00FF28;

utime at(int seconds) { return midnight() + seconds * kSecond; }

// Five cameras, from eight seconds before midnight to four after it. The second camera sees motion.
Recordings night() {
    const auto motion = [](int camera, int, tagZNBFRAME& frame) {
        if (camera == 1 && frame.time >= at(-5) && frame.time < at(-3)) frame.type = kRecMotion;
        return true;
    };
    return {.cameras = 5, .seconds = 12, .vary = motion, .start = at(-8)};
}

std::string usb_stick(const RealRecorder& recorder) {
    const std::string folder = recorder.root() + "/e";
    std::filesystem::remove_all(folder);
    platform::set_drive({u'E', platform::DriveKind::kRemovable, true, false, u"Stick", folder, 0});
    std::filesystem::create_directories(folder);
    return folder;
}

TEST(Playback, FindsAMomentAndPlaysAcrossMidnightBothWays) {
    PlaybackConsole console(night());
    console->wait_text("IDC_INFO_REC_PERIOD", date_text(at(-8)) + " ~ ");
    console.GoToDay(at(-8));
    console.WaitForCursor(at(-8));
    for (int camera = 0; camera < 5; ++camera) console.WaitForCamera(camera, camera, 16);

    // A typed hour only moves the cursor. The console doesn't go to the next recording yet, because
    // the user may still type the minute.
    console->click("IDC_TMLN_TIME", POINT{12, 10});
    console->key("Ctrl+A");
    console->type("10");
    console->key("Tab");
    console.WaitUntilIdle();
    EXPECT_EQ(console->describe("IDC_TMLN_TIME"), "10:59:52");
    console->key("Enter");
    console->wait_text("IDC_TMLN_TIME", clock_text(at(-8)));

    console->click("IDC_TAB_EVT");
    console->wait_text("IDC_EVT_PAGE", "No events");
    console->click("IDC_EVT_CAM");
    console->key("Down");
    console->key("Enter");
    console->wait_text("IDC_EVT_LIST", clock_text(at(-5)) + "\tMotion");
    console->click("IDC_DISP", console.View(0, 16));
    console->wait_text("IDC_EVT_PAGE", "No events");
    console->click("IDC_DISP", console.View(1, 16));
    console->wait_until("its view has the green frame", [&] {
        return console->pixel("IDC_DISP", {console.View(1, 16).x, 0}) == kGreen;
    });
    console.ClickRow(1);
    console.WaitForCamera(2, 1, 16);
    console->double_click("IDC_EVT_LIST", POINT{40, 36});
    console.WaitForCursor(at(-5));
    console.WaitForCamera(1, 0, 16);  // the camera of this event
    console->click("IDC_DIV_16");
    console.WaitForCamera(1, 1, 16);

    console->click("IDC_PLB_STEP_BACK");
    console.WaitForCursor(at(-6));
    console->click("IDC_PLB_STEP");
    console.WaitForCursor(at(-5));

    console->click("IDC_PLB_FASTEST");
    console->click("IDC_PLB_PLAY");
    console->wait_until("it has left that day", [&] {
        return console->describe("IDC_TMLN_DATE").find(date_text(at(-1))) == std::string::npos;
    });
    console.WaitUntilIdle();  // after yesterday it plays today's recordings to their end

    console.GoToDay(at(0));
    console->click("IDC_PLB_LAST");
    console.WaitForCursor(at(3));
    console->click("IDC_PLB_PLAY_BACK");
    console.WaitForCursor(at(-8));
    console.WaitUntilIdle();

    for (const int field : {0, 1, 2}) {  // a typed day, without Enter
        console->click("IDC_TMLN_DATE/#" + std::to_string(100 + 2 * field));
        console->type(date_text(at(0)).substr(field ? 2 + 3 * field : 0, field ? 2 : 4));
    }
    console->click("IDC_PLB_PLAY");
    console.WaitUntilIdle();
    EXPECT_EQ(console->describe("IDC_TMLN_DATE"), date_text(at(0)));

    console->close();
    EXPECT_EQ(console->wait_for_end(), 0);
}

TEST(Playback, GoesToTheNewestPictureAlsoWhenItHasStoodOpenForLong) {
    PlaybackConsole console(night());
    const std::string later = clock_text(now() + 3 * kSecond);
    console->wait_until("it goes there", [&] {
        console->click("IDC_PLB_LAST");
        console.WaitUntilIdle();
        return console->describe("IDC_TMLN_TIME") >= later;
    });
}

TEST(Playback, ShowsEachChosenCameraAsItWasAtTheCursor) {
    PlaybackConsole console(night());
    console.GoToDay(at(-8));
    console->click("IDC_DIV_04");
    for (int camera = 0; camera < 4; ++camera) console.WaitForCamera(camera, camera, 4);
    console->click("IDC_DIV_04");
    console.WaitForCamera(4, 0, 4);
    console.WaitForCamera(-1, 1, 4);
    // Turns back to the first cameras, because those after the fifth have no recordings.
    console->click("IDC_DIV_04");
    console.WaitForCamera(0, 0, 4);
    console->click("IDC_DIV_04");
    console.WaitForCamera(4, 0, 4);

    console.ClickRow(1);
    console.WaitForCamera(1, 0, 4);
    console.WaitForCamera(4, 1, 4);

    // Where nothing was recorded, the pictures of another time must not stay.
    console.GoToDay(at(0));
    console.WaitForCamera(1, 0, 4);
    console.GoTo(at(3600));
    console.WaitForCamera(-1, 0, 4);
    console.WaitForCamera(-1, 1, 4);
}

TEST(Playback, DoesNotEndWhereTheRecordingsEndedWhenTheDayWasOpened) {
    PlaybackConsole console(night());
    const utime opened = now();
    console->wait_until("it has stood open", [&] { return now() > opened + 15 * kSecond; });
    console->click("IDC_PLB_FIRST");
    console->click("IDC_PLB_PLAY");
    console->click("IDC_TAB_EVT");  // brings a timeline that has grown
    console->wait_until("it plays on", [&] {
        return console->describe("IDC_TMLN_TIME") >= clock_text(opened + 3 * kSecond);
    });
}

TEST(Playback, WhileOthersPlayOnACameraWithoutRecordingsShowsNothing) {
    const auto one_stops = [](int camera, int second, tagZNBFRAME&) {
        return camera == 0 || second < 3;
    };
    PlaybackConsole console({.seconds = 60, .tick = kSecond, .vary = one_stops, .start = at(-90)});
    console.GoToDay(at(-90));
    for (int camera = 0; camera < 2; ++camera) console.WaitForCamera(camera, camera, 16);
    console->click("IDC_PLB_PLAY");
    console.WaitForCamera(-1, 1, 16);
    EXPECT_FALSE(console->enabled("IDC_PLB_PLAY"));
    console.WaitForCamera(0, 0, 16);
}

TEST(Playback, ACameraThatBeginsAgainThreeSecondsLaterIsEmptyUntilThen) {
    const auto pauses = [](int camera, int second, tagZNBFRAME&) {
        return camera == 0 || second < 3 || second >= 13;
    };
    PlaybackConsole console({.seconds = 20, .tick = kSecond, .vary = pauses, .start = at(-40)});
    console.GoToDay(at(-40));
    console.WaitForCamera(1, 1, 16);
    console.GoTo(at(-30));
    console.WaitForCamera(-1, 1, 16);
    console.WaitForCamera(0, 0, 16);
}

TEST(Playback, TheFirstStepOrClickIsNotLost) {
    const auto in_turns = [](int camera, int second, tagZNBFRAME&) { return second % 2 == camera; };
    PlaybackConsole console({.seconds = 20, .tick = kSecond, .vary = in_turns, .start = at(-40)});
    console.GoToDay(at(-40));
    console.WaitForCamera(1, 1, 16);  // with its picture of a second later
    console->click("IDC_PLB_STEP");
    console.WaitForCursor(at(-38));

    console.GoTo(at(-33));
    console.WaitForCursor(at(-33));
    console.ClickRow(1);
    console.WaitForCamera(0, 0, 16);  // with its picture of a second before
    console->click("IDC_PLB_STEP_BACK");
    console.WaitForCursor(at(-36));

    console.WaitUntilIdle();
    console->click("IDC_TMLN_TIME/#104");
    console->key("Ctrl+A");
    console->type("30");
    console->click("IDC_PLB_STEP");
    console.WaitForCursor(at(-28));
}

TEST(Playback, AStepOfTheTimeLeadsBackToThatSecondAndOverAPause) {
    const auto pauses = [](int, int second, tagZNBFRAME&) { return second < 5 || second >= 15; };
    const utime start = at(-40) + kSecond / 2;
    PlaybackConsole console({.seconds = 20, .tick = kSecond, .vary = pauses, .start = start});
    console.GoToDay(start);
    console.GoTo(at(-25));
    console.WaitForCursor(at(-25));
    console->click("IDC_TMLN_TIME/#104");
    for (const int second : {-36, -37}) {
        console->key("Down");
        console.WaitForCursor(at(second));
        console.WaitUntilIdle();
    }
}

TEST(Playback, LooksCloserAndKeepsWhatItHasFound) {
    PlaybackConsole console(night());
    const std::string stick = usb_stick(console.recorder);
    console.GoToDay(at(-8));
    console.GoTo(at(-4));
    console.WaitForCamera(2, 2, 16);
    EXPECT_FALSE(console->enabled("IDC_SUBOP_PRINT"));
    console->double_click("IDC_DISP", console.View(2, 16));
    console.WaitForCamera(2, 3, 4);

    const auto middle = [&] { return console->pixel("IDC_DISP", console.View(0, 1)); };
    const COLORREF recorded = middle();
    console->click("IDC_TAB_ADJ");
    console->click("IDP_ADJ_BR/IDC_ADJ_SLIDER", POINT{220, 12});
    EXPECT_GT(middle() & 0xFF, recorded & 0xFF);
    console->click("IDC_ADJ_RESET");
    EXPECT_EQ(middle(), recorded);

    // These pictures have a square of another brightness in their corner. When a picture is
    // enlarged, the square covers the point beside it.
    const RECT display = console->rect("IDC_DISP");
    const RECT picture = platform::fitted(
        {0, 0, platform::width_of(display), platform::height_of(display)}, {16, 9});
    const auto beside_square = [&] {
        return console->pixel("IDC_DISP", POINT{picture.left + 42, 34});
    };
    EXPECT_EQ(beside_square(), recorded);
    console->click("IDC_ADJ_ZOOM_IN");
    for (int step = 0; step < 4; ++step) console->click("IDC_DISP", POINT{picture.left + 1, 1});
    EXPECT_NE(beside_square(), recorded);
    console->click("IDC_SUBOP_FIT");
    EXPECT_EQ(beside_square(), recorded);

    console->click("IDC_SUBOP_SNAPSHOT");
    ZnStringW taken;
    dir_utimetostmstr(&taken, at(-4), nullptr);
    console->wait_text("IDC_FILE_NAME", "SnapShot[" + platform::to_utf8(taken.c_str()) + "]");
    console->click("IDC_FILE_NAME");
    console->key("Ctrl+A");
    console->type("door");
    console->key("Enter");
    console->wait_gone("IDP_FILE");
    ASSERT_TRUE(eventually([&] { return !IsDamagedWmarkImg(u"E:\\door.bmp"); }));
    EXPECT_GT(std::filesystem::file_size(stick + "/door.bmp"),
              3u * platform::width_of(picture) * platform::height_of(picture));

    console->click("IDC_SUBOP_BMK");
    console->click("IDC_BMK_NAME");
    console->type("The van");
    console->click("IDC_BMK_ADD");
    console->wait_text("IDC_BMK_LIST", "The van");

    console.Start();
    console->click("IDC_SUBOP_BMK");
    console->wait_text("IDC_BMK_LIST", "The van");
    console->double_click("IDC_BMK_LIST", POINT{40, 36});
    console.WaitForCursor(at(-4));

    console->key("Escape");
    console->wait_gone("IDP_BMK");
    console->click("IDC_PLB_PLAY");
    console->click("IDC_DIV_01");
    console->click("IDC_PLB_STOP");
    console->click("IDC_TAB_ADJ");
    console->click("IDC_ADJ_ZOOM_IN");
    const COLORREF whole = beside_square();
    for (int step = 0; step < 4; ++step) console->click("IDC_DISP", POINT{picture.left + 1, 1});
    EXPECT_NE(beside_square(), whole);
}

// Only the first of the five recorded cameras is in use, so the console begins with one view. A
// click on the row of that camera must not bring another camera into the view.
TEST(Playback, SelectsTheCamerasThatHaveAView) {
    PlaybackConsole console(night());
    console->close("main");
    console->wait_for_end();
    Driver first("zncsplb");
    for (int clicks = 0; clicks < 3; ++clicks) {
        first.wait_until("it is idle", [&] { return first.enabled("IDC_PLB_PLAY"); });
        EXPECT_THAT(first.describe("IDC_TMLN"),
                    testing::AllOf(HasSubstr("Camera 1 on"), HasSubstr("Camera 2 off")));
        first.click("IDC_TMLN", POINT{40, 40});
    }
}

TEST(Playback, OnlyAClickOnTheDivisionInSightTurnsToOtherCameras) {
    PlaybackConsole console(night());
    console.GoToDay(at(-8));
    console->click("IDC_DIV_04");
    console.WaitForCamera(2, 2, 4);
    console->double_click("IDC_DISP", console.View(2, 4));
    console.WaitForCamera(2, 3, 4);
    console->click("IDC_DIV_04");
    console.WaitForCamera(3, 3, 4);
    for (const int camera : {0, 1, 3}) console.ClickRow(camera);
    console.WaitForCamera(2, 0, 4);
    console->click("IDC_DIV_01");
    console.WaitUntilIdle();
    console.WaitForCamera(2, 0, 1);
}

// With one camera in use, the usual division is the single view that is shown already. Coming back
// from a search chooses this division again, but must not turn to the next camera, as a user's
// click on it would.
TEST(Playback, ASearchDoesNotTurnToTheNextCamera) {
    PlaybackConsole console(night());
    console.GoToDay(at(-8));
    console->click("IDC_DIV_01");
    console.WaitForCamera(0, 0, 1);
    console->click("IDC_TOOL_QRY");
    console->click("IDC_TOOL_PLB");
    console.WaitUntilIdle();
    console.WaitForCamera(0, 0, 1);
}

TEST(Playback, ShowsACameraThatCameIntoUseBehindAnotherConsole) {
    PlaybackConsole console(night(), "1280x720", [](RealRecorder& recorder) {
        recorder.Change<cfgSET_CAMERA>(
            [](cfgSET_CAMERA& cameras) { cameras.items[1].bEnable = 1; });
        recorder.WriteFile("cameras", "2: off\n");
    });
    Driver live("zncswch", {"--admin"}, {"ZORVANE_SCREENS=1280x720"});
    live.wait_for("IDC_DISP");
    console->click("IDC_TOOL_WCH");
    console->wait_until("one view", [&] { return !console->describe("IDC_DIV_01").empty(); });
    console.recorder.WriteFile("cameras", "# all drawn\n");
    console->wait_until("four views", [&] { return !console->describe("IDC_DIV_04").empty(); });
    live.click("IDC_TOOL_PLB");
    console.WaitUntilIdle();
    console.GoToDay(at(-8));
    console.WaitForCamera(1, 1, 4);
}

// A console asks for no pictures while another console has the turn to show them.
TEST(Playback, ShowsPicturesAgainWhenTheRecorderHasRestartedBehindAnotherConsole) {
    PlaybackConsole console(night());
    console.GoToDay(at(-8));
    console.WaitForCamera(1, 1, 16);
    Driver live("zncswch", {"--admin"}, {"ZORVANE_SCREENS=1280x720"});
    live.wait_for("IDC_DISP");
    live.click("IDC_DISP");
    console.recorder.Kill();
    console.WaitForCamera(-1, 1, 16);
    ASSERT_TRUE(console.recorder.Start()) << console.recorder.output();
    console.WaitUntilIdle();
    live.click("IDC_DISP");
    live.wait_text("IDC_DISP", "1");
    Driver backup("zncsbak");  // in front of the live console, which goes on drawing
    backup.click("main");
    console->click("IDC_LOGO");
    console.WaitForCamera(1, 1, 16);
    live.wait_until("it draws no more", [&] { return live.describe("IDC_DISP").empty(); });
}

TEST(Playback, OpensABackupFolderOnItsFirstDayAndReturnsToTheRecorder) {
    PlaybackConsole console(night(), "1280x720", [](RealRecorder& recorder) {
        recorder.Change<cfgSET_CAMERA>(
            [](cfgSET_CAMERA& cameras) { cameras.items[4].bEnable = 1; });
    });
    std::filesystem::create_directory(usb_stick(console.recorder) + "/empty");
    console.OpenFolder("E:\\empty");
    console->wait_for("text:There is no backup in this folder.");
    console->key("Enter");

    const BakupItem job = make_job(kBakNative, kBakRemovable, 0b10010, at(-8), at(4));
    ASSERT_EQ(BackupConsole(console.recorder, kMediaLocal).Run(job), "done");
    console->click("IDC_DIV_01");  // the backup has no recordings of the camera that is shown now
    console.OpenFolder(platform::to_utf8(job.path.c_str()));
    console->wait_text("IDC_INFO_RECORDER", "job");
    console.WaitForCursor(at(-8));
    console->wait_until("its views", [&] { return !console->describe("IDC_DIV_06").empty(); });
    console->click("IDC_DIV_16");
    console.WaitForCamera(4, 4, 16);
    console->click("IDC_PLB_FASTEST");
    console->click("IDC_PLB_PLAY");
    console->wait_until("it is past midnight",
                        [&] { return console->describe("IDC_TMLN_DATE") != date_text(at(-1)); });
    console.WaitUntilIdle();
    console->click("IDC_TAB_EVT");
    EXPECT_EQ(console->text("IDC_EVT_PAGE"), "No events") << "the motion was before midnight";

    console->click("IDC_SUBOP_BMK");
    console->click("IDC_BMK_NAME");
    console->type("The van");
    console->click("IDC_BMK_ADD");
    console->wait_text("IDC_BMK_LIST", "The van");
    const std::string folder = platform::find_path(job.path.c_str()), other = folder + " 2";
    std::filesystem::copy(folder, other, std::filesystem::copy_options::recursive);
    console.OpenFolder(platform::to_utf8(platform::suite_path(other)));
    console->wait_until("the bookmarks of another backup",
                        [&] { return console->describe("IDC_BMK_LIST").empty(); });
    console->close("IDP_BMK");

    console->click("IDC_TOOL_BAK");
    console->click("IDC_DROP_LOCAL");
    console->wait_text("IDC_INFO_RECORDER", "DVR");
    console->click("IDC_DIV_16");
    console.GoToDay(at(-8));
    console.WaitForCamera(4, 4, 16);
}

TEST(Playback, EntersABackupOfTheMinuteAtTheCursor) {
    PlaybackConsole console(night());
    usb_stick(console.recorder);
    console.GoToDay(at(-8));
    console.GoTo(at(-4));
    console->double_click("IDC_DISP", console.View(1, 16));
    console.WaitForCamera(1, 0, 1);
    console->click("IDC_TOOL_BAK");
    console->click("IDC_DROP_BAK");
    console->wait_text("IDC_BAK_FROM_TIME", clock_text(at(-4)));
    console->wait_text("IDC_BAK_TO_TIME", clock_text(at(56)));
    console->click("IDP_BAK/IDC_OK");
    console->wait_until("the job for the camera that is seen", [&] {
        std::string list = console.recorder.ReadFile("c/zorvane/baklist.xml");
        std::erase(list, '\0');  // of UTF-16
        return list.find("cambit=\"2\"") != list.npos;
    });
}

TEST(Playback, IsWorkedFromAKeypad) {
    std::optional<Wire> keypad;
    PlaybackConsole console(night(), "1280x720", [&](RealRecorder& recorder) {
        keypad.emplace(recorder, 1);
        recorder.Change<cfgSET_KEYPAD>([](cfgSET_KEYPAD& setup) { setup.items[0].bUse = 1; });
    });
    console.GoToDay(at(-8));
    keypad->Send("1 1 jog 2\n1 1 camera 3\n1 1 faster\n1 1 faster\n1 1 slower\n");
    console.WaitForCursor(at(-4));
    console.WaitForCamera(2, 3, 4);
    console->wait_text("IDC_PLB_SPEED_LBL", "× 2");
    keypad->Send("1 1 play-back\n");
    console.WaitForCursor(at(-8));
}

TEST(Playback, HidesACameraFromAUserWithoutItsRight) {
    PlaybackConsole console(night(), "1280x720", [](RealRecorder& recorder) {
        const std::u16string folder = platform::suite_path(recorder.root() + "/c/zorvane/setup");
        Account accounts;
        accounts.SetPath(folder.c_str());
        accounts.MakeDefault();
        ZNUSER& user = *accounts.GetUser(u"admin");
        Bitmask256& rights = Bitmask256::FromStruct(user.rights = Bitmask256(1));
        rights.SetBit(PMS_CAM3, 0);
        user.group[0] = 0;
        accounts.SaveUser(folder.c_str());
    });
    console.GoToDay(at(-8));
    console.WaitForCamera(4, 4, 16);
    EXPECT_THAT(console->describe("IDC_TMLN"), HasSubstr("Camera 3 disabled 0"));
    console->double_click("IDC_DISP", console.View(2, 16));
    console->click("IDC_PLB_PLAY");
    console.WaitUntilIdle();
    EXPECT_THAT(console->describe("IDC_TMLN"), HasSubstr("bar " + clock_text(at(-8))));
    console.WaitForCamera(-1, 3, 4);
}

TEST(Playback, GoesOnWhenItsRecorderIsBack) {
    PlaybackConsole console(night());
    console.GoToDay(at(-8));
    console->click("IDC_DIV_01");
    console->click("IDC_PLB_PLAY");
    console.recorder.Kill();
    console->wait_text("IDC_INFO_RECORDER", "None");
    console.WaitForCamera(-1, 0, 1);

    ASSERT_TRUE(console.recorder.Start());
    console.WaitUntilIdle();
    console.GoToDay(at(-8));
    console.WaitForCamera(0, 0, 1);
    const auto middle = [&] { return console->pixel("IDC_DISP", console.View(0, 1)); };
    const COLORREF recorded = middle();
    console->click("IDC_TAB_ADJ");
    console->click("IDP_ADJ_BR/IDC_ADJ_SLIDER", POINT{220, 12});
    EXPECT_GT(middle() & 0xFF, recorded & 0xFF);
}

TEST(Playback, KeepsTheDesktopUntilAUserHasAgreedToItsEnd) {
    PlaybackConsole console(night());
    console->end_session();
    console->wait_for("IDP_SHUTDOWN");
    console->click("IDP_SHUTDOWN/IDC_CANCEL");
    console->wait_gone("IDP_SHUTDOWN");
    console.WaitUntilIdle();
}

TEST(Playback, ShowsNothingOnceItsUserHasLoggedOut) {
    PlaybackConsole console(night());
    console.GoToDay(at(-8));
    console.WaitForCamera(0, 0, 16);
    platform::post_message(platform::HWND_BROADCAST, g_uLoginMsg, GetZnAppId(kAppWatch), -1);
    console->wait_text("IDC_INFO_RECORDER", "None");
    console.WaitForCamera(-1, 0, 16);
    EXPECT_FALSE(console->enabled("IDC_PLB_PLAY"));
}

}  // namespace
}  // namespace zntest
