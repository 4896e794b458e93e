// Starts a package as a click on it does, and uses it as its owner would.
#include <signal.h>

#include <filesystem>
#include <fstream>

#include "client/media/backup/package/package_reader.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "tests/backups/backup_console.h"
#include "tests/backups/targets.h"
#include "tests/display/footage.h"

namespace zntest {
namespace {

class StartedPackage : public testing::Test {
 protected:
    void SetUp() override {
        Recordings{.cameras = 1, .seconds = 10}.write();
        // Removes the stand-ins of other tests. The recorder's start then links the real programs.
        for (const char* name : {"viewer", "znextviewer", "znkroviewer"})
            std::filesystem::remove_all(platform::root_folder() + "/c/zorvane/" + name);
        recorder_.Launch();
        BackupConsole console(recorder_, kMediaLocal);
        const BakupItem job = make_job(kBakPackage, kBakRemovable, 1, noon(), noon() + 10'000);
        ASSERT_EQ(console.Run(job), "done");
        folder_ = platform::find_path(job.path.str());
        if (const char* keep = getenv("ZN_PICTURES")) {
            std::filesystem::copy(folder_, std::string(keep) + "/package",
                                  std::filesystem::copy_options::recursive);
        }
    }
    // What the package leaves where it unpacks itself.
    std::string left() const {
        std::string names;
        for (const auto& entry : std::filesystem::directory_iterator(place_.path()))
            names += entry.path().filename().string() + " ";
        return names;
    }
    Driver::Words settings() const {
        return {"QT_QPA_PLATFORM=offscreen", "TMPDIR=" + place_.path(),
                "DISPLAY=", "ZORVANE_SOUND=none", "ZORVANE_SCREENS=420x400"};
    }

    RealRecorder recorder_{{.cameras = 0, .room_mb = 2000, .on_this_pc = true}};
    TestDrive stick_{u'E'};
    TempFolder place_;
    std::string folder_;
};

TEST_F(StartedPackage, PlaysPausesSeeksAndLeavesNothing) {
    Driver viewer(folder_ + "/sfxviewer.com", {}, settings());
    viewer.wait_for("IDC_VWR_DISP");
    const auto position = [&] { return std::stoi(viewer.describe("IDC_VWR_POS")); };
    viewer.wait_until("it plays", [&] { return position() > 5; });
    EXPECT_LE(viewer.rect("main").right, 420) << "it is larger than the screen";
    viewer.click("IDC_VWR_PAUSE");
    const int paused = position();
    viewer.click("IDC_VWR_PLAY");
    viewer.wait_until("it goes on", [&] { return position() > paused; });
    viewer.click("IDC_VWR_STOP");
    EXPECT_EQ(position(), 0);
    viewer.click("IDC_VWR_POS", platform::POINT{350, 12});
    EXPECT_GT(position(), 10);
    if (const char* keep = getenv("ZN_PICTURES")) viewer.picture(std::string(keep) + "/viewer.png");
    EXPECT_NE(left(), "");
    viewer.close();
    EXPECT_EQ(viewer.wait_for_end(), 0);
    EXPECT_TRUE(eventually([&] { return left().empty(); })) << left();
}

TEST_F(StartedPackage, ClearsAwayWhatAKilledOneHasLeftAndNothingElse) {
    const std::string package = folder_ + "/sfxviewer.com";
    const auto start = [&] {
        auto viewer = std::make_unique<Driver>(package, Driver::Words{}, settings());
        viewer->wait_for("IDC_VWR_DISP");
        return viewer;
    };
    const auto killed = start(), watched = start();
    kill(killed->pid(), SIGKILL);
    killed->wait_for_end();
    start();
    EXPECT_EQ(left().find("_00000002"), std::string::npos) << left();
    EXPECT_NE(left().find("znsfxvwr_00000001"), std::string::npos) << left();
    EXPECT_TRUE(watched->visible("IDC_VWR_DISP"));
}

TEST_F(StartedPackage, OneThatIsDamagedSaysSoAtItsEnd) {
    const std::string package = folder_ + "/sfxviewer.com";
    PackageReader reader;
    ASSERT_TRUE(reader.open(platform::suite_path(package).c_str()));
    std::fstream(package, std::ios::in | std::ios::out | std::ios::binary)
        .seekp(reader.index().back().offset)
        .write(std::string(sizeof(tagSfxHdr), 0).data(), sizeof(tagSfxHdr));
    Driver viewer(package, {}, settings());
    viewer.wait_for("IDC_VWR_DISP");
    viewer.click("IDC_VWR_POS", platform::POINT{250, 12});
    viewer.wait_text("IDP_MSGBOX", "is damaged");
}

TEST_F(StartedPackage, OneThatWasCutSaysSoAndUnpacksNothing) {
    const std::string package = folder_ + "/sfxviewer.com";
    std::filesystem::resize_file(package, std::filesystem::file_size(package) / 2);
    Driver viewer(package, {}, settings());
    EXPECT_EQ(viewer.wait_for_end(), 1);
    EXPECT_EQ(left(), "");
}

}  // namespace
}  // namespace zntest
