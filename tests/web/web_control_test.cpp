// The program that the web page's button starts, on a PC that has none of the suite's programs yet.
#include <gmock/gmock.h>

#include "common/accounts/rights.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/files/root.h"
#include "platform/programs/window_process.h"
#include "platform/testing/web_server.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"
#include "tests/serving/served_recorder.h"
#include "tests/web/web_aid.h"

namespace zntest {
namespace {

using namespace zn;

constexpr char kIdField[] = "#201", kPasswordField[] = "#202", kPortField[] = "#203";

// On the viewer's PC: tells how the console there was started, and closes it.
const Part kWitness("console witness", [](Channel& test) {
    const platform::HWND window = platform::find_window(nullptr, u"znkrostdwebwch");
    const platform::WindowProcess console(window);
    std::string words;
    for (const std::u16string& word : console.arguments()) words += platform::to_utf8(word) + '\n';
    test.say(words.empty() ? "no console" : words.substr(0, words.find('\n')));
    test.hear();
    platform::post_message(window, platform::WM_CLOSE, 0, 0);
    return eventually([&] { return console.has_ended(); }) ? 0 : 1;
});

void is_told(Driver& control, const std::string& caption, const std::string& text) {
    control.wait_text("active", text);
    EXPECT_EQ(control.text("active"), caption);
    control.key("Enter");
}

class WebControl : public testing::Test {
 protected:
    void SetUp() override {
        recorder.AddUser(u"ann", {PMS_WATCH_LOGIN}, kEveryCamera);
        ASSERT_TRUE(recorder.Start()) << recorder.output();
    }

    Driver open() const {
        return Driver("VornWebDVR", {"zorvane:" + server.address()},
                      {"ZORVANE_ROOT=" + viewer.path(), "ZORVANE_SCREENS=1280x720"});
    }
    void log_in(Driver& control, const std::string& password) const {
        const std::pair<const char*, std::string> fields[] = {
            {kIdField, "ann"},
            {kPasswordField, password},
            {kPortField, std::to_string(recorder.port())}};
        for (const auto& [field, text] : fields) {
            control.click(field);
            control.key("Ctrl+A");
            control.type(text);
        }
        control.key("Enter");
    }
    ServedRecorder recorder;
    TempFolder viewer;
    const WebServer server{[](const std::string& path) {
        return WebServer::good(content_of(platform::built_folder() + "/web" + path));
    }};
};

TEST_F(WebControl, ALoginBringsTheConsoleAndItsPasswordIsOnNoCommandLine) {
    Driver control = open();
    EXPECT_EQ(control.text("active"), "127.0.0.1");
    log_in(control, "let me out");
    is_told(control, "Error", "Wrong password.");
    is_told(control, "Error", "You are not logged in.");
    log_in(control, "let me in");
    EXPECT_EQ(control.wait_for_end(), 0);

    Process witness("console witness", {}, viewer.path());
    EXPECT_EQ(witness.hear(), "-");
    Driver second = open();
    log_in(second, "let me in");
    is_told(second, "Information", "The web console is open already. Close it first.");
    second.key("Escape");
    EXPECT_EQ(second.wait_for_end(), 0);
    witness.say("close it");
    EXPECT_EQ(witness.wait(), 0);
}

TEST(WebControlLink, AnythingButAPlainOriginGetsNoForm) {
    Driver control("VornWebDVR", {"zorvane:https://127.0.0.1"});
    is_told(control, "Error", "Open the web page of a recorder, and press its button there.");
    EXPECT_EQ(control.wait_for_end(), 2);
}

}  // namespace
}  // namespace zntest
