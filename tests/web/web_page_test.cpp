// What browsers get from the recorder: its folder "web", while the owner wants that.
#include <gmock/gmock.h>

#include <deque>
#include <filesystem>

#include "config/records/network.h"
#include "platform/files/root.h"
#include "tests/serving/served_recorder.h"
#include "tests/web/web_aid.h"

namespace zntest {
namespace {

using namespace zn;
using testing::HasSubstr;
using testing::Not;

constexpr char kWord[] = "what the folder holds";

std::string get(uint16_t port, const std::string& path) { return ask_web(port, "GET " + path); }

class WebPage : public testing::Test {
 protected:
    void SetUp() override {
        const std::string folder = recorder.root() + "/c/zorvane/web";
        std::filesystem::remove(folder);  // a link to the page that was built
        platform::make_folders(folder);
        recorder.WriteFile("c/zorvane/web/index.html", kWord);
        recorder.WriteFile("c/zorvane/secret", "a secret");
        recorder.WriteFile("options", "web-page on\n");
        UsePort(port.number());
    }
    void UsePort(uint32_t number) {
        recorder.Change<cfgSET_PORT>([&](cfgSET_PORT& ports) { ports.uWebDvrPort = number; });
    }
    bool IsServed(const ReservedPort& at) { return get(at.number(), "/") != ""; }

    const ReservedPort port;
    ServedRecorder recorder;
};

TEST_F(WebPage, IsServedAtThePortOfTheSettingsUntilTheRecorderEnds) {
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    EXPECT_THAT(recorder.output(),
                HasSubstr(":" + std::to_string(port.number()) + "/ is the page"));
    EXPECT_THAT(get(port.number(), "/"), HasSubstr(kWord));
    for (const char* path : {"/../secret", "/%2e%2e/secret", "/..%2fsecret", "//../secret"}) {
        EXPECT_THAT(get(port.number(), path), Not(HasSubstr("a secret"))) << path;
    }

    const ReservedPort other;
    Peer owner = recorder.LogIn();
    auto ports = record_of<cfgSET_PORT>(owner);
    ports.uWebDvrPort = other.number();
    ASSERT_EQ(save_record(owner, ports), 0u);
    EXPECT_TRUE(eventually([&] { return IsServed(other); }));
    EXPECT_FALSE(IsServed(port));

    auto network = record_of<cfgSET_NETINFO>(owner);
    for (const bool allowed : {false, true}) {
        network.bAllowWebDVR = allowed;
        ASSERT_EQ(save_record(owner, network), 0u);
        EXPECT_TRUE(eventually([&] { return IsServed(other) == allowed; }));
    }
    recorder.Kill();
    EXPECT_TRUE(eventually([&] { return !IsServed(other); }));
}

TEST_F(WebPage, AFloodFromOnePcKeepsNobodyElseOut) {
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    constexpr int kFlooder = 77, kAllowed = 16;
    std::deque<Peer> flood;
    for (int i = 0; i < 5 * kAllowed; ++i) flood.emplace_back(port.number(), kFlooder);
    for (int i = kAllowed; i < std::ssize(flood); ++i) EXPECT_TRUE(flood[i].IsDropped()) << i;
    EXPECT_THAT(get(port.number(), "/"), HasSubstr(kWord));
}

TEST_F(WebPage, IsNotServedUnlessTheOwnerSaysSo) {
    recorder.WriteFile("options", "web-page off\n");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    EXPECT_THAT(recorder.output(), Not(HasSubstr("browsers")));
    EXPECT_FALSE(IsServed(port));
}

TEST_F(WebPage, APortThatIsTakenIsToldAndTheRecorderRecords) {
    port.Occupy();
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    EXPECT_THAT(recorder.output(), HasSubstr("no page for browsers"));
    EXPECT_THAT(recorder.output(), HasSubstr("Recording 1 camera"));
}

}  // namespace
}  // namespace zntest
