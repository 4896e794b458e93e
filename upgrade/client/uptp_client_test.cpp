#include "upgrade/client/uptp_client.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "common/archives/archive.h"
#include "common/files/fs.h"
#include "platform/windows/message.h"
#include "upgrade/messages/window_messages.h"
#include "upgrade/server/uptp_server.h"

namespace zn {
namespace {

ipkey at(uint16_t port) { return {0x7F000001, port}; }

platform::HWND new_window() {
    platform::register_class(u"upgrade", 0, platform::kDefaultProc);
    return platform::create_window({u"upgrade", u"", 0, 0, {}, nullptr, 0, nullptr});
}

// Two agents and a client that brings them a package, each with a window of its own.
class Upgrade : public testing::Test {
 protected:
    void SetUp() override {
        constexpr std::string_view kInfo =
            "TQM\n1.0.3.0.1\n2007-09-30 12:00:00\nMODEL=DVR16\nTYPE=SERVER";
        fs_mak_dir(u"C:\\made");
        ASSERT_TRUE(fs_replace_file(u"C:\\made\\SetupInfo.txt", kInfo.data(), kInfo.size()));
        ASSERT_EQ(ZipComprs().Compress(u"C:\\a.zip", u"C:\\made"), 0);
        ASSERT_EQ(package_.LoadPackage(u"C:\\a.zip", u"C:\\unpacked"), 0u);
        for (Agent& agent : agents_) {
            ASSERT_EQ(agent.server.StartUp(agent.window), 0u);
            ASSERT_EQ(agent.server.ChangePort(0), 0u);
            agent.server.SetSavePath(&agent == agents_ ? u"C:\\one" : u"C:\\two");
            ASSERT_EQ(client_.AddServer(u"127.0.0.1", agent.server.GetPort()), 0u);
        }
        ASSERT_EQ(client_.StartUp(window_), 0u);
    }

    void send() {
        ASSERT_EQ(client_.SetPackage(&package_), 0u);
        ASSERT_EQ(client_.SendPackage(), 0u);
    }

    // Handles messages as a program with these windows would, until no connection is left.
    void run(uint32_t decision) {
        platform::start_timer(window_, 1, 10);
        for (platform::MSG told; platform::get_message(told);) {
            if (told.hwnd == window_) {
                if (told.message == WM_ZNUPGREMOTE_VERSION) {
                    delete reinterpret_cast<tagUptpSysInfo*>(told.lParam);
                    UptpPstMsg(&client_, kUptpSendPkgData, told.wParam,
                               reinterpret_cast<Param>(new uint32_t(decision)));
                }
                if (told.message == platform::WM_TIMER && has_ended()) return;
            }
            for (Agent& agent : agents_) {
                if (told.hwnd == agent.window) answer(agent, told);
            }
        }
    }

    struct Agent {
        platform::HWND window = new_window();
        UptpServer server{};
        UptpMsg result = kUptpInstallCompleted;
        int packages = 0;
    };

    bool has_ended() const {
        // A recorder's `selected` is set before it is connected, and cleared when its connection
        // has ended.
        return std::ranges::none_of(client_.GetSvrList(), &UptpSvrInfo::selected);
    }
    static void answer(Agent& agent, const platform::MSG& told) {
        if (told.message == WM_ZNUPGREMOTE_VERSION) {
            const std::vector<uint8_t> block = version_block(u"TQM", u"DVR16", u"1.0");
            agent.server.SetVersion(block.data(), block.size());
        } else if (told.message == WM_ZNUPGREMOTE_COMPLETED) {
            ++agent.packages;
            UptpPstMsg(&agent.server, agent.result, told.wParam, told.lParam);
        }
    }
    UptpSvrInfo::State state(int agent) const {
        return client_.GetSvrInfo(at(agents_[agent].server.GetPort()))->state;
    }

    UptpPackage package_;
    const platform::HWND window_ = new_window();
    Agent agents_[2];
    UptpClient client_{std::chrono::milliseconds(10)};
};

TEST_F(Upgrade, ReachesAllAndOffersAPackageThatFailsThreeTimes) {
    agents_[1].result = kUptpInstallFailed;
    client_.AddServer(u"127.0.0.1", 9);  // nobody listens there
    send();
    run(kUptpSend);
    EXPECT_EQ(state(0), UptpSvrInfo::kInstalled);
    EXPECT_EQ(agents_[0].packages, 1);
    EXPECT_EQ(state(1), UptpSvrInfo::kFailed);
    EXPECT_EQ(agents_[1].packages, 3);
    EXPECT_EQ(client_.GetSvrInfo(at(9))->state, UptpSvrInfo::kLost);

    // Only a recorder that is selected again gets the next package.
    EXPECT_EQ(client_.SendPackage(), 1u);  // a package must be set first
    agents_[1].result = kUptpInstallCompleted;
    client_.AddServer(u"127.0.0.1", agents_[1].server.GetPort());
    send();
    run(kUptpSend);
    EXPECT_EQ(state(1), UptpSvrInfo::kInstalled);
    EXPECT_EQ(agents_[0].packages, 1);
}

TEST_F(Upgrade, GivesUpWhereNoPackageIsTaken) {
    std::string noise(20 << 20, 0);  // more than is sent before the refusal arrives
    for (uint32_t i = 0, value = 1; i < noise.size(); ++i)
        noise[i] = (value = value * 1664525 + 1013904223) >> 24;
    ASSERT_TRUE(fs_replace_file(u"C:\\made\\noise", noise.data(), noise.size()));
    ASSERT_EQ(ZipComprs().Compress(u"C:\\b.zip", u"C:\\made"), 0);
    fs_del_file(u"C:\\made\\noise");
    ASSERT_EQ(package_.LoadPackage(u"C:\\b.zip", u"C:\\unpacked"), 0u);
    for (Agent& agent : agents_) agent.server.takes_packages = [] { return false; };
    send();
    run(kUptpSend);
    EXPECT_EQ(state(0), UptpSvrInfo::kFailed);
    EXPECT_EQ(agents_[0].packages, 0);
}

TEST_F(Upgrade, SendsNothingWhenTheApplicationDeclines) {
    send();
    run(1);
    EXPECT_EQ(state(0), UptpSvrInfo::kNotSent1);
    EXPECT_EQ(agents_[0].packages, 0);
}

}  // namespace
}  // namespace zn
