#include <sys/stat.h>

#include <fstream>
#include <future>
#include <list>
#include <random>
#include <set>

#include "client/session/line/limits.h"
#include "client/session/test_peer.h"
#include "config/records/cameras.h"
#include "config/setup_types.h"
#include "platform/dialup/dialup.h"
#include "platform/files/root.h"
#include "services/identity/app_id.h"

namespace zntest {
namespace {

using namespace std::chrono_literals;

class Session : public testing::Test {
 protected:
    Session() { line_limits.idle = 1h, line_limits.answer = kPatience; }
    ~Session() override {
        console.Close();
        line_limits = {};
    }

    // Answers the request that `call` sends, and gives the result of `call`.
    int answered(const std::function<int()>& call, const PacketBytes& body, uint32_t result = 0) {
        auto outcome = std::async(std::launch::async, call);
        peer.answer(peer.request().code, body, result);
        return outcome.get();
    }

    Peer peer;
    Console console{kSessionRecorder};
};

TEST_F(Session, ThatIsNotConnectedSendsNothingAndIsNotLoggedIn) {
    EXPECT_EQ(console.GetSvrType(), kServerNone);
    EXPECT_EQ(LoginDvrSvr(&console, u"ann", u""), kResultFailed);
    EXPECT_FALSE(console.IsLogined() || console.IsLogining() || console.SetAlarmOutStsCtrl(0, 1));
    EXPECT_FALSE(console.Connect(u":1", 0) || console.IsConnected());
    EXPECT_EQ(LoginDvrSvr(nullptr, u"", u""), kResultNoSession);
    EXPECT_FALSE(ZnSession().StopSyncVip());

    const std::u16string nobody = Peer().address();
    if (console.ConnectAsync(nobody.c_str(), 60'000)) {
        EXPECT_TRUE(eventually([&] { return console.State() == kNotConnected; }));
    }
    EXPECT_FALSE(console.IsConnected());
}

TEST_F(Session, SendsEachRequestWithItsBody) {
    peer.connect(console);
    console.LoadSetup(5);
    EXPECT_EQ(peer.read(24), PacketBytes({0xBF, 0, 20, 0, 4, 0, 0, 0, 0x90, 1, 0, 0,
                                          0,    0, 0,  0, 0, 0, 0, 0, 5,    0, 0, 0}));
    const CAM_INFO places[20] = {};
    const DB_ALLOC_ITEM drives[2] = {};
    const uint8_t image[3] = {};
    const tagBACKUP_INFO job;
    const struct {
        int sent;
        uint32_t code;
        size_t length;
    } requests[] = {
        {console.SwitchLoginId(u"ann", 1), 2, 201},
        {console.CmdPtz(1, 2, 3), 50, 12},
        {console.SetAskFlags(kAskLog, kAskAdd), 103, 12},
        {console.GetLogItem(1, 2, 2, 5, 0, 100), 104, 36},
        {console.SetDateTime(1, kClockSkip), 110, 10},
        {console.SetSpotFullEvent(0, 1, 2, 3, 1), 115, 18},
        {console.SetKpdTopApp(1), 116, 2},
        {console.SetKpdSelCam(1), 117, 4},
        {console.SetAlarmOutStsCtrl(1, 1), 120, 8},
        {console.SetSpotDispCam(20, places), 121, 98},
        {console.GetRecDay(1, 2, 3), 251, 196},
        {console.SetStgInfo(drives, sizeof drives), 256, 648},
        {console.GetBackupSize(1, 2, 3, 4), 301, 28},
        {console.StartBackup(1, 2, &job), 302, 88},
        {console.StartRemoteBackup({}), 303, 5484},
        {console.UpdateLastRecordedTime(1, 2, 3), 304, 24},
        {console.GetUserPms(u"ann"), 350, 512},
        {console.SetAccount(2, 3, image), 352, 15},
        {console.SetCamVip(4, 3, places), 450, 22},
        {console.ChgVidAdj(0, 1, 2), 452, 9},
        {console.RequestPos(1, 0, 2, 3, 1, 10, nullptr, u"CASH", 10), 500, 136},
        {console.RequestPosItem(1, 2, 3, 4), 501, 28},
        {console.Logout(), 0x02000001, 0},
    };
    for (const auto& expected : requests) {
        const Packet request = peer.request();
        EXPECT_TRUE(expected.sent);
        EXPECT_EQ(request.code, expected.code);
        EXPECT_EQ(request.body.size(), expected.length) << expected.code;
    }

    PKB_REMOTE_BACKUP_REQ long_path;
    long_path.path.assign(1024, 'x');
    console.SetSvrType(kServerStandAlone);
    EXPECT_FALSE(console.LoadSetup(5) || console.GetUserPms(u"") || console.SetStgInfo(drives, 0) ||
                 console.SwitchLoginId(std::u16string(100, 'a').c_str(), 0) ||
                 console.StartRemoteBackup(long_path) || console.SaveSetup(99, 0, image));
    console.StopVip();
    EXPECT_EQ(peer.request().code, kPkStopVip);
}

TEST_F(Session, LogsInAndKeepsWhatItIsGiven) {
    SetZnAppId(kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppWatch);
    console.SetAppDesc(0, 0, 0, kAppSetup);
    peer.connect(console);
    const ZNGUID passport{7, 0, 0, {}};
    const struct {
        uint32_t result;
        ZNGUID given, kept;
    } logins[] = {{kResultWrongPassword, passport, {}}, {0, passport, passport}, {0, {}, passport}};
    for (const auto& login : logins) {
        ASSERT_EQ(LoginDvrSvr(&console, u"ann", u"secret"), kResultOk);
        const auto request = peer.request().as<PKB_LOGIN_REQ>();
        EXPECT_EQ(decipher_login_text(request.password), u"secret");
        EXPECT_EQ(write_body(*request.identity), bytes_of(0x30001u, 2u, 2u, uint16_t{4}));
        EXPECT_TRUE(console.IsLogining());
        peer.answer(kPkLogin, write_body(PKB_LOGIN_RSP{login.given, 1, Bitmask256(1)}),
                    login.result);
        EXPECT_EQ(console.next().result, login.result);
        EXPECT_FALSE(console.IsLogining());
        EXPECT_EQ(console.IsLogined(), login.result == kResultOk);
        EXPECT_EQ(console.GetLoginRcode(), login.result);
        EXPECT_EQ(console.GetPassport(), login.kept);
    }
    Bitmask256 rights;
    EXPECT_TRUE(console.GetPms(rights) && rights.GetBit(200));
    peer.answer(kPkSwitchLoginId, write_body(PKB_SWITCH_LOGIN_ID_RSP{1, Bitmask256(0)}));
    console.next();
    EXPECT_TRUE(console.GetPms(rights) && !rights.GetBit(200));
    console.Close();
    EXPECT_FALSE(console.IsLogined());
}

TEST_F(Session, AnswersPingsAndPassesOnOnlyWhatConsolesKnow) {
    peer.connect(console);
    peer.write(make_packet(kPkPing));
    peer.answer(kPkSetSpotFullEvent);
    peer.write(make_packet(0x0A010005, PacketBytes(1000)));
    for (const uint8_t byte : make_packet(kNotifySetupChanged, bytes_of(25u)))
        peer.write({&byte, 1});
    EXPECT_EQ(console.next().body, bytes_of(25u));
    EXPECT_EQ(peer.request().code, kPkPingAnswer);
}

TEST_F(Session, PingsWhenIdleAndEndsAPacketThatStalls) {
    line_limits.idle = 20ms, line_limits.stall = 500ms;
    peer.connect(console);
    EXPECT_EQ(peer.read(20), bytes_of(0x1400BFu, 0u, 0x0800044Cu, 0u, 0u));
    peer.write(write_body(packet_header(kNotifyLog, 10)));
    EXPECT_TRUE(eventually([&] { return console.ends == 1; }));
}

TEST_F(Session, EndsOnceAtABrokenHeader) {
    PK_HDR headers[3] = {packet_header(kNotifyLog, kLargestAnswer + 1),
                         packet_header(kNotifyLog, 0, 0, kMediaMagic),
                         packet_header(kNotifyLog, 0)};
    headers[2].header_length = 24;
    int ends = 0;
    for (const PK_HDR& header : headers) {
        peer.connect(console);
        if (!ends) {
            peer.write(make_packet(kNotifyLog, PacketBytes(kLargestAnswer)));
            EXPECT_EQ(console.next().body.size(), kLargestAnswer);
        }
        peer.write(write_body(header));
        EXPECT_TRUE(eventually([&] { return console.State() == kNotConnected; }));
        EXPECT_TRUE(console.IsConnected() && !console.GetSvrInfo());
        console.Close();
        EXPECT_EQ(console.ends, ++ends);
    }
}

TEST_F(Session, RefusesAnswersThatDoNotFit) {
    peer.connect(console);
    ZNVER version{};
    Bitmask256 rights;
    PKB_GET_ACCOUNT_RSP account;
    PKB_REC_DAY_RSP days;
    const auto get_version = [&] { return console.GetSyncSvrVer(&version); };
    EXPECT_EQ(answered(get_version, PacketBytes(20, 1)), 1);
    EXPECT_EQ(answered(get_version, PacketBytes(24)), 0);
    EXPECT_EQ(answered(get_version, PacketBytes(20), kResultRefused), 0);
    EXPECT_EQ(console.GetLastRspCode(), kResultRefused);
    EXPECT_EQ(answered([&] { return console.GetSyncUserPms(u"a", rights); }, PacketBytes(543)), 0);
    EXPECT_EQ(answered([&] { return console.GetSyncRecDay(1, 2, 3, &days); }, PacketBytes(58)), 0);
    EXPECT_EQ(answered([&] { return console.GetSyncAccount(1, &account); }, PacketBytes(12)), 0);
}

TEST_F(Session, GivesEachCallItsOwnAnswer) {
    peer.connect(console);
    const auto version_of = [](uint32_t major) { return write_body(ZNVER{major, 0, 0, 0, 0}); };
    ZNVER version{};
    const auto get_version = [&] { return console.GetSyncSvrVer(&version); };
    const auto give_up = [&] {
        line_limits.answer = 1ms;
        EXPECT_EQ(get_version(), 0);
        line_limits.answer = kPatience;
        peer.request();
    };

    // An answer that comes too late for its call goes to nobody, and the answer to the console's
    // own request still goes to the console.
    give_up();
    console.GetSvrVer();
    peer.request();
    auto outcome = std::async(std::launch::async, get_version);
    peer.request();
    for (uint32_t major : {1, 2, 3}) peer.answer(kPkGetSvrVer, version_of(major));
    EXPECT_TRUE(outcome.get() && version.major == 3);
    EXPECT_EQ(console.next().body, version_of(2));

    // An answer that never comes does not spoil all later ones.
    give_up();
    EXPECT_EQ(answered([&] { return console.StopSyncVip(); }, {}), 1);
    EXPECT_TRUE(answered(get_version, version_of(4)) && version.major == 4);

    outcome = std::async(std::launch::async, get_version);
    peer.request();
    peer.hang_up();
    EXPECT_EQ(outcome.wait_for(kPatience / 2), std::future_status::ready);
    EXPECT_EQ(outcome.get(), 0);
}

TEST_F(Session, DeliversWhatWasSavedBeforeItCloses) {
    peer.connect(console);
    const PacketBytes image(9'000'000, 7);  // more than the system takes while nobody reads
    ASSERT_TRUE(console.SetAccount(kAccountUsers, image.size(), image.data()));
    ASSERT_TRUE(console.GetSvrInfo() && console.ChgVidAdj(0, 1, 2));
    auto closing = std::async(std::launch::async, [&] { console.Close(); });
    ASSERT_TRUE(eventually([&] { return !console.SendPing(); }));
    peer.write(make_packet(kNotifyReboot));
    EXPECT_EQ(peer.request().as<PKB_SET_ACCOUNT_REQ>().image, image);
    EXPECT_EQ(peer.request().code, kPkChgVidAdj);
    closing.get();
    EXPECT_TRUE(peer.read(1).empty());

    line_limits.close = 50ms;
    peer.connect(console);
    console.SetAccount(kAccountUsers, image.size(), image.data());
    console.Close();
}

TEST_F(Session, SharesAThreadWithNineOthers) {
    std::list<Console> consoles;
    std::list<Peer> peers;
    std::set<std::thread::id> threads;
    for (size_t count = 1; count <= 11; ++count) {
        Console& one = consoles.emplace_back(kSessionRecorder);
        Peer& other = peers.emplace_back();
        ASSERT_TRUE(one.Connect(other.address().c_str(), 0));
        other.accept();
        other.write(make_packet(kNotifyReboot));
        other.write(PacketBytes{kControlMagic});  // half a packet holds up nobody
        one.next();
        threads.insert(one.receiver);
        EXPECT_EQ(threads.size(), count <= 10 ? 1u : 2u);
    }
}

TEST_F(Session, GivesUpAHostThatNeverAnswersAndHoldsUpNobody) {
    // A listener whose queue is full ignores further connects, as a dead host does.
    const int dead = sock_open(0, kSockTcp, 0), filler = sock_open(0, kSockTcp, 0);
    ASSERT_EQ(listen(dead, 0), 0);
    const std::u16string address = platform::format(u"127.0.0.1:%u", sock_port(dead));
    ASSERT_TRUE(sock_connect(filler, u"127.0.0.1", sock_port(dead)));
    Console patient(kSessionRecorder), hasty(kSessionRecorder);
    ASSERT_TRUE(patient.ConnectAsync(address.c_str(), 600'000));
    ASSERT_TRUE(hasty.ConnectAsync(address.c_str(), 200));

    peer.connect(console);
    peer.write(make_packet(kNotifyReboot));
    console.next(kNotifyReboot);
    EXPECT_TRUE(eventually([&] { return hasty.State() == kNotConnected; }));
    EXPECT_TRUE(eventually([&] { return hasty.ends == 1; }));
    EXPECT_EQ(patient.State(), kConnecting);
    patient.Close();
    sock_close(filler);
    sock_close(dead);
}

TEST_F(Session, MayBeClosedFromItsCallbackAndAdoptsASocket) {
    console.SetCbFunc(kSessionResponse, [](const ipkey&, Param, Param session) {
        reinterpret_cast<ZnSession*>(session)->Close();
        return 0;
    });
    const int socket = sock_open(0, kSockTcp, 0);
    ASSERT_TRUE(sock_connect(socket, peer.address().c_str()) && console.SetSocket(socket));
    EXPECT_EQ(console.GetHost().str(), peer.address());
    peer.accept();
    peer.write(make_packet(kNotifyReboot));
    EXPECT_TRUE(peer.read(1).empty());
    EXPECT_TRUE(eventually([&] { return console.ends == 1; }));
}

TEST(ResponseRecords, FollowTheirOwnSession) {
    static std::vector<tagRspSpk*> posted;
    posted.clear();
    const PK_HDR header = packet_header(kNotifyReboot, 0);
    ZnSession staying;
    auto going = std::make_unique<ZnSession>();
    for (ZnSession* session : {&staying, going.get(), &staying}) {
        session->SetCbFunc(kSessionResponse, [](const ipkey&, Param record, Param) {
            posted.push_back(reinterpret_cast<tagRspSpk*>(record));
            return 1;
        });
        session->onAsyncRsp(&header, nullptr, 0);
    }
    going.reset();
    staying.SetPort(13000);
    EXPECT_EQ(posted[0]->port, 13000u);
    EXPECT_EQ(RemSpk(posted[1], 0), 0);
    EXPECT_EQ(RemSpk(posted[0], 0), 1);
    EXPECT_EQ(RemSpk(posted[0], 0), 0);
    delete posted[0];
    RemAllSpk();
    EXPECT_EQ(RemSpk(posted[2], 0), 0);
}

TEST_F(Session, DialsOnceAndHangsUpWhenItGoes) {
    const std::string folder = platform::root_folder() + "/dialup";
    platform::make_folders(folder);
    std::remove((folder + "/service.calls").c_str());
    std::ofstream(folder + "/service") << R"(#!/bin/sh
if [ "$1" = devices ]; then printf 'modem\tTest\n'; exit; fi
read -r device; read -r number; read -r user; read -r password
echo "$number $user $password" >> "$0.calls"
echo "state 8192"
exec sleep 600
)";
    chmod((folder + "/service").c_str(), 0700);
    const auto is_up = [] {
        return platform::dial_state(u"T Network").state == platform::kDialConnected;
    };
    console.SetNetType(kNetDialUp);
    console.SetTelephone(u"555");
    EXPECT_TRUE(console.Connect(peer.address().c_str(), 0));
    EXPECT_TRUE(console.ConnectAsync(peer.address().c_str(), 60'000));
    console.Close();
    EXPECT_TRUE(is_up());
    console.SetType(kSessionRecorder);
    EXPECT_TRUE(eventually([&] { return !is_up(); }));
    std::string calls;
    std::getline(std::ifstream(folder + "/service.calls"), calls, '\0');
    EXPECT_EQ(calls, "555 dialclerk 5829\n");
}

// Most answers have wrong bytes or lack their end. Between them come packets that nobody asked for.
TEST_F(Session, SurvivesAHostileRecorder) {
    peer.connect(console);
    cfgSET_CAMERA cameras;
    cameras.items.resize(2);
    cameras.items[1].szName = u"Door";
    console.SaveSetup(kSetupCamera, 0, &cameras);
    const PacketBytes setup = peer.request().body;
    const auto into = [&]<class Record>(int (ZnSession::*get)(Record*)) {
        return [this, get] {
            Record record;
            return (console.*get)(&record);
        };
    };
    uint32_t size;
    ZNGUID passport;
    const std::pair<std::function<int()>, PacketBytes> calls[] = {
        {[&] { return console.LoadSyncSetup(kSetupCamera, size, &cameras); }, setup},
        {[&] { return console.LoginSync(u"a", u"", 1, passport); }, PacketBytes(49, 1)},
        {into(&ZnSession::GetSyncSvrInfo), PacketBytes(86)},
        {into(&ZnSession::GetSyncDateTimeZone), PacketBytes(1300)},
        {into(&ZnSession::GetSyncStgInfo), PacketBytes(700)},
        {into(&ZnSession::GetSyncDevInfo), PacketBytes(60)},
    };
    std::mt19937 random(fuzz_rounds(0));
    for (long round = fuzz_rounds(300); round; --round) {
        auto [call, body] = calls[random() % std::size(calls)];
        for (int hits = random() % 4; hits; --hits)
            body[random() % body.size()] = random() % 3 ? random() % 4 : random();
        if (random() % 4 == 0) body.resize(random() % body.size());
        peer.write(make_packet(
            random() % 2 ? response_to(random() % 3) : notification(1102 + random() % 500), body));
        peer.write(make_packet(kNotifyReboot));
        console.next(kNotifyReboot);
        answered(call, body);
    }
    EXPECT_EQ(console.ends, 0);
}

}  // namespace
}  // namespace zntest
