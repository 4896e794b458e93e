// Who gets into the watch console, and who may end the desktop under it.
#include <gmock/gmock.h>
#include <signal.h>

#include "common/ciphers/shared_keys.h"
#include "services/identity/server_info.h"
#include "tests/watch/watch_console.h"

namespace zntest {
namespace {

using namespace zn;
using testing::HasSubstr;
using testing::Not;

class WatchLogins : public testing::Test, protected WatchConsole {};

TEST_F(WatchLogins, AUserSeesOnlyWhatHeMayAndOnlyAfterHisPassword) {
    recorder.AddUser(u"clerk", {PMS_WATCH_LOGIN}, kEveryCamera & ~4);
    recorder.AddUser(u"new", {PMS_WATCH_LOGIN}, kEveryCamera,
                     [](ZNUSER& user) { user.first_login = user.change_password = 1; });
    start();
    log_out();
    EXPECT_FALSE(console().enabled("IDC_DIV_04"));

    open_login();
    EXPECT_THAT(console().describe("IDC_LOGIN_ID"), Not(HasSubstr("hhhhh")));
    enter_login(console(), "clerk", "let me IN");
    console().wait_text("IDC_LOGIN_MSG", "Wrong user or password");
    shows("logo");
    enter_login(console(), "clerk", "let me in");
    shows("1\n2\n3 hidden\n4\n");
    EXPECT_FALSE(console().enabled("IDC_CAM_03"));
    console().click("IDC_DIV_04");
    wait_for_picture(view(3));
    EXPECT_FALSE(has_picture({view(2).x - 100, view(2).y}));
    EXPECT_FALSE(console().enabled("IDC_TOOL_IPLB"));
    Peer owner = recorder.LogIn();
    change_user(owner, u"clerk",
                [](ZNUSER& user) { Bitmask256::FromStruct(user.rights).SetBit(PMS_CAM1, 0); });
    shows("1 hidden\n2\n3 hidden\n");
    console().close();
    confirm("may stop the recorder");
    change_user(owner, u"clerk", [](ZNUSER& user) { user.enabled = 0; });
    shows("logo");

    open_login();
    enter_login(console(), "new", "let me in");
    console().click("IDP_NEW_PWD/IDC_CANCEL");
    console().wait_text("IDC_LOGIN_MSG", "needs a new password");
    enter_login(console(), "new", "let me in");
    console().key("Enter");
    console().wait_text("IDP_NEW_PWD/IDC_LOGIN_MSG", "needs a new password");
    for (const char* field : {"IDC_NEW_PWD", "IDC_NEW_PWD_AGAIN"}) {
        console().click(field);
        console().type("my own");
    }
    console().key("Enter");
    shows("1\n2\n3\n4\n5\n");
    log_out();
    open_login();
    enter_login(console(), "new", "my own");
    shows("1\n2\n3\n4\n5\n");
}

TEST_F(WatchLogins, TheRecorderMayRestartWhileSomebodyLogsIn) {
    start();
    log_out();
    open_login();
    EXPECT_EQ(recorder.Stop(), 0);
    console().wait_text("main", "no connection");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    console().wait_until("the recorder", [&] { return console().text("main") == "Live View"; });
    enter_login(console(), "owner", "let me in");
    shows("1\n2\n3\n4\n");
}

// If the login stayed on the PC, the next person who starts a console would be that user, even
// weeks later.
TEST_F(WatchLogins, HoweverTheConsoleEndsItsUserIsLoggedOutOfThePc) {
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    const std::function<void()> ends[] = {
        [&] { console().close(), console().click("IDP_EXIT/IDC_OK"); },
        [&] { kill(console().pid(), SIGTERM); },
        [&] { console().key("Ctrl+Alt+Shift+F4"); },
    };
    for (const auto& end : ends) {
        SCOPED_TRACE(&end - ends);
        open();
        shows("1\n2\n3\n4\n");
        char16_t user[kLoginTextSize];
        ASSERT_TRUE(GetServerLoginUser(user, nullptr));
        EXPECT_EQ(user, std::u16string(u"admin"));
        Driver setup("zncsset", {}, {"ZORVANE_SCREENS=1280x720"});
        setup.wait_text("IDP_HWR_CAM", "loaded");
        end();
        EXPECT_EQ(console().wait_for_end(), 0);
        ASSERT_TRUE(GetServerLoginUser(user, nullptr));
        EXPECT_EQ(user, shared_keys().guest_login);
        setup.wait_until("a page that nobody may change",
                         [&] { return setup.describe("IDP_HWR_CAM").empty(); });
    }
}

// Other consoles still know the user's login, and would use it again when the recorder is back.
TEST_F(WatchLogins, WhoLeavesWhileTheRecorderIsAwayIsLoggedOut) {
    const std::function<void()> ways[] = {
        [&] { console().click("IDC_TOOL_LOGIN"), confirm("no connection"); },
        [&] { console().close(), console().wait_for_end(); },
    };
    for (const auto& leave : ways) {
        SCOPED_TRACE(&leave - ways);
        ASSERT_TRUE(recorder.Start()) << recorder.output();
        open();
        shows("1\n2\n3\n4\n");
        Driver setup("zncsset", {}, {"ZORVANE_SCREENS=1280x720"});
        setup.wait_text("IDP_HWR_CAM", "loaded");
        EXPECT_EQ(recorder.Stop(), 0);
        console().wait_text("IDC_TOOL_LOGIN", "Log in");
        leave();
        ASSERT_TRUE(recorder.Start()) << recorder.output();
        char16_t user[kLoginTextSize] = {};
        setup.wait_until("the guest", [&] {
            return GetServerLoginUser(user, nullptr) && user == shared_keys().guest_login &&
                   setup.describe("IDP_HWR_CAM").empty();
        });
    }
}

TEST_F(WatchLogins, APasswordThatExpiresSoonMayBeKept) {
    recorder.AddUser(u"soon", {PMS_WATCH_LOGIN}, kEveryCamera, [](ZNUSER& user) {
        user.password_validity = user.warning_days = 7;
        user.password_expiry = now() + 3 * kDay;
    });
    recorder.AddUser(u"playback only", {PMS_PLB_LOGIN});
    start();
    log_out();
    open_login();
    enter_login(console(), "playback only", "let me in");
    confirm("may not use");
    shows("logo");
    open_login();
    enter_login(console(), "soon", "let me in");
    console().wait_text("IDC_MSGBOX_TEXT", "expires");
    console().click("IDC_MSGBOX_2");
    shows("1\n2\n3\n");
}

TEST_F(WatchLogins, TheDesktopEndsOnlyForAUserWhoMayStopTheRecorder) {
    recorder.AddUser(u"clerk", {PMS_WATCH_LOGIN});
    start();
    // When several consoles run, only the one in front asks.
    Driver setup("zncsset", {}, {"ZORVANE_SCREENS=1280x720"});
    setup.wait_text("IDP_HWR_CAM", "loaded");
    console().end_session();
    enter_login(setup, "clerk", "let me in");
    setup.wait_text("IDP_SHUTDOWN/IDC_LOGIN_MSG", "may not");
    enter_login(setup, "owner", "let me IN");
    setup.wait_text("IDP_SHUTDOWN/IDC_LOGIN_MSG", "Wrong user or password");
    enter_login(setup, "owner", "let me in");
    setup.wait_text("IDC_MSGBOX_TEXT", "in the desktop's menu");
    setup.click("IDC_MSGBOX_1");
    setup.wait_gone("IDP_MSGBOX");
    // The user has agreed to the end of the session. But when he opens another console, he goes on
    // working, so his consent ends for all consoles, and one of them must ask him again. Otherwise
    // the older consoles would still have his consent: they would end without a question and log
    // him out, while the new one would still ask for his password.
    Driver playback("zncsplb", {}, {"ZORVANE_SCREENS=1280x720"});
    playback.wait_text("IDC_INFO_RECORDER", "DVR");
    console().end_session();
    playback.wait_for("IDP_SHUTDOWN");
    enter_login(playback, "owner", "let me in");
    playback.wait_text("IDC_MSGBOX_TEXT", "in the desktop's menu");
    playback.click("IDC_MSGBOX_1");
    playback.wait_gone("IDP_MSGBOX");
    for (Driver* const program : {&console(), &setup, &playback}) {
        program->end_session();
        for (Driver* const asked : {&console(), &setup, &playback})
            EXPECT_FALSE(asked->visible("IDP_SHUTDOWN"));
    }
}

TEST_F(WatchLogins, WhatSomebodyTypesInSetupIsNotLostWithoutAWord) {
    start();
    Driver setup("zncsset", {}, {"ZORVANE_SCREENS=1280x720"});
    setup.wait_text("IDP_HWR_CAM", "loaded");
    setup.click("IDC_CAM_NAME_EDIT");
    setup.type("Yard");
    console().close();
    console().click("IDP_EXIT/IDC_OK");
    console().wait_text("IDC_MSGBOX_TEXT", "not saved yet");
    console().click("IDC_MSGBOX_2");
    console().wait_gone("IDP_MSGBOX");
    setup.click("IDC_SET_OK");
    setup.click("IDC_MSGBOX_1");
    exit();
}

}  // namespace
}  // namespace zntest
