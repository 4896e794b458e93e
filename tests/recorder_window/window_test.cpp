#include <gmock/gmock.h>
#include <signal.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "app/common/programs/messages.h"
#include "app/common/programs/programs.h"
#include "common/time/utime.h"
#include "config/records/system.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/desktop/numbers.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "platform/windows/message.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "tests/recorder/playback.h"
#include "tests/recorder/real_recorder.h"

namespace zntest {
namespace {

namespace fs = std::filesystem;
using namespace zn;
using testing::HasSubstr;
using testing::Not;

constexpr char kProgram[] = "znkrostdsvr", kLog[] = "IDC_SVR_LOG_LIST", kBox[] = "IDP_MSGBOX";
constexpr char kYes[] = "IDC_MSGBOX_1", kNo[] = "IDC_MSGBOX_2";

utime time_now() { return getcurutime(); }

std::string content_of(const fs::path& file) {
    return (std::stringstream() << std::ifstream(file).rdbuf()).str();
}

// Prepares a recorder on the test's own PC. The driver starts it with its window.
class RecorderWindow : public testing::Test {
 protected:
    RecorderWindow() {
        SetZnAppId(kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppWatch);
        fs::remove_all(drive_);
        fs::create_directories(drive_);
    }

    void MakeStore() {
        ASSERT_TRUE(pc_.Start()) << pc_.output();
        ASSERT_EQ(pc_.Stop(), 0) << pc_.output();
    }
    void MakeOldStore() {
        MakeStore();
        SchemaImage schema = read_schema(pc_.storage())->image;
        schema.head.version = kOldSchemaVersion;
        write_schema(pc_.storage(), schema);
    }

    static void ClickDriveD(Driver& window) {
        window.click("IDC_DBA_ALLOC", platform::POINT{150, 105});
    }
    static void WaitUntilRecording(Driver& window) {
        window.wait_until("recording", [&] { return window.enabled("IDC_SVR_STOP"); });
        window.wait_text(kLog, "Picture is there");
    }
    static int Terminate(Driver& window) {
        kill(window.pid(), SIGTERM);
        return window.wait_for_end();
    }

