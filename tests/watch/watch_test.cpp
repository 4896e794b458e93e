// What a user does with the watch console in a day. IDC_DISP describes a view by its camera's
// number and words for its state.
#include <gmock/gmock.h>

#include <optional>

#include "config/records/devices.h"
#include "config/records/ptz.h"
#include "platform/desktop/driver/testing/driver.h"
#include "tests/devices/wire.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;
using testing::HasSubstr;
using testing::Not;

class Watch : public testing::Test {
 protected:
    static constexpr int kCameras = 6;

    void open(const Driver::Words& arguments = {"--admin"}) {
        console_.emplace("zncswch", arguments, Driver::Words{"ZORVANE_SCREENS=1280x720"});
    }
    void start() {
        remove((recorder.root() + "/c/zorvane/dispinfo.xml").c_str());
        ASSERT_TRUE(recorder.Start()) << recorder.output();
        open();
        shows("1\n2\n3\n4\n5\n6\n7 unused");
    }
    void exit() {
        console().close();
        console().click("IDP_EXIT/IDC_OK");
        EXPECT_EQ(console().wait_for_end(), 0);
    }

    Driver& console() { return *console_; }
    void shows(const std::string& first_views) {
        console().wait_until("views: " + first_views, [&] {
            return console().describe("IDC_DISP").starts_with(first_views);
        });
    }
    void divide_by_four() {
        console().click("IDC_DIV_04");
        shows("1\n2\n3\n4\n");
    }
    platform::POINT quarter(int n) {
        const platform::RECT all = console().rect("IDC_DISP");
        return {(all.right - all.left) * (1 + n % 2 * 2) / 4,
                (all.bottom - all.top) * (1 + n / 2 * 2) / 4};
    }
    // Drawn cameras are bright, and all that stands in for video is dark.
    bool has_picture(platform::POINT at) { return (console().pixel("IDC_DISP", at) & 0xFF) > 0x28; }
    void wait_for_picture(platform::POINT at) {
        console().wait_until("a picture", [&] { return has_picture(at); });
    }

    void log_out() {
        console().wait_text("IDC_TOOL_LOGIN", "Log out");
        console().click("IDC_TOOL_LOGIN");
        console().click("IDC_MSGBOX_1");
        shows("logo");
    }
    void open_login() {
        console().wait_until("the login panel", [&] {
            if (!console().visible("IDP_LOGIN")) console().click("IDC_TOOL_LOGIN");
            return console().visible("IDP_LOGIN");
        });
    }
    void enter(const std::string& user, const std::string& password) {
        console().click("IDC_LOGIN_ID");
        console().key("Ctrl+A");
        console().type(user);
        console().click("IDC_LOGIN_PWD");
        console().type(password);
        console().key("Enter");
    }

    ServedRecorder recorder{kCameras};

 private:
    std::optional<Driver> console_;
};

TEST_F(Watch, ViewsAreArrangedAndTheLayoutOutlivesTheConsole) {
    start();
    divide_by_four();
    for (int n = 0; n < 4; ++n) wait_for_picture(quarter(n));
    console().click("IDC_DIV_04");
    shows("5\n6\n7 unused");
    wait_for_picture(quarter(1));
    EXPECT_FALSE(console().enabled("IDC_CAM_07"));

    console().drag("IDC_DISP", quarter(0), "IDC_DISP", quarter(1));
    shows("6\n5 selected\n");
    console().drag("IDC_CAM_02", {}, "IDC_DISP", quarter(2));
    shows("6\n5\n2\n");
    console().double_click("IDC_DISP", quarter(2));
    shows("2 selected\n");
    console().double_click("IDC_DISP");
    shows("6\n5\n2 selected\n");

    console().click("IDC_DIV_FULL");
    console().wait_gone("IDP_TOOL");
    console().click("IDC_DISP");

    // A camera that is shown alone must not end up in the layout.
    console().click("IDC_CAM_03");
    shows("3 selected\n");
    exit();
    open();
    shows("6\n5\n2\n");

    console().click("IDC_DIV_CYCLE");
    shows("9 unused");
    console().double_click("IDC_CAM_LBL");
    shows("1\n2\n3\n4\n5\n6\n7 unused");
    EXPECT_EQ(console().describe("IDC_DIV_CYCLE"), "");
    exit();
}

