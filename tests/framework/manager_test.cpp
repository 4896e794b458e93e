// The context manager and a real recorder that it reaches over sockets.
#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <poll.h>
#include <unistd.h>

#include "app/context/consoles/connections.h"
#include "app/context/consoles/logins.h"
#include "app/context/lists/backup_job.h"
#include "app/context/recorders/ctx_mgr.h"
#include "client/media/display/display.h"
#include "client/media/processes/playback_process.h"
#include "client/media/processes/watch_process.h"
#include "common/xml/profile.h"
#include "gui/engine/application/win_app.h"
#include "platform/machine/secrets.h"
#include "platform/windows/clock.h"
#include "services/identity/app_id.h"
#include "services/identity/messages.h"
#include "services/identity/server_info.h"
#include "services/packets/codes.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;
using testing::ElementsAre;

constexpr uint32_t kFirstMessage = 11100;
std::atomic<int> pictures = 0;

class Manager : public testing::Test, public Wndless {
 protected:
    Manager() {
        SetZnAppId(kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppWatch);
        Create();
        CreateCtxMgr(manager = new CtxMgr(m_hWnd));
        for (uint32_t kind = 1; kind <= kCtxMediaStopped; ++kind)
            manager->SetEvt(kind, kFirstMessage + kind);
    }
    ~Manager() override { DestroyCtxMgr(); }

    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        const uint32_t kind = message - kFirstMessage;
        if (kind > kCtxMediaStopped) return Wndless::WindowProc(message, wParam, lParam);
        events.push_back(kind);
        last_key = platform::record_of<ipkey>(wParam);
        if (kind == kCtxLoginFailed) refusal = platform::record_of<LoginFailure>(lParam).code;
        if (on_event) on_event(kind);
        return 0;
    }

    bool run_until(const std::function<bool()>& done) {
        return eventually([&] { return run_pending_messages(), done(); });
    }
    // Waits for an event of this kind. Returns all events up to it, and forgets them.
    std::vector<uint32_t> events_until(uint32_t kind) {
        run_until([&] { return std::ranges::count(events, kind); });
        return std::exchange(events, {});
    }
    // Publishes a wrong port for this PC's recorder, so that the recorder counts as remote.
    bool start() { return recorder.Start() && SetServerListenPort(2); }
    int connect(const std::u16string& password = kPassword, int retries = 0) {
        return manager->ConnectDvrSvr(u"127.0.0.1", recorder.port(), kOwner.c_str(),
                                      password.c_str(), nullptr, retries);
    }
    AppCtx* connected() {
        EXPECT_TRUE(start()) << recorder.output();
        EXPECT_TRUE(connect());
        EXPECT_THAT(events_until(kCtxLoggedIn), ElementsAre(kCtxAdded, kCtxLoggedIn));
        return manager->GetCtx(key);
    }
    // Whether the manager has stopped trying to connect. To find out, allows one recorder more than
    // are connected, and adds one. The manager refuses it while it still tries to reach another,
    // because that one counts, too.
    bool has_ended_all_tries() {
        manager->SetMaxSvr(manager->GetCtxCount() + 1);
        return manager->ConnectDvrSvr(u"127.0.0.9", recorder.port(), u"", u"");
    }

    WinApp app;
    MdDisp display;
    ServedRecorder recorder;
    const ipkey key{kLocalAddress, recorder.port()};
    CtxMgr* manager;
    std::vector<uint32_t> events;
    ipkey last_key;
    uint32_t refusal = 0;
    std::function<void(uint32_t kind)> on_event;
};

TEST_F(Manager, RefusesWhatCannotBeReachedAndGivesUpAfterTheRetries) {
    EXPECT_FALSE(manager->ConnectDvrSvr(u"", 12000, u"a", u"b"));
    EXPECT_FALSE(manager->ConnectDvrSvr(u"127.0.0.1", 0, u"a", u"b"));
    EXPECT_FALSE(manager->ConnectDvrSvr(u"127.0.0.1", 80, u"a", u"b", nullptr, 0, kServerModule));
    EXPECT_FALSE(manager->ConnectSvrListMgr(u"127.0.0.1", recorder.port(), 1));

    const int64_t began = message_clock();
    EXPECT_TRUE(connect(kPassword, 1));
    EXPECT_FALSE(has_ended_all_tries());
    EXPECT_THAT(events_until(kCtxLoginFailed), ElementsAre(kCtxLoginFailed));
    EXPECT_EQ(refusal, kResultFailed);
    EXPECT_GE(message_clock() - began, 2000);
    EXPECT_TRUE(has_ended_all_tries());
}