    RealRecorder pc_{{.cameras = 1, .on_this_pc = true}};
    const fs::path drive_ = pc_.root() + "/d", programs_ = pc_.root() + "/c/zorvane";
};

TEST_F(RecorderWindow, ADriveIsFormattedAndAllocatedByClicksAndRecordingStarts) {
    std::ofstream(drive_ / "holiday.jpg") << "old";
    Driver window(kProgram);
    ClickDriveD(window);
    window.wait_text(kBox, drive_);
    window.click(kYes);
    window.wait_text(kBox, "is formatted");
    window.click(kYes);
    EXPECT_FALSE(fs::exists(drive_ / "holiday.jpg"));
    window.click("IDP_SVR_DBALLOC/IDC_OK");
    WaitUntilRecording(window);

    window.click("IDC_SVR_STOP");
    EXPECT_FALSE(window.enabled("IDC_SVR_STOP"));
    window.click("IDC_SVR_START");
    const utime restarted = time_now();
    EXPECT_TRUE(
        eventually([&] { return play_all(pc_.storage(), 0).count(restarted, time_now()) > 0; }));

    window.end_session();
    window.click("main", platform::POINT{1254, -14});  // its X
    window.click(kNo);
    EXPECT_TRUE(window.enabled("IDC_SVR_STOP"));
    window.close();
    window.click(kYes);
    EXPECT_EQ(window.wait_for_end(), 0);
}

TEST_F(RecorderWindow, AFormatThatFailsIsToldAndReleasedRecordingsComeBack) {
    MakeStore();
    const utime released = time_now();
    fs::rename(drive_ / "ZNB", drive_ / "ZNB_Release");
    fs::remove(programs_ / "dbinfo.xml");
    platform::Drive drive = *platform::find_drive(u'D');
    drive.formattable = false;
    platform::set_drive(drive);

    Driver window(kProgram);
    ClickDriveD(window);
    window.click(kYes);
    window.wait_text(kBox, "could not be formatted");
    window.click(kYes);
    window.click("IDP_SVR_DBALLOC/IDC_OK");
    WaitUntilRecording(window);
    EXPECT_EQ(Terminate(window), 0);
    EXPECT_GT(play_all(pc_.storage(), 0).count(0, released), 0);
}

TEST_F(RecorderWindow, RecordingsThatAreNoLongerMarkedAsGivenUpAreSetAside) {
    const fs::path drive = pc_.root() + "/e";
    for (const char* folder : {"ZNB_Release", "ZNB_Free"}) fs::create_directories(drive / folder);
    std::ofstream(drive / "ZNB_Release/dbschema.dat") << "new";
    platform::set_drive(
        {u'E', platform::DriveKind::kFixed, false, false, u"", drive, uint64_t{4} << 30});

    Driver window(kProgram);
    window.right_click("IDC_DBA_ALLOC", platform::POINT{150, 175});
    ClickDriveD(window);
    window.click(kNo);
    window.click("IDP_SVR_DBALLOC/IDC_OK");
    WaitUntilRecording(window);
    EXPECT_EQ(content_of(drive / "ZNB_Free(1)/dbschema.dat"), "new");
    EXPECT_EQ(Terminate(window), 0);
    platform::detach_drive(u'E');  // the other tests record on D:
}

TEST_F(RecorderWindow, TheDriveDialogEndsWithCancelAMessageOrASignal) {
    Driver cancelled(kProgram);
    cancelled.click("IDP_SVR_DBALLOC/IDC_CANCEL");
    EXPECT_EQ(cancelled.wait_for_end(), 0);

    Driver told(kProgram);
    told.wait_for("IDP_SVR_DBALLOC");
    constexpr uint32_t kExit = 2076;
    const uint32_t id = GetZnAppId(kAppServer);
    platform::post_message(GetZnAppFrameWnd(id), kExit, id, 0);
    EXPECT_EQ(told.wait_for_end(), 0);

    Driver stopped(kProgram);
    ClickDriveD(stopped);
    stopped.wait_for(kBox);
    EXPECT_EQ(Terminate(stopped), 0);
    EXPECT_TRUE(fs::is_empty(drive_));
}

TEST_F(RecorderWindow, AnOldStoreIsTouchedOnlyAfterAnAnswer) {
    MakeOldStore();
    Driver stopped(kProgram);
    stopped.wait_for(kBox);
    EXPECT_EQ(Terminate(stopped), 0);
    ASSERT_TRUE(read_schema(pc_.storage())->image.is_old());

    Driver agreed(kProgram);
    agreed.wait_text("IDC_SVR_DBLOADING", "..");
    agreed.click(kYes);
    WaitUntilRecording(agreed);
    EXPECT_FALSE(agreed.visible("IDP_SVR_DBLOADING"));
    EXPECT_EQ(Terminate(agreed), 0);
    EXPECT_FALSE(read_schema(pc_.storage())->image.is_old());
}

TEST_F(RecorderWindow, AnOldStoreThatIsNotWantedIsSetAside) {
    MakeOldStore();
    Driver window(kProgram);
    window.click(kNo);
    window.wait_text(kBox, "were not converted");
    window.click(kYes);
    EXPECT_EQ(window.wait_for_end(), 1);
    EXPECT_TRUE(fs::exists(drive_ / "ZNB_Free"));
}

TEST_F(RecorderWindow, ThereIsOneRecorderWithOrWithoutAWindow) {
    ASSERT_TRUE(pc_.Start()) << pc_.output();
    EXPECT_THAT(content_of("/proc/" + std::to_string(pc_.pid()) + "/maps"), Not(HasSubstr("Qt")));
    EXPECT_EQ(Driver(kProgram).wait_for_end(), 1);
    ASSERT_EQ(pc_.Stop(), 0);

    Driver first(kProgram);
    WaitUntilRecording(first);
    EXPECT_FALSE(pc_.Start());
    first.post("main", platform::WM_SYSCOMMAND, platform::SC_MINIMIZE);
    first.wait_until("it is minimised", [&] { return first.tree().empty(); });
    EXPECT_EQ(Driver(kProgram).wait_for_end(), 0);
    EXPECT_THAT(first.tree(), HasSubstr(kLog));

    ExitZnApp(GetZnAppId(kAppSetup), 0);
    first.click("IDC_SVR_STOP");
    first.click("IDC_SVR_START");
    EXPECT_TRUE(ExitZnApp(GetZnAppId(kAppServer), 60'000));
    EXPECT_EQ(first.wait_for_end(), 0);
}

TEST_F(RecorderWindow, ItStaysThroughARestartAndEndsAtItsKeys) {
    MakeStore();
    Driver window(kProgram);
    WaitUntilRecording(window);
    constexpr uint32_t kRestartPc = 13027;
    platform::post_message(platform::find_window(u"znsvr_workspace", nullptr), kRestartPc, 0, 0);
    window.wait_until("it records again", [&] {
        return testing::Value(window.describe(kLog),
                              testing::ContainsRegex("the recorder restarts.*Picture is there"));
    });
    window.click(kLog);
    window.key("Ctrl+Shift+Alt+F4");
    EXPECT_EQ(window.wait_for_end(), 0);
}

TEST_F(RecorderWindow, ACrashWithoutAWindowLeavesAReport) {
    ASSERT_TRUE(pc_.Start()) << pc_.output();
    kill(pc_.pid(), SIGABRT);
    EXPECT_NE(pc_.Wait(), 0);
    std::string reports;
    for (const auto& file : fs::directory_iterator(programs_)) {
        if (file.path().filename().string().starts_with("errorlog-")) reports += content_of(file);
    }
    EXPECT_THAT(reports, testing::ContainsRegex("Program: znkrostdsvr.*SIGABRT.*Stack:"));
}

// A script stands in for the console's program, and a window of the test for the console's window.
TEST_F(RecorderWindow, TheBackupConsoleIsStartedForAJobAndEndedWithTheRecorder) {
    const fs::path script = programs_ / "zncsbak", started = programs_ / "started";
    const uint32_t id = GetZnAppId(kAppBackup);
    const auto order_backup = [] {
        platform::send_message(platform::HWND_BROADCAST, g_uChkBakupConsoleMsg, 0, 0);
    };
    ASSERT_TRUE(pc_.Start()) << pc_.output();
    fs::remove(script);
    order_backup();
    order_backup();
    ASSERT_TRUE(pc_.WaitForOutput("the backup console does not start"));

    std::ofstream(script) << "#!/bin/sh\necho once >> started\n";
    fs::permissions(script, fs::perms::owner_all);
    order_backup();
    order_backup();
    ASSERT_TRUE(eventually([&] { return fs::exists(started); }));

    platform::CREATESTRUCT how{};
    how.class_name = frame_class_name(id);
    how.title = app_window_title(id);
    platform::register_class(how.class_name.c_str(), 0, platform::kDefaultProc);
    const platform::HWND console = platform::create_window(how);
    const auto hears = [&](uint32_t message) {
        return eventually([&] {
            platform::MSG got;
            return platform::take_message(got) && got.message == message && got.wParam == id;
        });
    };
    platform::post_message(platform::HWND_BROADCAST, g_uChkBakupConsoleMsg, 0, 0);
    EXPECT_TRUE(hears(g_uStartBackupMsg));
    kill(pc_.pid(), SIGTERM);
    EXPECT_TRUE(hears(g_uExitAppMsg));
    platform::destroy_window(console);
    EXPECT_EQ(pc_.Wait(), 0);
    EXPECT_EQ(content_of(started), "once\n");
    EXPECT_THAT(pc_.output(), Not(testing::ContainsRegex("does not start.*does not start")));
}

TEST_F(RecorderWindow, TheSettingsOfferTheLanguagesOfTheSkin) {
    pc_.Change<cfgSET_LANGUAGE>([](cfgSET_LANGUAGE& record) {
        record.szLang = u"Klingon";
        record.items = {{7, u"Klingon"}};
    });
    MakeStore();
    pc_.Change<cfgSET_LANGUAGE>([](cfgSET_LANGUAGE& record) {
        EXPECT_TRUE(record.szLang == u"English");
        EXPECT_TRUE(std::ranges::any_of(
            record.items, [](const auto& item) { return item.szLangName == u"English"; }));
        EXPECT_EQ(record.items.get(0).uLangID, 0);
    });
}

}  // namespace
}  // namespace zntest
