/*
 * Runs the client's session against a real recorder in a process of its own. The fixture starts a
 * recorder and logs a console in before each test. The tests then send requests and read the
 * queued answers, make calls that wait, receive notifications, and stop, kill or freeze the
 * recorder in the middle of a call. The last test plays the recorder's storage without the
 * recorder. Answers queue up in the console in the order of their arrival, so the order in which a
 * test sends and reads them matters.
 */
#include <signal.h>
#include <sys/wait.h>

#include <future>

#include "client/media/sources/backup_folder_source.h"
#include "client/session/line/limits.h"
#include "common/accounts/account.h"
#include "common/time/utime.h"
#include "config/panel_states/records.h"
#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "net/sockets/address.h"
#include "services/identity/messages.h"
#include "services/packets/notification_bodies.h"
#include "services/runtime/codec_loading.h"
#include "tests/recorder/earlier_days.h"
#include "tests/session/logged_in.h"

namespace zntest {
namespace {

using namespace std::chrono_literals;

// Sets all 64 bits, and so also asks for cameras that the recorder doesn't have.
constexpr uint64_t kEveryCamera = ~uint64_t{0};

// Whether a body can be read from these bytes, and is written as the same bytes again.
template <class Body>
bool maps(const PacketBytes& bytes) {
    // Reading alone would not notice a field that is skipped or taken in the wrong width;
    // comparing the bytes written back does. The && keeps a body that failed to load from being
    // written.
    Body body;
    return PkbPtrMapping(bytes.data(), bytes.size(), &body) && write_body(body) == bytes;
}

// Has the same signature as maps<Body>, so that the table of requests can hold either.
bool is_empty(const PacketBytes& bytes) { return bytes.empty(); }

// Every test gets its own recorder and a console that is logged in as "admin".
class WithRecorder : public testing::Test {
 protected:
    void SetUp() override {
        // The limits are shared by all sessions of the process. They are raised here so that a
        // slow machine doesn't fail a test, and TearDown sets them back, which also happens after
        // a failed SetUp.
        line_limits.answer = line_limits.slow_answer = kPatience;
        ASSERT_TRUE(recorder.Start()) << recorder.output();
        ASSERT_TRUE(log_in(console, recorder));
    }
    void TearDown() override {
        console.Close();
        line_limits = {};
    }

    // Waits until the first camera has recorded for a second, and returns that span.
    PKB_TIMELINE_RSP::Span recording() {
        // `found` keeps the last span looked at, so after a timeout the caller gets a span that
        // may be too short or empty, along with a reported failure. Since the first span of at
        // least a second is chosen, a later call returns the same start as long as that recording
        // still exists.
        PKB_TIMELINE_RSP::Span found;
        const auto has_recorded = [&] {
            PKB_TIMELINE_RSP timeline;
            console.GetSyncTmln(1, now() - kHour, now() + kHour, &timeline);
            // At first there may be no recording at all, and then there is no camera 0 to look
            // into.
            if (timeline.cameras.empty()) return false;
            for (const auto& span : timeline.cameras[0].spans) {
                found = span;
                if (span.end >= span.start + kSecond) return true;
            }
            return false;
        };
        EXPECT_TRUE(eventually(has_recorded));
        return found;
    }

