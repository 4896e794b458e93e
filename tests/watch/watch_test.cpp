// What a user does with the views of the watch console in a day.
#include <gmock/gmock.h>

#include "config/records/events.h"
#include "platform/desktop/numbers.h"
#include "services/identity/server_info.h"
#include "tests/watch/watch_console.h"

namespace zntest {
namespace {

using namespace zn;

class Watch : public testing::Test, protected WatchConsole {};

TEST_F(Watch, ViewsAreArrangedAndTheLayoutOutlivesTheConsole) {
    start();
    divide_by_four();
    for (int n = 0; n < 4; ++n) wait_for_picture(view(n));
    console().click("IDC_DIV_04");
    shows("5\n6\n7 unused");
    wait_for_picture(view(1));
    console().click("IDC_DISP", view(1));
    console().click("IDC_DIV_09");
    shows("1\n2\n3\n4\n5\n6 selected\n");
    console().click("IDC_DIV_04");
    shows("1\n2\n3\n4\n");
    console().click("IDC_DIV_04");
    shows("5\n6\n");
    EXPECT_FALSE(console().enabled("IDC_CAM_07"));

    console().drag("IDC_DISP", view(0), "IDC_DISP", view(1));
    shows("6\n5 selected\n");
    console().drag("IDC_CAM_02", {}, "IDC_DISP", view(2));
    shows("6\n5\n2\n");
    console().double_click("IDC_DISP", view(2));
    shows("2 selected\n");
    console().double_click("IDC_DISP");
    shows("6\n5\n2 selected\n");

    console().click("IDC_DIV_FULL");
    console().wait_gone("IDP_TOOL");
    // The second press must not reach the button that would lie there without full screen.
    const platform::RECT screen = console().rect("IDC_DISP");
    console().double_click("IDC_DISP", platform::POINT{screen.right - screen.left - 10, 10});
    shows("5 selected\n");
    console().double_click("IDC_DISP");
    shows("6\n5 selected\n2\n");
    console().click("IDC_DISP");

    // A camera that is shown alone must not end up in the layout.
    console().click("IDC_CAM_03");
    shows("3 selected\n");
    exit();
    open();
    shows("6\n5\n2\n");

    console().click("IDC_DIV_CYCLE");
    shows("1\n2\n3\n4\n");  // it skips pages without a camera in use
    // The sequence must not turn the page during the drag.
    console().drag("IDC_DISP", view(0), "IDC_DISP", view(1));
    shows("2\n1 selected\n");
    console().wait_until("no sequence",
                         [&] { return console().describe("IDC_DIV_CYCLE").empty(); });
    console().double_click("IDC_CAM_LBL");
    shows("1\n2\n3\n4\n5\n6\n");
    EXPECT_EQ(console().describe("IDC_DISP").find("unused"), std::string::npos);
    EXPECT_EQ(console().describe("IDC_DIV_CYCLE"), "");
    exit();
}

TEST_F(Watch, ItHasAsManyViewsAsThereAreCamerasInUseUntilItsUserWantsOthers) {
    const auto shows_only = [&](const std::string& views) {
        console().wait_until("only " + views,
                             [&] { return console().describe("IDC_DISP") == views; });
    };
    recorder.WriteFile("cameras", "2: off\n3: off\n4: off\n5: off\n6: off\n");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    open();
    shows_only("1\n");
    console().click("IDC_DISP");
    recorder.WriteFile("cameras", "5: off\n6: off\n");
    shows_only("1 selected\n2\n3\n4\n");
    console().drag("IDC_DISP", view(0), "IDC_DISP", view(3));
    recorder.WriteFile("cameras", "2: off\n3: off\n4: off\n5: off\n6: off\n");
    console().wait_until("camera 4 off", [&] { return !console().enabled("IDC_CAM_04"); });
    console().wait_text("IDC_DISP", "1 selected");
    exit();
    recorder.WriteFile("cameras", "# all drawn\n");
    open();
    shows_only("4\n2\n3\n1\n5\n6\n");
    console().double_click("IDC_CAM_LBL");
    shows_only("1\n2\n3\n4\n5\n6\n");
    console().click("IDC_DIV_01");
    shows_only("1\n");
    recorder.WriteFile("cameras", "4: off\n5: off\n6: off\n");
    console().wait_until("camera 4 off", [&] { return !console().enabled("IDC_CAM_04"); });
    exit();
    open();
    shows_only("1\n");
}

TEST_F(Watch, ItTellsOfEventsRecordsReplaysAndOutlivesItsRecorder) {
    start();
    divide_by_four();
    recorder.WriteFile("cameras", "1: drawn\n2: gone.y4m\n");
    shows("1\n2 lost\n");
    console().wait_text("IDC_LOG", "Camera 2\tNo picture");
    recorder.WriteFile("cameras", "# all drawn\n");
    recorder.WriteFile("alarm-inputs", "3\n");
    console().wait_text("IDC_LOG", "Alarm input on");
    recorder.WriteFile("alarm-inputs", "");
    shows("1\n2\n");

    console().click("IDC_TOOL_IREC");
    confirm("Click a camera");
    console().click("IDC_DISP", view(0));
    console().click("IDC_TOOL_IREC");
    shows("1 recording selected\n");
    recorder.WriteFile("cameras", "1: gone.y4m\n");
    shows("1 lost recording selected\n");
    recorder.WriteFile("cameras", "# all drawn\n");
    shows("1 recording selected\n");
    console().click("IDC_TOOL_IREC");
    wait_for_recordings(0);
    console().click("IDC_TOOL_IPLB");
    shows("1 replay selected\n");
    shows("1 selected\n");  // the replay has ended

    recorder.Kill();
    console().wait_text("main", "no connection");
    shows("logo");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    console().wait_text("IDC_DISP", "4\n");
    EXPECT_EQ(console().describe("IDC_DISP"), "1\n2\n3\n4\n");
    wait_for_picture(view(0));
    exit();
}

TEST_F(Watch, AnAlarmHasTheDisplayForAWhileAndCyclingGoesOn) {
    recorder.Change<cfgSET_EVT_ARMIN>([](cfgSET_EVT_ARMIN& events) {
        events.items[2] = {.bUse = 1, .uPostRecTime = 600, .cbLinkCam = 1 << 5, .uFullScreen = 5};
    });
    start();
    divide_by_four();
    console().click("IDC_DISP", view(1));
    console().click("IDC_DIV_CYCLE");
    recorder.WriteFile("alarm-inputs", "3\n");
    console().wait_until("camera 6 alone, and what is pressed is meant for it",
                         [&] { return console().describe("IDC_DISP") == "6 selected\n"; });
    console().wait_until("its lamp", [&] { return console().enabled("IDC_SNS_03"); });
    EXPECT_FALSE(console().enabled("IDC_SNS_02"));
    shows("5\n");

    const platform::RECT log = console().rect("IDC_LOG");
    const platform::POINT end_of_bar{log.right - log.left - 8, log.bottom - log.top - 24};
    const platform::COLORREF empty = console().pixel("IDC_LOG", end_of_bar);
    console().click("IDC_DIV_FULL");
    console().wait_gone("IDP_TOOL");
    recorder.WriteFile("alarm-inputs", "1 2 4 5 6 7 8 9 10 11 12 13 14 15 16\n");
    console().wait_text("IDC_LOG", "Alarm input 16");
    console().click("IDC_DISP");
    console().wait_until("the newest events in sight",
                         [&] { return console().pixel("IDC_LOG", end_of_bar) != empty; });
}

TEST_F(Watch, CyclingGoesOnWhenTheRecorderHasRestarted) {
    start();
    divide_by_four();
    console().click("IDC_DIV_CYCLE");
    recorder.Kill();
    console().wait_text("main", "no connection");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    shows("1\n2\n3\n4\n");
    shows("5\n6\n");
}

// When a desktop restores the window, it may leave the keyboard with another program. The cameras
// must come back all the same.
TEST_F(Watch, TheCamerasRestWhileItIsMinimised) {
    start();
    console().post("main", platform::WM_SYSCOMMAND, platform::SC_MINIMIZE);
    console().wait_until("no display", [&] { return console().describe("IDC_DISP").empty(); });
    console().post("main", platform::WM_SYSCOMMAND, platform::SC_RESTORE);
    wait_for_picture(view(0, 4));
}

TEST_F(Watch, TheBarOfASmallRecorderHasEightCamerasAndNineViewsAtMost) {
    const tagServerInfo small{{}, 0, 0, {}, 8, 8, 8, 8};
    ASSERT_TRUE(SetServerInfo(&small));
    open();
    console().wait_text("main", "no connection");
    EXPECT_TRUE(console().visible("IDC_DIV_09"));
    EXPECT_FALSE(console().visible("IDC_DIV_10") || console().visible("IDC_CAM_09"));
    EXPECT_EQ(console().rect("IDP_CAMSNS").left, console().rect("IDC_DIV_09").right + 5 + 4);
    EXPECT_NEAR(console().rect("IDC_CAM_08").right, console().rect("IDP_CAM").right, 8);
}

}  // namespace
}  // namespace zntest
