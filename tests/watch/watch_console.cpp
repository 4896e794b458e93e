#include "tests/watch/watch_console.h"

#include <gtest/gtest.h>

#include "services/identity/server_info.h"

namespace zntest {

WatchConsole::WatchConsole(int cameras, std::string screen)
    : recorder(cameras), screen_(std::move(screen)) {
    for (const char* left : {"/c/zorvane/dispinfo.xml", "/c/zorvane/baklist.xml", "/heard"})
        remove((recorder.root() + left).c_str());  // an earlier test of this process left it
    setenv("ZORVANE_SOUND", (recorder.root() + "/heard").c_str(), 1);
}

void WatchConsole::start() {
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    open();
    shows("1\n2\n3\n4\n");
    console().click("IDC_DIV_16");
}

void WatchConsole::open() {
    // Without a recorder, the console would otherwise look for one at the usual port.
    if (recorder.pid() < 0) zn::SetServerListenPort(recorder.port());
    console_.emplace("zncswch", Driver::Words{"--admin"},
                     Driver::Words{"ZORVANE_SCREENS=" + screen_});
}

void WatchConsole::exit() {
    console().close();
    console().click("IDP_EXIT/IDC_OK");
    EXPECT_EQ(console().wait_for_end(), 0);
}

void WatchConsole::shows(const std::string& first_views) {
    console().wait_until("views: " + first_views,
                         [&] { return console().describe("IDC_DISP").starts_with(first_views); });
}

void WatchConsole::divide_by_four() {
    console().click("IDC_DIV_04");
    shows("1\n2\n3\n4\n");
}

platform::POINT WatchConsole::view(int position, int columns) {
    const platform::RECT all = console().rect("IDC_DISP");
    return {(all.right - all.left) * (1 + position % columns * 2) / (2 * columns),
            (all.bottom - all.top) * (1 + position / columns * 2) / (2 * columns)};
}

// The test's cameras show a bright room. What stands in place of missing video is dark.
bool WatchConsole::has_picture(platform::POINT at) {
    return (console().pixel("IDC_DISP", at) & 0xFF) > 0x28;
}

void WatchConsole::wait_for_picture(platform::POINT at) {
    console().wait_until("a picture", [&] { return has_picture(at); });
}

void WatchConsole::wait_for_recordings(int camera) {
    console().wait_until("recordings", [&] {
        const auto times = recorder.RecordedTimes(camera, now() - zn::kHour, now());
        return !times.empty() && times.back() - times.front() >= 4 * zn::kSecond;
    });
}

void WatchConsole::log_out() {
    console().wait_text("IDC_TOOL_LOGIN", "Log out");
    console().click("IDC_TOOL_LOGIN");
    confirm("log out");
    shows("logo");
}

// The button does nothing until the guest's rights have come.
void WatchConsole::open_login() {
    console().wait_until("the login panel", [&] {
        if (!console().visible("IDP_LOGIN")) console().click("IDC_TOOL_LOGIN");
        return console().visible("IDP_LOGIN");
    });
}

void WatchConsole::confirm(const std::string& text) {
    console().wait_text("IDC_MSGBOX_TEXT", text);
    console().click("IDC_MSGBOX_1");
}

void enter_login(Driver& program, const std::string& user, const std::string& password) {
    program.click("IDC_LOGIN_ID");
    program.key("Ctrl+A");
    program.type(user);
    program.click("IDC_LOGIN_PWD");
    program.type(password);
    program.key("Enter");
}

}  // namespace zntest
