// What all consoles do alike, since they share ConsoleFrame: they show the cameras of the recorder,
// and follow it when it changes or goes.
#include <gtest/gtest.h>

#include "config/records/cameras.h"
#include "platform/desktop/driver/testing/driver.h"
#include "services/identity/server_info.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

TEST(LeastConsole, ItNamesTheCamerasAndFollowsTheRecorder) {
    ServedRecorder recorder;
    zn::SetServerLoginInfo(u"", u"", recorder.port());
    Driver console("znleast");
    console.wait_for("IDC_NAMES");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    console.wait_text("IDC_NAMES", "Camera 1");

    Peer owner = recorder.LogIn();
    auto cameras = record_of<zn::cfgSET_CAMERA>(owner);
    cameras.items[0].szName = u"Front door";
    save_record(owner, cameras);
    console.wait_text("IDC_NAMES", "Front door");

    recorder.Kill();
    console.wait_until("no names", [&] { return console.text("IDC_NAMES").empty(); });
    console.close();
    EXPECT_EQ(console.wait_for_end(), 0);
}

}  // namespace
}  // namespace zntest
