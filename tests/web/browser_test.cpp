// From the button of the web page to the login form, with Debian's Chromium and the package that
// the build has made.
#include <gmock/gmock.h>

#include "platform/files/root.h"
#include "platform/programs/starting/child.h"
#include "platform/programs/starting/start.h"
#include "platform/testing/web_server.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"
#include "tests/recorder/real_recorder.h"
#include "tests/web/web_aid.h"

namespace zntest {
namespace {

// The text between `begin` and the next `end`.
std::string between(const std::string& text, const std::string& begin, char end) {
    const size_t at = text.find(begin);
    if (at == text.npos) return "";
    const size_t from = at + begin.size();
    return text.substr(from, text.find(end, from) - from);
}

void run(const std::string& command) {
    platform::ChildProgram shell;
    ASSERT_EQ(shell.start(platform::system_program("sh"), {u"-c", platform::to_utf16(command)}), 0);
    ASSERT_EQ(shell.wait(std::chrono::minutes(1)), 0) << command;
}

// In the answers of a browser's driver, this comes before the name of an element.
constexpr char kElement[] = R"("element-6066-11e4-a52e-4f735466cecf":")";

class Browser {
 public:
    // Opens the page in a browser that asks no question before it opens links to the page's
    // program. Its driver reaches it by a pipe, because a bare system may not know the name
    // "localhost".
    explicit Browser(const std::string& page) {
        const std::string log = folder_.path() + "/log";
        driver_.start(platform::system_program("sh"),
                      {u"-c", platform::to_utf16("exec chromedriver --port=0 >" + log)});
        eventually([&] {
            port_ = atoi(between(content_of(log), "successfully on port ", '.').c_str());
            return port_ != 0;
        });
        const std::string answer = ask_web(port_, "POST /session", R"({"capabilities":
            {"alwaysMatch": {"goog:chromeOptions": {"args": ["--headless=new", "--no-sandbox",
                "--disable-dev-shm-usage", "--remote-debugging-pipe"],
            "prefs": {"protocol_handler": {"allowed_origin_protocol_pairs":
                {")" + page + R"(": {"zorvane": true}}}}}}}})");
        const std::string id = between(answer, "\"sessionId\":\"", '"');
        if (id.empty()) return;
        session_ = "/session/" + id;
        ask(session_ + "/url", R"({"url": ")" + page + R"("})");
    }
    ~Browser() { ask_web(port_, "DELETE " + session_); }

    bool is_open() const { return !session_.empty(); }

    void click(const std::string& selector) {
        const std::string found = ask(
            session_ + "/element", R"({"using": "css selector", "value": ")" + selector + R"("})");
        ask(session_ + "/element/" + between(found, kElement, '"') + "/click", "{}");
    }

 private:
    std::string ask(const std::string& path, const std::string& body) const {
        const std::string answer = ask_web(port_, "POST " + path, body);
        EXPECT_THAT(answer, testing::HasSubstr(" 200 ")) << path;
        return answer;
    }

    const TempFolder folder_;
    platform::ChildProgram driver_;
    uint16_t port_ = 0;
    std::string session_;
};

TEST(Browser, TheButtonOfThePageOpensTheInstalledProgram) {
    const std::string web = platform::built_folder() + "/web";
    const TempFolder pc;
    const std::string entries = pc.path() + "/usr/share/applications";
    run("dpkg-deb -x " + web + "/vornwebdvr.deb " + pc.path() + " && sed -i 's,/usr/lib/," +
        pc.path() + "&,' " + entries + "/*.desktop && update-desktop-database " + entries);
    setenv("XDG_DATA_HOME", (pc.path() + "/usr/share").c_str(), 1);
    setenv("DISPLAY", "none", 1);  // xdg-open starts the program only if this is set
    setenv("QT_QPA_PLATFORM", "offscreen", 1);

    const WebServer recorder(
        [&](const std::string&) { return WebServer::good(content_of(web + "/index.html")); });
    Browser browser(recorder.address());
    if (!browser.is_open()) GTEST_SKIP() << "Chromium does not start on this machine.";
    browser.click("#watch");
    platform::HWND form = nullptr;
    EXPECT_TRUE(eventually([&] { return form = platform::find_window(nullptr, u"127.0.0.1"); }));
    platform::post_message(form, platform::WM_CLOSE, 0, 0);
    EXPECT_TRUE(eventually([&] { return !platform::is_window(form); }));
}

}  // namespace
}  // namespace zntest
