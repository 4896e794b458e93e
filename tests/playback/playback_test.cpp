#include <filesystem>
#include <fstream>

#include "app/common/programs/messages.h"
#include "app/context/recorders/app_ctx.h"
#include "config/records/cameras.h"
#include "media/image/watermark.h"
#include "platform/disks/drives.h"
#include "platform/geometry.h"
#include "platform/windows/message.h"
#include "services/identity/app_id.h"
#include "store/blockdb/formats.h"
#include "tests/playback/playback_console.h"

namespace zntest {
namespace {

using platform::POINT;
using testing::HasSubstr;
using testing::Not;

utime at(int seconds) { return midnight() + seconds * kSecond; }

// Five cameras, from eight seconds before midnight to four after it. The second sees motion.
Recordings night() {
    const auto motion = [](int camera, int, tagZNBFRAME& frame) {
        if (camera == 1 && frame.time >= at(-5) && frame.time < at(-3)) frame.type = kSpanMotion;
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

    console->click("IDC_TAB_EVT");
    console->wait_text("IDC_EVT_PAGE", "No events");
    console->click("IDC_EVT_CAM");
    console->key("Down");
    console->key("Enter");
    console->wait_text("IDC_EVT_LIST", clock_text(at(-5)) + "\tMotion");
    console->double_click("IDC_EVT_LIST", POINT{40, 36});
    console.WaitForCursor(at(-5));

    console->click("IDC_PLB_STEP_BACK");
    console.WaitForCursor(at(-6));
    console->click("IDC_PLB_STEP");
    console.WaitForCursor(at(-5));

    console->click("IDC_PLB_FASTEST");
    console->click("IDC_PLB_PLAY");
    console->wait_until("it has left that day", [&] {
        return console->describe("IDC_TMLN_DATE").find(date_text(at(-1))) == std::string::npos;
    });
    console.WaitUntilIdle();  // behind yesterday come today's recordings, and their end

    console.GoToDay(at(0));
    console->click("IDC_PLB_LAST");
    console.WaitForCursor(at(3));
    console->click("IDC_PLB_PLAY_BACK");
    console.WaitForCursor(at(-8));
    console.WaitUntilIdle();

    console->close();
    EXPECT_EQ(console->wait_for_end(), 0);
}

TEST(Playback, ShowsEachChosenCameraAsItWasAtTheCursor) {
    PlaybackConsole console(night());
    console.GoToDay(at(-8));
    console->click("IDC_DIV_04");
    for (int camera = 0; camera < 4; ++camera) console.WaitForCamera(camera, camera, 4);
    console->click("IDC_DIV_04");
    console.WaitForCamera(4, 0, 4);
    console.WaitForCamera(-1, 1, 4);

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

    // The corner of these pictures has a square of another brightness.
    const auto beside_square = [&] { return console->pixel("IDC_DISP", POINT{54, 34}); };
    EXPECT_EQ(beside_square(), recorded);
    console->click("IDC_ADJ_ZOOM_IN");
    for (int step = 0; step < 4; ++step) console->click("IDC_DISP", POINT{1, 1});
    EXPECT_NE(beside_square(), recorded);
    console->click("IDC_SUBOP_FIT");
    EXPECT_EQ(beside_square(), recorded);

    console->click("IDC_SUBOP_SNAPSHOT");
    console->click("IDC_FILE_NAME");
    console->key("Ctrl+A");
    console->type("door");
    console->key("Enter");
    console->wait_gone("IDP_FILE");
    ASSERT_TRUE(eventually([&] { return !IsDamagedWmarkImg(u"E:\\door.bmp"); }));
    const RECT display = console->rect("IDC_DISP");
    EXPECT_GT(std::filesystem::file_size(stick + "/door.bmp"),
              3u * platform::width_of(display) * platform::height_of(display));

    console->click("IDC_SUBOP_BMK");
    console->click("IDC_BMK_NAME");
    console->type("The van");
    console->click("IDC_BMK_ADD");
    console->close();
    EXPECT_EQ(console->wait_for_end(), 0);

    console.Start();
    console->click("IDC_SUBOP_BMK");
    console->wait_text("IDC_BMK_LIST", "The van");
    console->double_click("IDC_BMK_LIST", POINT{40, 36});
    console.WaitForCursor(at(-4));
}

TEST(Playback, OpensABackupFolderOnItsFirstDayAndReturnsToTheRecorder) {
    PlaybackConsole console(night());
    const std::string stick = usb_stick(console.recorder);
    std::filesystem::create_directory(stick + "/night");
    std::filesystem::copy(console.recorder.root() + "/d/ZNB", stick + "/night/ZNB",
                          std::filesystem::copy_options::recursive);
    console->click("IDC_SUBOP_OPEN");
    console->click("IDC_FILE_NAME");
    console->key("Ctrl+A");
    console->type("E:\\night\\ZNB");
    console->click("IDC_FILE_OPEN");
    console->wait_text("IDC_INFO_RECORDER", "night");
    console.WaitForCursor(at(-8));
    console.WaitForCamera(4, 4, 16);
    console->click("IDC_PLB_FASTEST");
    console->click("IDC_PLB_PLAY");
    console->wait_until("it is past midnight",
                        [&] { return console->describe("IDC_TMLN_DATE") != date_text(at(-1)); });
    console.WaitUntilIdle();

    console->click("IDC_TOOL_BAK");
    console->click("IDC_DROP_LOCAL");
    console->wait_text("IDC_INFO_RECORDER", "DVR");
    console.GoToDay(at(-8));
    console.WaitForCamera(4, 4, 16);
}

TEST(Playback, EntersABackupOfTheMinuteAtTheCursor) {
    PlaybackConsole console(night());
    usb_stick(console.recorder);
    console.GoToDay(at(-8));
    console.GoTo(at(-4));
    console->click("IDC_TOOL_BAK");
    console->click("IDC_DROP_BAK");
    console->wait_text("IDC_BAK_FROM_TIME", clock_text(at(-4)));
    console->wait_text("IDC_BAK_TO_TIME", clock_text(at(56)));
    console->click("IDP_BAK/IDC_OK");
    EXPECT_TRUE(
        eventually([&] { return console.recorder.ReadFile("c/zorvane/baklist.xml") != ""; }));
}

TEST(Playback, GoesOnWhenItsRecorderIsBack) {
    PlaybackConsole console(night());
    console.GoToDay(at(-8));
    console->click("IDC_PLB_PLAY");
    console.recorder.Kill();
    console->wait_text("IDC_INFO_RECORDER", "None");
    console.WaitForCamera(-1, 0, 16);

    ASSERT_TRUE(console.recorder.Start());
    console.WaitUntilIdle();
    console.GoToDay(at(-8));
    console.WaitForCamera(3, 3, 16);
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