    // Declared before the console, so it is destroyed after it.
    RealRecorder recorder;
    Console console{kSessionRecorder};
};

TEST_F(WithRecorder, EveryRequestIsAnsweredWithABodyThatMaps) {
    const utime from = recording().start - kHour, to = from + 2 * kHour;
    const CAM_INFO places[2] = {{0, 0}, {1, 1}};
    const tagBACKUP_INFO handed_on;
    const uint8_t no_accounts[16] = {};
    // Loaded here because SaveSetup in the table below sends the same settings back, which leaves
    // them as they are.
    cfgSET_CAMERA cameras;
    uint32_t size;
    ASSERT_TRUE(console.LoadSyncSetup(kSetupCamera, size, &cameras));

    // The session keeps any answer to these requests to itself. So the next answer after the
    // login's belongs to the first request below.
    ASSERT_TRUE(console.SetCamVip(4, 2, places) && console.SetSpotDispCam(2, places) &&
                console.SetSpotFullEvent(0, 0, 1, 1, 1) && console.SetKpdTopApp(kAppWatch) &&
                console.SetKpdSelCam(1) && console.SetKpdAppDiv(4) && console.SetKpdAppSts(1) &&
                console.SetAlarmOutStsCtrl(0, 1) && console.SendPing() && console.SendPingAns());
    console.next(response_to(kPkLogin));
    // Building the table sends the requests. The entries of a braced list are evaluated from first
    // to last, so the requests leave in the order of the rows, all before the first answer is
    // read. A row without a fourth entry expects success.
    const struct {
        int sent;
        uint32_t code;
        bool (*fits)(const PacketBytes&);
        uint32_t result = kResultOk;
    } requests[] = {
        {console.SwitchLoginId(u"admin", 1), kPkSwitchLoginId, maps<PKB_SWITCH_LOGIN_ID_RSP>},
        {console.CmdPtz(0, 1, 2), kPkCmdPtz, maps<PKB_PTZ_REQ>},
        {console.GetSvrInfo(), kPkGetSvrInfo, maps<PKB_SVR_INFO_RSP>},
        {console.GetSvrVer(), kPkGetSvrVer, maps<ZNVER>},
        {console.GetSvrSysInfo(), kPkGetSvrSysInfo, maps<PKB_SVRSYS_INFO_RSP>},
        {console.SetAskFlags(0, kAskReplace), kPkSetAskFlags, is_empty},
        {console.GetLogItem(from, to, 1, 1, 0, 100), kPkGetLogItem, maps<PKB_LOG_RSP>},
        {console.GetCamSts(), kPkGetCamSts, maps<PKB_CAM_STS_RSP>},
        {console.GetArmInSts(), kPkGetArmInSts, maps<PKB_ARMIN_STS_RSP>},
        {console.GetArmOutSts(), kPkGetArmOutSts, maps<PKB_ARMOUT_STS_RSP>},
        {console.GetDateTimeZone(), kPkGetDateTimeZone, maps<PKB_GET_DTZ_RSP>},
        {console.SetDateTime(from, 2), kPkSetDateTime, is_empty},  // no such mode
        {console.SetTimezone(99'999), kPkSetTimezone, is_empty},   // no such zone
        {console.GetComPortInfo(), kPkGetComPortInfo, maps<PKB_GET_COMPORT_RSP>},
        {console.GetHddStatus(), kPkGetHddStatus, maps<PKB_HDD_STATUS_RSP>},
        {console.IsPortUsed(80), kPkIsPortUsed, maps<PKB_PORT_USED_RSP>},
        {console.GetRemoteCount(), kPkGetRemoteCount, maps<PKB_REMOTE_COUNT_RSP>},
        {console.GetSvrList(), kPkGetSvrList, maps<PKB_GET_SVR_LIST_RSP>},
        {console.GetTmln(kEveryCamera, from, to), kPkGetTmln, maps<PKB_TIMELINE_RSP>},
        {console.GetRecDay(kEveryCamera, from, to), kPkGetRecDay, maps<PKB_REC_DAY_RSP>},
        {console.GetRecPeriod(), kPkGetRecPeriod, maps<PKB_REC_PERIOD_RSP>},
        {console.GetDbStgInfo(), kPkGetDbStgInfo, maps<PKB_DB_STG_INFO_RSP>},
        {console.GetDbOverwrited(), kPkGetDbOverwrited, maps<uint8_t>},
        {console.GetStgInfo(), kPkGetStgInfo, maps<PKB_GET_STG_RSP>},
        {console.SetInstRec(0, 1), kPkSetInstRec, is_empty},
        {console.IsDbDataExist(1, from, to), kPkIsDbDataExist, maps<uint32_t>},
        {console.GetDevInfo(), kPkGetDevInfo, maps<PKB_DEV_INFO_RSP>},
        {console.GetBackupSize(1, from, to, ~0u), kPkGetBackupSize, maps<PKB_BACKUP_SIZE_RSP>},
        {console.StartBackup(kLocalAddress + 99, 0, &handed_on), kPkStartBackup, is_empty},
        {console.StartRemoteBackup({}), kPkStartRemoteBackup, is_empty, kResultFailed},
        {console.UpdateLastRecordedTime(1, from, to), kPkUpdateLastRecordedTime, maps<uint8_t>},
        {console.GetUserPms(u"admin"), kPkGetUserPms, maps<PKB_USER_PMS_RSP>},
        {console.GetAccount(kAccountGroups), kPkGetAccount, maps<PKB_GET_ACCOUNT_RSP>},
        {console.SetAccount(kAccountUsers, 16, no_accounts), kPkSetAccount, is_empty,
         kResultFailed},
        {console.LoadSetup(41), kPkLoadSetup, maps<PKB_GET_CFG_RSP>, kResultSetupNotLoaded},
        {console.SaveSetup(kSetupCamera, 0, &cameras), kPkSaveSetup, maps<uint32_t>},
        {console.GetSetupPanelDispInfo(0), kPkGetSetupPanelDispInfo, maps<PKB_GET_PNL_INFO_RSP>},
        {console.StopVip(), kPkStopVip, is_empty},
        {console.ChgVidAdj(0, 1, 100), kPkChgVidAdj, is_empty},
    };
    for (const auto& request : requests) {
        SCOPED_TRACE(request.code);
        ASSERT_TRUE(request.sent);
        // Takes whichever answer is next, so one that is missing, superfluous or out of turn shows
        // up at its row. The checks of `sent` and `code` are fatal, because after such a slip no
        // later row would match its answer.
        const Packet answer = console.next();
        ASSERT_EQ(answer.code, response_to(request.code));
        EXPECT_EQ(answer.result, request.result);
        EXPECT_TRUE(request.fits(answer.body));
    }

    // A recorder without tills doesn't answer these requests. The console goes on all the same.
    EXPECT_TRUE(console.RequestPos(1, 0, from, to, 1, 10, u"", u"", 10) &&
                console.RequestPosItem(1, 1, from, to) && console.StopSyncVip());
    // This call waits for its answer, so it also proves that the connection survived the requests
    // above.
    EXPECT_TRUE(console.LogoutSync());
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

TEST_F(WithRecorder, SearchesOfReceiptsAreAnsweredIfThereIsATill) {
    // One entry with a port is enough to make the recorder one with a till, without a restart.
    const cfgSET_POS_SETTING_LIST tills{.items = {{.uPort = 2}}};
    ASSERT_TRUE(console.SaveSetup(kSetupPosList, 0, &tills));
    ASSERT_TRUE(console.RequestPos(1, 1, 0, now(), 1, 10, u"milk", u"ItemName", 7));
    ASSERT_TRUE(console.RequestPosItem(99, 1, 0, now()));
    // Nothing was sold, so both lists are empty. The 7 and the 99 are the numbers given in the
    // requests, which tell the caller what an answer belongs to. Asking for a code passes over the
    // answer to SaveSetup, which comes first.
    EXPECT_EQ(console.next(response_to(kPkRequestPos)).body, write_body(PKB_POS_TRS_RSP{0, 7, {}}));
    EXPECT_EQ(console.next(response_to(kPkRequestPosItem)).body,
              write_body(PKB_POS_TRS_ITEM_RSP{99, {}}));
}

TEST_F(WithRecorder, CallsThatWaitBringWhatTheRecorderKnows) {
    cfgSET_CAMERA cameras;
    uint32_t size = 0;
    ASSERT_TRUE(console.LoadSyncSetup(kSetupCamera, size, &cameras) && size);
    // A letter outside ASCII and the characters of markup must come back unchanged after the
    // recorder has stored the name.
    cameras.items[1].szName = u"Tür <&>";
    ASSERT_TRUE(console.SaveSyncSetup(kSetupCamera, 0, &cameras));
    PKB_SVR_INFO_RSP info;
    PKB_CAM_STS_RSP states;
    ZNVER version;
    ASSERT_TRUE(console.GetSyncSvrInfo(&info) && console.GetSyncCamSts(&states));
    EXPECT_EQ(info.cameras.at(1).name, u"Tür <&>");
    EXPECT_EQ(states.cameras.size(), info.cameras.size());
    EXPECT_TRUE(console.GetSyncSvrVer(&version) && version == info.version);
    cfgSET_ALL_PANEL panels{};
    EXPECT_TRUE(console.LoadSyncSetupPanelDispInfo(0, size, &panels) && panels.bResCam);

    Bitmask256 rights, given;
    // GetPms returns the rights that the session already holds, and GetSyncUserPms asks the
    // recorder for them. Both must agree.
    console.GetPms(given);
    EXPECT_TRUE(console.GetSyncUserPms(u"admin", rights) && rights == given);
    // For an unknown user the call fails, and the recorder's reason remains readable through
    // GetLastRspCode.
    EXPECT_FALSE(console.GetSyncUserPms(u"nobody", rights));
    EXPECT_EQ(console.GetLastRspCode(), kResultAccountError);
    PKB_GET_ACCOUNT_RSP users;
    EXPECT_FALSE(console.GetSyncAccount(3, &users));
    ASSERT_TRUE(console.GetSyncAccount(kAccountUsers, &users));
    // Changes only `first_login`, as a console does by itself when a user logs in for the first
    // time. The log must not call that a change of the users.
    zn::Account accounts;
    ASSERT_EQ(accounts.LoadUser(users.image.data(), users.image.size()), 1);
    accounts.GetUser(u"admin")->first_login ^= 1;
    uint8_t* image = nullptr;
    int length = 0;
    ASSERT_EQ(accounts.SaveUser(image, length), 1);
    // SaveUser allocates the image, and this frees it however the test ends.
    const std::unique_ptr<uint8_t[]> owned(image);
    EXPECT_TRUE(console.SetSyncAccount(kAccountUsers, length, image));

    const utime start = recording().start;
    PKB_REC_DAY_RSP month;
    PKB_LOG_RSP log;
    PKB_GET_DTZ_RSP clock;
    PKB_GET_COMPORT_RSP ports;
    PKB_DEV_INFO_RSP devices;
    // The range begins with the recording, so its first day must be marked.
    EXPECT_TRUE(console.GetSyncRecDay(1, start, start + kDay, &month) && month.days[0]);
    EXPECT_TRUE(console.GetSyncLogItem(start - kHour, start + kHour, 0, 0, 0, 2, &log));
    // The request allows two records, while `found` counts all that match. It must therefore be
    // larger than the page that was returned.
    EXPECT_TRUE(log.records.size() == 2 && log.found > 2);
    EXPECT_TRUE(console.GetSyncDateTimeZone(&clock) && clock.now > start && !clock.zones.empty());
    EXPECT_TRUE(console.GetSyncComPortInfo(&ports) && console.GetSyncDevInfo(&devices));
    // As in the table of the first test, there is no such mode and no such zone. The recorder
    // still answers with success.
    EXPECT_TRUE(console.SetSyncDateTime(start, 2) && console.SetSyncTimezone(99'999));
    EXPECT_TRUE(console.CmdSyncPtz(0, 1, 2) && console.SetSyncInstRec(0, 1));

    PKB_GET_STG_RSP storage;
    ASSERT_TRUE(console.GetSyncStgInfo(&storage));
    // The calls expect the size in bytes, not the number of drives. The allocation goes back just
    // as it came, first with a request whose answer is read by hand, then with the call that
    // waits.
    const uint32_t bytes = storage.drives.size() * sizeof(DB_ALLOC_ITEM);
    EXPECT_TRUE(console.SetStgInfo(storage.drives.data(), bytes));
    EXPECT_EQ(console.next(response_to(kPkSetStgInfo)).result, kResultOk);
    EXPECT_TRUE(console.SetSyncStgInfo(storage.drives.data(), bytes));
    // The first span still has its old start, so saving the same allocation has not cost any
    // recordings.
    EXPECT_EQ(recording().start, start);
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
    // Looks at the output only after the recorder has stopped, when nothing can be added to it.
    EXPECT_EQ(recorder.output().find("User setup is changed"), std::string::npos);
}

TEST_F(WithRecorder, NotificationsArrive) {
    // Asks for the notifications before anything changes, so that none of them can be missed.
    ASSERT_TRUE(console.SetSyncAskFlags(kAskCameras | kAskRemoteCount, kAskReplace));
    // The file counts cameras from 1 and the notification from 0, so camera 2 arrives as index 1.
    // States of other cameras may come first, and the loop passes over them.
    recorder.WriteFile("cameras", "2: off\n");
    while (console.next(kNotifyCameraState).as<PKB_CAM_STATE_ASK>().index != 1) {
    }

    // Logs in a second console on this PC, and one on another PC. Later their user, "admin", gets a
    // password.
    Console here(kSessionRecorder);
    ASSERT_TRUE(log_in(here, recorder));
    recorder.WriteFile("options", "empty-passwords on\n");
    SockAddr own, server;
    sock_addr_from_str(own, u"127.0.0.2");
    sock_addr_from_str(server, console.GetHost());
    const int bound = sock_open(0, kSockTcp, 0);
    ASSERT_EQ(bind(bound, reinterpret_cast<sockaddr*>(&own), sizeof own), 0);
    ASSERT_EQ(::connect(bound, reinterpret_cast<sockaddr*>(&server), sizeof server), 0);
    Console remote(kSessionRecorder);
    remote.SetAppDesc(kOemKro, kProjectStandard, kEditionNone, kAppWatch);
    ZNGUID passport{};
    ASSERT_TRUE(remote.SetSocket(bound) && remote.LoginSync(u"admin", u"", 1, passport));
    // Only the console on the "other PC" counts as remote. The two on this PC don't.
    EXPECT_EQ(console.next(kNotifyRemoteCount).as<PKB_REMOTE_COUNT_RSP>().count, 1u);

    cfgSET_CAMERA cameras;
    uint32_t size;
    ASSERT_TRUE(console.LoadSyncSetup(kSetupCamera, size, &cameras));
    PKB_GET_ACCOUNT_RSP users;
    Account accounts;
    ASSERT_TRUE(console.GetSyncAccount(kAccountUsers, &users));
    ASSERT_EQ(accounts.LoadUser(users.image.data(), users.image.size()), 1);
    // The password was empty, so setting its first character makes it "x".
    accounts.GetUser(u"admin")->password[0] = u'x';
    uint8_t* image;
    int length;
    accounts.SaveUser(image, length);
    // Closing at once loses neither of these two requests.
    console.SaveSetup(kSetupCamera, 0, &cameras);
    console.SetAccount(kAccountUsers | kAccountAnnounce, length, image);
    console.Close();
    delete[] image;
    EXPECT_EQ(remote.next(kNotifySetupChanged).as<uint32_t>(), uint32_t{kSetupCamera});
    // The new password ends the remote session of that user. The session on this PC stays, and is
    // told the old and the new password instead.
    EXPECT_TRUE(eventually([&] { return remote.ends == 1; }));
    const auto change = here.next(kNotifyNetChange).as<PKB_NET_INFO_CHG_ASK>();
    EXPECT_EQ(decipher_password(change.old_password), u"");
    EXPECT_EQ(decipher_password(change.new_password), u"x");

    // The console that announces the reboot receives the notification too.
    ASSERT_TRUE(here.SystemRebooting());
    here.next(kNotifyReboot);
}

TEST_F(WithRecorder, ARefusedLoginTellsWhy) {
    // The result only says that the login was sent. The refusal comes later and ends the
    // connection, so the test has to wait for it before it looks at the state.
    ASSERT_EQ(LoginDvrSvr(&console, u"admin", u"guess"), kResultOk);
    EXPECT_TRUE(eventually([&] { return console.ends == 1; }));
    EXPECT_FALSE(console.IsLogining() || console.IsLogined());
    EXPECT_EQ(console.GetLoginRcode(), kResultWrongPassword);
}

TEST_F(WithRecorder, TheRecordersEndDuringACallIsOneFailureAndOneCallback) {
    // The first ending gives the recorder no chance to say goodbye, the second is an orderly stop.
    const std::function<void()> endings[] = {[&] { recorder.Kill(); }, [&] { recorder.Stop(); }};
    int ends = 0;
    for (const auto& end : endings) {
        // Two threads use the counter. It is declared before the future, whose destructor waits
        // for the thread, so it outlives the thread's last use.
        std::atomic<int> calls = 0;
        auto calling = std::async(std::launch::async, [&] {
            for (PKB_SVR_INFO_RSP info; console.GetSyncSvrInfo(&info);) ++calls;
        });
        // Waits until calls follow one another, so that the end falls into the middle of them.
        EXPECT_TRUE(eventually([&] { return calls > 10; }));
        end();
        // Half of kPatience is less than the limit for an answer. A call that merely ran into that
        // limit would be too late here, so the session must have noticed the lost connection
        // itself.
        EXPECT_EQ(calling.wait_for(kPatience / 2), std::future_status::ready);
        EXPECT_TRUE(eventually([&] { return console.State() == kNotConnected; }));
        ASSERT_TRUE(recorder.Start() && log_in(console, recorder));
        // Checked after the new login, so a second callback for the same end would be noticed: the
        // count is 1 after the first round and 2 after the second.
        EXPECT_EQ(console.ends, ++ends);
    }
}

TEST_F(WithRecorder, ARecorderThatStandsStillCostsOneCall) {
    const utime start = recording().start;
    PKB_TIMELINE_RSP timeline;
    ASSERT_EQ(kill(recorder.pid(), SIGSTOP), 0);
    siginfo_t stopped;
    // The signal takes effect at some later moment. Without this wait the recorder might still
    // answer the call below.
    waitid(P_PID, recorder.pid(), &stopped, WSTOPPED);
    // Short for this one call only. The old limit is back before the recorder goes on, so the next
    // call has its full time.
    line_limits.answer = 50ms;
    EXPECT_FALSE(console.GetSyncTmln(1, start, start + kHour, &timeline));
    line_limits.answer = kPatience;
    kill(recorder.pid(), SIGCONT);
    // The answer to the first call now arrives late and contains the recording. This call asks for
    // a day without recordings, so the empty timeline shows that it got its own answer and not the
    // late one.
    EXPECT_TRUE(console.GetSyncTmln(1, start - 2 * kDay, start - kDay, &timeline));
    EXPECT_TRUE(timeline.cameras.empty());
    // A call that ran out of time must not end the session.
    EXPECT_EQ(console.ends, 0);
}

// Opens the recorder's own storage as a backup folder, because native backups have the same format.
TEST_F(WithRecorder, WhatItHasRecordedPlaysAsABackupFolder) {
    const auto span = recording();
    // The recorder has to be finished with its storage before that is opened as a folder.
    ASSERT_EQ(recorder.Stop(), 0);
    Console folder(kSessionBackupFolder);
    folder.SetZnbPath(recorder.storage().c_str());
    // The source is given only this text, the same under which the folder is connected, so the two
    // must match. 1000000 is beyond the highest TCP port, 65535.
    MdSrcProxyZnb source(u"1.2.3.4:1000000");
    ASSERT_TRUE(ConnectDvrSvr(&folder, u"1.2.3.4:1000000") && source.Connect({}, 0));
    // Playing starts in the middle: in a span from 0 to 1000 it would be at 500.
    ASSERT_TRUE(source.Start(1, (span.start + span.end) / 2, span.end, kStrmForward, -1));

    // These live outside the lambda because it is called again and again until the last block
    // arrives, and the decoder must keep its state between blocks.
    std::unique_ptr<Decoder> decoder;
    utime shown = 0;
    const auto has_played = [&] {
        int count;
        int32_t camera;
        STREAMHDR* block;
        source.WaitStream(count);
        for (int i = 0; source.GetStream(i, camera, block); ++i) {
            const ZNGUID codec = block->codec;
            if (!decoder) decoder.reset(znafLoadDecoder(u"codec", &codec));
            // Returning true without a decoder ends the waiting at once. `shown` is then still 0,
            // so the final comparison reports the failure. As `shown` is set by the first picture,
            // Create runs only before that one.
            if (!decoder || (!shown && !decoder->Create())) return true;
            uint16_t resolution = block->video.resolution;
            // The picture's bytes follow directly after the header.
            const auto* data = reinterpret_cast<const uint8_t*>(block + 1);
            EXPECT_TRUE(decoder->Decode(data, block->data_length, &resolution, nullptr));
            shown = block->time;
            if (block->state == kStrmLast) return true;
        }
        return false;
    };
    EXPECT_TRUE(eventually(has_played));
    // The last picture decoded must be the one at the end of the span, so nothing is missing at
    // the end.
    EXPECT_EQ(shown, span.end);
}

}  // namespace
}  // namespace zntest