TEST_F(Watch, AUserSeesOnlyWhatHeMayAndOnlyAfterHisPassword) {
    recorder.AddUser(u"clerk", {PMS_WATCH_LOGIN}, kEveryCamera & ~4);
    recorder.AddUser(u"new", {PMS_WATCH_LOGIN}, kEveryCamera,
                     [](ZNUSER& user) { user.first_login = user.change_password = 1; });
    start();
    log_out();
    EXPECT_FALSE(console().enabled("IDC_DIV_04"));

    open_login();
    EXPECT_THAT(console().describe("IDC_LOGIN_ID"), Not(HasSubstr("hhhhh")));
    enter("clerk", "let me IN");
    console().wait_text("IDC_LOGIN_MSG", "Wrong user or password");
    shows("logo");
    enter("clerk", "let me in");
    shows("1\n2\n3 hidden\n4\n");
    console().click("IDC_DIV_04");
    wait_for_picture(quarter(3));
    EXPECT_FALSE(has_picture({quarter(2).x - 100, quarter(2).y}));
    EXPECT_FALSE(console().enabled("IDC_TOOL_IPLB"));
    console().close();
    console().wait_text("IDC_MSGBOX_TEXT", "may stop the recorder");
    console().key("Enter");
    log_out();

    open_login();
    enter("new", "let me in");
    console().click("IDP_NEW_PWD/IDC_CANCEL");
    console().wait_text("IDC_LOGIN_MSG", "needs a new password");
    enter("new", "let me in");
    for (const char* field : {"IDC_NEW_PWD", "IDC_NEW_PWD_AGAIN"}) {
        console().click(field);
        console().type("my own");
    }
    console().key("Enter");
    shows("1\n2\n3\n4\n5\n");
    log_out();
    open_login();
    enter("new", "my own");
    shows("1\n2\n3\n4\n5\n");
}

TEST_F(Watch, ItTellsOfEventsRecordsReplaysAndOutlivesItsRecorder) {
    start();
    divide_by_four();
    recorder.WriteFile("cameras", "2: off\n");
    shows("1\n2 lost\n");
    console().wait_text("IDC_LOG", "Camera 2\tVideo loss");
    recorder.WriteFile("cameras", "");
    recorder.WriteFile("alarm-inputs", "3\n");
    console().wait_text("IDC_LOG", "Alarm In 3");
    recorder.WriteFile("alarm-inputs", "");
    shows("1\n2\n");

    console().click("IDC_TOOL_IREC");
    console().wait_text("IDC_MSGBOX_TEXT", "Click a camera");
    console().key("Enter");
    console().click("IDC_DISP", quarter(0));
    console().click("IDC_TOOL_IREC");
    shows("1 recording selected\n");
    console().click("IDC_TOOL_IREC");
    console().click("IDC_TOOL_IPLB");
    shows("1 replay selected\n");
    shows("1 selected\n");  // at its end

    recorder.Kill();
    console().wait_text("main", "no connection");
    shows("logo");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    console().wait_text("IDC_DISP", "4\n");
    EXPECT_EQ(console().describe("IDC_DISP"), "1\n2\n3\n4\n");
    wait_for_picture(quarter(0));
    exit();
}

TEST_F(Watch, PanelAndKeypadTurnTheSelectedCameraAndAlwaysStopIt) {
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
    constexpr char kStop[] = "FF 02 00 00 00 00", kLeft[] = "FF 02 00 04";
    start();
    divide_by_four();

    console().click("IDC_DISP", quarter(1));
    console().wait_text("IDC_PTZ_NUM", "02");
    console().press("IDC_PTZ_LEFT");
    hears(kLeft);
    console().move("IDC_DISP");
    console().release();
    hears(kStop);
    console().click("IDC_PTZ_GO");
    hears("FF 02 00 07 00 01");

    keys.Send("1 1 move 9 5 0\n1 1 move 2 -5 0\n1 1 move 2 0 0\n1 1 zoom-in 2\n1 1 camera 3\n");
    hears(kLeft);
    hears(kStop);
    hears("FF 02 00 20");
    hears(kStop);
    shows("1\n2\n3 selected\n");
    console().wait_for("IDP_SVRSTS");
    exit();
}

}  // namespace
}  // namespace zntest
