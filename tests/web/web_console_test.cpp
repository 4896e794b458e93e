// The web watch console on a PC of its own. It reaches the recorder by the machine's network
// address: at 127.0.0.1 every user would have every right.
#include <arpa/inet.h>
#include <gmock/gmock.h>

#include "common/accounts/rights.h"
#include "config/records/network.h"
#include "config/records/ptz.h"
#include "net/sockets/address.h"
#include "platform/desktop/driver/testing/driver.h"
#include "tests/devices/wire.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;
using testing::HasSubstr;

constexpr char kFirstFour[] = "1\n2\n3 hidden\n4\n";

class WebConsole : public testing::Test {
 protected:
    void SetUp() override {
        if (sock_hostaddr() == htonl(INADDR_LOOPBACK)) GTEST_SKIP() << "no network address";
    }

    // Starts the console with the recorder and the login on the standard input, as the web page's
    // login program does.
    Driver open(const char* user) const {
        const std::string host = inet_ntoa({sock_hostaddr()});
        recorder.WriteFile("line", "-a:\"" + host + "\" -p:\"" + std::to_string(recorder.port()) +
                                       "\" -i:\"" + user + "\" -w:\"let me in\"\n");
        EXPECT_TRUE(freopen((recorder.root() + "/line").c_str(), "r", stdin));
        return Driver("znkrostdwebwch", {"-"},
                      {"ZORVANE_ROOT=" + viewer.path(), "ZORVANE_SCREENS=1280x720"});
    }

    ServedRecorder recorder{6};
    TempFolder viewer;
};

TEST_F(WebConsole, ItShowsAndTurnsTheCamerasThatTheUserMaySeeAndFollowsTheRecorder) {
    const Wire bus(recorder, 3);
    recorder.Change<cfgSET_PTZ_CAM>([](cfgSET_PTZ_CAM& cameras) {
        cfgSET_PTZINFO& second = cameras.items[1];
        second.bPTZUsed = 1;
        second.szPTZModelName = u"Pelco D";
        second.nPTZAddress = 2;
        second.uPort = 3;
    });
    recorder.AddUser(u"ann", {PMS_WATCH_LOGIN, PMS_WATCH_PTZ}, kEveryCamera & ~(1 << 2));
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Driver console = open("ann");
    const auto shows = [&](const std::string& views) {
        console.wait_until(views, [&] { return console.describe("IDC_DISP").starts_with(views); });
    };
    shows(kFirstFour);
    EXPECT_FALSE(console.visible("IDP_PTZ"));

    console.click("IDC_DIV_04");
    console.click("IDC_CAM_02");
    shows("2 selected\n");
    console.click("IDC_TOOL_PTZ");
    console.press("IDC_PTZ_LEFT");
    EXPECT_THAT(bus.ReceiveHex(7), HasSubstr("FF 02 00 04"));
    console.release();

    console.click("IDC_DIV_FULL");
    console.wait_gone("IDP_PTZ");
    console.click("IDC_DISP");
    console.wait_for("IDP_PTZ");
    console.click("IDC_CAM_01");  // which does not turn
    console.click("IDC_TOOL_PTZ");
    console.wait_gone("IDP_PTZ");

    recorder.Kill();
    shows("logo");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    shows(kFirstFour);
    console.close();
    EXPECT_EQ(console.wait_for_end(), 0);
}

TEST_F(WebConsole, ItWaitsForARecorderThatIsAway) {
    recorder.AddUser(u"ann", {PMS_WATCH_LOGIN}, kEveryCamera & ~(1 << 2));
    Driver console = open("ann");
    console.wait_for("IDC_DISP");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    console.wait_until("its cameras",
                       [&] { return console.describe("IDC_DISP").starts_with(kFirstFour); });
}

TEST_F(WebConsole, ItTellsWhyAUserIsNotLetIn) {
    recorder.AddUser(u"bob", {}, kEveryCamera);
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    const auto is_told = [&](const char* user, const char* text) {
        Driver console = open(user);
        console.wait_text("IDC_MSGBOX_TEXT", text);
        console.click("IDC_MSGBOX_1");
        console.close();
        EXPECT_EQ(console.wait_for_end(), 0);
    };
    is_told("bob", "may not use the watch console");
    Peer owner = recorder.LogIn();
    auto network = record_of<cfgSET_NETINFO>(owner);
    network.bAllowWebDVR = 0;
    ASSERT_EQ(save_record(owner, network), 0u);
    is_told("owner", "does not allow connections from the web");
}

}  // namespace
}  // namespace zntest