TEST_F(Manager, WaitsEightSecondsForALoginAndTenForALine) {
    // The first caller is accepted, but gets no answer. Then `filler` takes the only place in the
    // listener's queue, so the second caller gets no connection.
    sockaddr_in address{AF_INET, 0, {htonl(kLocalAddress)}, {}};
    socklen_t size = sizeof address;
    const int deaf = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    auto* const name = reinterpret_cast<sockaddr*>(&address);
    ASSERT_TRUE(!bind(deaf, name, size) && !listen(deaf, 0) && !getsockname(deaf, name, &size));
    TestClock clock;
    const auto pass = [&](int64_t ms) { clock.advance(ms), run_pending_messages(); };
    for (const int limit : {8000, 10'000}) {
        ASSERT_TRUE(manager->ConnectDvrSvr(u"127.0.0.1", ntohs(address.sin_port), u"a", u"b"));
        pass(0);
        const int64_t began = message_clock();
        if (limit == 8000) {
            const int line = accept(deaf, nullptr, nullptr);
            pollfd login{line, POLLIN, 0};
            ASSERT_TRUE(eventually([&] { return pass(10), poll(&login, 1, 100) == 1; }));
        }
        pass(began + limit - 1 - message_clock());
        EXPECT_THAT(events, ElementsAre()) << limit;
        pass(1500);
        EXPECT_THAT(std::exchange(events, {}), ElementsAre(kCtxLoginFailed)) << limit;
        const int filler = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
        (void)::connect(filler, name, size);
    }
    close(deaf);
}

TEST_F(Manager, ARefusalIsToldOnceAndAPendingRecorderTakesANewLogin) {
    ASSERT_TRUE(start()) << recorder.output();
    EXPECT_TRUE(connect(u"wrong", 5));
    EXPECT_THAT(events_until(kCtxLoginFailed), ElementsAre(kCtxLoginFailed));
    EXPECT_EQ(refusal, kResultWrongPassword);

    EXPECT_TRUE(connect(u"wrong") && connect());
    EXPECT_EQ(manager->GetCtx(key), nullptr);
    EXPECT_THAT(events_until(kCtxLoggedIn), ElementsAre(kCtxAdded, kCtxLoggedIn));
    EXPECT_FALSE(manager->IsLocalVer());
    EXPECT_TRUE(manager->RemCtx(key));
    EXPECT_TRUE(has_ended_all_tries());
}

TEST_F(Manager, BringsLivePicturesOverSocketsAndAgainAfterTheRecorderWasKilled) {
    ASSERT_TRUE(connected());
    for (const bool killed : {false, true}) {
        AppCtx* const context = manager->GetCtx(key);
        PKB_SVR_INFO_RSP info;
        ASSERT_TRUE(context->GetSession()->GetSyncSvrInfo(&info));
        manager->SetSvrInfoRsp(key, info);
        manager->SetCurKey(key);
        EXPECT_FALSE(manager->StartCurMds(kProcWatch, zn::kEveryCamera, 0, 0, 1));
        for (const uint32_t kind : {kProcPlayback, kProcQuery, kProcWatch, kProcWatch}) {
            events.clear();
            EXPECT_TRUE(manager->ConnectCurMds(kind) && events.empty());
            ASSERT_THAT(events_until(kCtxMediaConnected), ElementsAre(kCtxMediaConnected));
            EXPECT_EQ(manager->GetCtx(context->GetProcId(kind)), context);
        }
        pictures = 0;
        manager->SetAllMdDisp(&display);
        context->GetWchMdProc()->SetDispImgNtf(1);
        context->GetWchMdProc()->SetCbFunc(
            [](MdProc*, uint32_t id, Param, Param) { pictures += id == kMdPicture; });
        EXPECT_TRUE(manager->StartMds(key, kProcWatch, zn::kEveryCamera, 0, 0, 1));
        EXPECT_TRUE(run_until([] { return pictures > 0; }));
        EXPECT_TRUE(manager->DisconnectMds(key, kProcQuery) && !context->GetQryMdProc());
        if (killed) break;

        recorder.Kill();
        EXPECT_THAT(events_until(kCtxRemoved),
                    ElementsAre(kCtxMediaStarted, kCtxMediaStopped, kCtxRemoved));
        EXPECT_EQ(manager->GetCurKey(), ipkey());
        ASSERT_TRUE(start()) << recorder.output();
        ASSERT_THAT(events_until(kCtxLoggedIn), ElementsAre(kCtxAdded, kCtxLoggedIn));
    }
}

TEST_F(Manager, AHandlerMayRemoveTheContextOrTheManagerItself) {
    ASSERT_TRUE(start()) << recorder.output();
    on_event = [&](uint32_t) { manager->RemCtx(key); };
    connect();
    EXPECT_THAT(events_until(kCtxRemoved), ElementsAre(kCtxAdded, kCtxRemoved));

    on_event = nullptr;
    connect();
    events_until(kCtxLoggedIn);
    on_event = [](uint32_t) { DestroyCtxMgr(); };
    EXPECT_TRUE(manager->RemCtx(key));
    EXPECT_EQ(GetCtxMgr(), nullptr);
}

TEST_F(Manager, FollowsANewPortAndPasswordAndSweepsAClosedSession) {
    AppCtx* const context = connected();
    ASSERT_TRUE(context);
    manager->SetCurKey(key);
    manager->SetData(key, kDataWatermark, 7);
    PKB_NET_INFO_CHG_ASK change{kNetPasswordChanged, 0, 0, {}, PacketBytes(1000)};
    EXPECT_FALSE(apply_net_change(key, change));
    change.new_password = *encipher_password(u"new");
    EXPECT_TRUE(apply_net_change(key, change));
    EXPECT_EQ(context->GetSvrData().password, u"new");

    const ipkey moved(kLocalAddress, 1);
    EXPECT_TRUE(apply_net_change(key, {kNetPortChanged, key.port(), moved.port(), {}, {}}));
    EXPECT_TRUE(manager->GetCurCtx() == context && manager->GetCtx(moved) && !manager->GetCtx(key));
    EXPECT_TRUE(context->GetMdsPort() == 1 && context->GetSession()->GetPort() == 1);
    EXPECT_EQ(manager->GetData(moved, kDataWatermark), 7);

    sweep_lost_recorder();
    ASSERT_EQ(manager->GetCtxCount(), 1);
    context->GetSession()->Close();
    sweep_lost_recorder();
    EXPECT_EQ(manager->GetCtxCount(), 0);
    EXPECT_FALSE(has_ended_all_tries());
}

TEST_F(Manager, OpensBackupFoldersUnderKeysOfTheirOwn) {
    recorder.RecordEarlierDays();
    const Login login = backup_folder_login();
    const auto open = [&](const std::u16string& folder, uint32_t outcome) {
        EXPECT_TRUE(
            manager->ConnectDvrSvr(folder.c_str(), 0, login.id.c_str(), login.password.c_str()));
        EXPECT_THAT(events_until(outcome), testing::Contains(outcome));
        return last_key;
    };
    EXPECT_EQ(open(recorder.storage(), kCtxLoggedIn), ipkey(0x01020304, 1'000'000));
    EXPECT_TRUE(manager->ConnectMds(last_key, kProcPlayback));
    EXPECT_THAT(events_until(kCtxMediaConnected), ElementsAre(kCtxMediaConnected));
    EXPECT_EQ(open(u"C:\\nothing", kCtxLoginFailed), ipkey(0x01020304, 1'000'001));
}

TEST_F(Manager, ABackupJobWaitsOnlyForRecordersThatCanAnswerAndGoesIntoTheList) {
    ASSERT_TRUE(connected());
    Bak job;
    job.SetCurKey(key);
    job.SetServerItem(0, key, u"here");
    job.SetServerItem(1, {1, 1}, u"gone");
    EXPECT_FALSE(job.IsRspDevice());
    job.SetDeviceInfo(key, {});
    EXPECT_TRUE(job.IsRspDevice());

    tagInstBakupItem item;
    item.starttime = noon(), item.endtime = noon() + 1, item.cambit = 5, item.path = u"E:\\a";
    ASSERT_TRUE(job.UpdateBakupList(0, item) && job.UpdateBakupList(1, item, key));
    ProfileXml list;
    ASSERT_TRUE(eventually([&] {  // the recorder adds the second job to the list
        list.Close();
        list.Open(u"baklist.xml", 0);
        return list.GetChildCnt(u"proj\\znbak\\svrlist", u"svr") == 2;
    }));
    const auto value = [&](const char16_t* name) {
        std::u16string text;
        list.GetString(u"proj\\znbak\\svrlist\\svr", name, &text, 1, ZnStringW());
        return text;
    };
    EXPECT_EQ(value(u"ipv4") + value(u"id") + value(u"path"), u"127.0.0.1ownerE:\\a");
    EXPECT_EQ(platform::reveal_secret(value(u"pwd")), kPassword);
}

}  // namespace
}  // namespace zntest
