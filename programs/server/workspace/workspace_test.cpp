// What the program does with a server that runs in this process.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "common/ciphers/shared_keys.h"
#include "common/files/fs.h"
#include "common/registry/registry.h"
#include "common/sync/threads.h"
#include "common/time/utime.h"
#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/network.h"
#include "config/records/ptz.h"
#include "media/core/local/shs_server.h"
#include "net/sockets/socket.h"
#include "platform/disks/drive_lines.h"
#include "platform/disks/drives.h"
#include "platform/disks/home.h"
#include "platform/disks/room/shared_counts.h"
#include "platform/files/entries.h"
#include "platform/files/root.h"
#include "platform/testing/eventually.h"
#include "platform/testing/test_aid.h"
#include "platform/text/utf.h"
#include "programs/server/workspace/backup_console.h"
#include "programs/server/workspace/clock/clock_changer.h"
#include "programs/server/workspace/clock/time_sync.h"
#include "programs/server/workspace/disk_check.h"
#include "programs/server/workspace/settings/regional_settings.h"
#include "programs/server/workspace/settings/setup_changes.h"
#include "programs/server/workspace/store_drives.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/disk_health.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/context/store/db_info.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/network/handler.h"
#include "server/engine/recording/engine.h"
#include "server/engine/scheduling/scheduler.h"
#include "server/engine/server.h"
#include "services/identity/server_info.h"
#include "services/packets/status_bodies.h"
#include "services/storage/backup_outcomes.h"
#include "store/recdb/queries/timeline_queries.h"
#include "store/recdb/recording/writer.h"

namespace zn {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

// Collects what a log gets from now on.
class Logged {
 public:
    explicit Logged(ServerLog& log) : log_(log) {
        listener_ = log.AddListener([this](LogLevel, LogType, const std::u16string& text) {
            CsGuard guard(lock_);
            lines_.push_back(platform::to_utf8(text));
        });
    }
    ~Logged() { log_.RemoveListener(listener_); }
    std::vector<std::string> Take() {
        CsGuard guard(lock_);
        return std::exchange(lines_, {});
    }

 private:
    ServerLog& log_;
    int listener_;
    Cs lock_;
    std::vector<std::string> lines_;
};

// A server with drive D: and two cameras. It does not listen for consoles.
class RunningServer : public testing::Test {
 protected:
    void SetUp() override {
        for (const char16_t* file : {u"dbinfo.xml", u"dbinfo.bak"}) fs_del_file(file);
        fs_del_dir(u"C:\\settings");
        SetupManager::SetRepositoryName(u"C:\\settings");
        ServerSettings().Update<cfgSET_CAMERA>([](cfgSET_CAMERA& cameras) {
            for (int i = 2; i < cameras.items.size(); i++) cameras.items[i].bEnable = 0;
        });
        platform::set_drive(
            {u'D', platform::DriveKind::kFixed, false, false, u"", drive_.path(), 0});
        std::vector<DB_ALLOC_ITEM> drives = scan_drives();
        drives.at(1).in_use = 1;
        uint16_t port;
        GetServerListenPort(port);  // makes empty shared memory, like a console that starts first
        ASSERT_TRUE(server_.Init(drives, kMostRemoteUsers, 2));
    }
    DvrSvrCtx& context() { return *server_.GetSvrCtx(); }
    DvrEngine& engine() { return *server_.GetSvrEngine(); }

    template <class Record, class Edit>
    void Save(Edit edit) {
        context().settings().Update<Record>(edit);
        context().UpdateSetupData(kSetupTypeOf<Record>);
        apply_setup_change(context(), kSetupTypeOf<Record>);
    }

    // Waits until some more pictures are recorded. Returns the time of the last one.
    utime RecordSome() {
        const int64_t enough = engine().recorded_pictures() + 20;
        for (int i = 0; i < 3000 && engine().recorded_pictures() < enough; i++) thr_sleep_ms(20);
        EXPECT_GE(engine().recorded_pictures(), enough);
        return LastRecorded();
    }
    utime LastRecorded() {
        engine().UpdateTableHeader();
        utime first, last;
        GetRecordedPeriod(u"D:\\ZNB", first, last);
        return last;
    }

    zntest::TempFolder drive_;
    DvrSvr server_;
};

// Gives the changer a clock of its own, `now_`, so that the machine's clock stays as it is.
class ClockChange : public RunningServer {
 protected:
    void SetUp() override {
        RunningServer::SetUp();
        ASSERT_TRUE(engine().Start());
        recorded_ = RecordSome();
        now_ = recorded_ + 2 * kSecond;
        changer_.emplace(context(), ClockChanger::Clock{[this] { return now_; },
                                                        [this](utime time) {
                                                            if (allowed_) now_ = time;
                                                            return allowed_;
                                                        }});
    }
    // The change was asked for two seconds ago.
    void Change(utime by, ClockChangeMode mode, bool is_automatic = false) {
        context().store().SetTimeRolBakTime({.to = recorded_ + by,
                                             .asked_at = recorded_,
                                             .is_automatic = is_automatic,
                                             .mode = mode});
        changer_->Change();
    }
    bool HasFirstRecording() {
        engine().UpdateTableHeader();
        return IsDbDataExist(context().store().GetHddDrives().data(), 3, recorded_ - kMinute,
                             recorded_);
    }

    utime recorded_ = 0, now_ = 0;
    bool allowed_ = true;
    std::optional<ClockChanger> changer_;
};

TEST_F(ClockChange, NothingIsDeletedOrSkippedWhenTheClockCannotBeSet) {
    allowed_ = false;
    Logged logged(context().log());
    for (ClockChangeMode mode : {kClockOverwrite, kClockSkip}) {
        Change(-kHour, mode);
        EXPECT_THAT(logged.Take(), Contains(HasSubstr("could not be set")));
        EXPECT_GT(RecordSome(), recorded_);
        EXPECT_TRUE(HasFirstRecording());
    }
    // This change is no longer wanted, because the user was told that it was refused.
    allowed_ = true;
    context().store().SetTimeRolBakTime(
        {.to = recorded_ - kHour, .asked_at = recorded_, .is_wanted = [] { return false; }});
    changer_->Change();
    EXPECT_TRUE(HasFirstRecording());
}

TEST_F(ClockChange, NoneEndsWhatAnOperatorRecords) {
    context().scheduler()->SetInstantRecord(0, 1);
    Logged logged(context().log());
    for (const utime correction : {-50, 50}) Change(correction, kClockOverwrite);
    EXPECT_THAT(logged.Take(), Not(Contains(HasSubstr("capture"))));
    EXPECT_EQ(now_, recorded_ + 2 * kSecond);
    Change(-kHour, kClockOverwrite);
    EXPECT_TRUE(context().scheduler()->IsInstantRecord(0));
    context().scheduler()->SetInstantRecord(0, 0);  // or it would go on in the next test
}

TEST_F(ClockChange, OverwritingDeletesWhatIsNowInTheFuture) {
    Change(0, kClockOverwrite);
    EXPECT_EQ(now_, recorded_ + 2 * kSecond);
    EXPECT_TRUE(HasFirstRecording());

    Change(-kHour, kClockOverwrite);
    EXPECT_EQ(now_, recorded_ - kHour + 2 * kSecond);
    EXPECT_FALSE(HasFirstRecording());
    RecordSome();
}

TEST_F(ClockChange, OverwritingTellsWhichDriveKeepsItsRecordings) {
    platform::detach_drive(u'D');
    ASSERT_TRUE(zntest::eventually([&] { return context().store().IsAway(u'D'); }));
    Logged logged(context().log());
    Change(-kHour, kClockOverwrite);
    EXPECT_THAT(logged.Take(), Contains(HasSubstr("drive D: is away")));
}

// Recordings were made while the clock was years ahead. Then somebody else put the clock right.
TEST_F(ClockChange, OverwritingEndsWhatAWrongClockHasBegun) {
    const utime wrong = recorded_ + 4000 * kDay;
    ZNBWrite* writer;
    ASSERT_EQ(context().store().engine()->CreateWriter({}, &writer, 0), 0u);
    const uint8_t data[100] = {};
    for (utime time : {wrong, wrong + 100}) {
        const tagZNBFRAME frame{
            .time = time, .kind = kFrameKey, .data = data, .length = sizeof data, .type = 1};
        writer->WriteFrame(&frame);
    }
    context().store().engine()->CloseWriter(writer);
    ASSERT_GT(LastRecorded(), wrong);

    for (const utime by : {kSecond, utime{-50}}) Change(by, kClockOverwrite);
    EXPECT_GT(LastRecorded(), wrong) << "the clock was not put back, so nobody was asked";
    for (const ClockChangeMode mode : {kClockOverwrite, kClockSkip}) {
        for (const utime by_a_server : {-50, 50, -10'000, 10'000}) Change(by_a_server, mode, true);
    }
    EXPECT_GT(LastRecorded(), wrong);
    EXPECT_FALSE(changer_->is_skipping());
    now_ += 2 * kMinute;  // so the first recording is older than the new time
    Change(-kMinute, kClockOverwrite);
    EXPECT_LT(RecordSome(), wrong);
    EXPECT_TRUE(HasFirstRecording());
}

TEST_F(ClockChange, SkippingRecordsNothingUntilTheClockHasPassedTheRecordings) {
    Change(-kHour, kClockSkip);
    now_ = recorded_ - 1;
    changer_->ResumeWhenDue();
    EXPECT_TRUE(context().store().GetThrPausebyTimeRolbak());
    EXPECT_TRUE(context().capture().IsCapStarted());

    now_ = recorded_ + kHour;
    changer_->ResumeWhenDue();
    EXPECT_GT(RecordSome(), recorded_);
    EXPECT_TRUE(HasFirstRecording());
}

// Anybody in the network can answer in the place of a time server.
TEST_F(ClockChange, ATimeServerThatIsBehindDeletesNothingAndStopsNothing) {
    for (const ClockChangeMode mode : {kClockOverwrite, kClockSkip}) {
        now_ = recorded_ + 2 * kSecond;
        Change(-2 * kHour, mode, true);
        EXPECT_EQ(now_, recorded_ - 2 * kHour + 2 * kSecond);
        EXPECT_FALSE(changer_->is_skipping());
        EXPECT_GT(RecordSome(), recorded_);
        EXPECT_TRUE(HasFirstRecording());
    }
}

TEST_F(RunningServer, RecordsOnAcrossAReallocation) {
    ASSERT_TRUE(engine().Start());
    RecordSome();
    const zntest::TempFolder other;
    platform::set_drive({u'E', platform::DriveKind::kFixed, false, false, u"", other.path(), 0});
    std::vector<DB_ALLOC_ITEM> wanted = scan_drives();
    for (DB_ALLOC_ITEM& drive : wanted) drive.in_use = drive.letter == 'E';
    EXPECT_TRUE(context().store().DBReallocation(wanted));
    RecordSome();
    utime first, last;
    GetRecordedPeriod(u"E:\\ZNB", first, last);
    EXPECT_GT(last, first);
    server_.Stop();
    context().Destroy();
    platform::detach_drive(u'E');
}

TEST_F(RunningServer, IsFoundWhereItListensAndTakesANewPortWithoutARestart) {
    bool restarts = false;
    context().SetSvrCbFunc([&] { restarts = true; });
    const int other = sock_open(0, kSockTcp, 0);
    ASSERT_TRUE(sock_listen(other, 0));
    NetworkState& network = context().network();
    network.wanted_port = sock_port(other);
    EXPECT_EQ(FindLocalServer(), 0);
    ASSERT_TRUE(server_.GetSvrHandler()->Start());
    const uint16_t elsewhere = network.port;
    EXPECT_NE(elsewhere, sock_port(other)) << "another program has it";
    EXPECT_EQ(FindLocalServer(), elsewhere);
    char16_t user[kLoginTextSize];
    GetServerLoginUser(user, nullptr);
    EXPECT_EQ(user, shared_keys().guest_login);

    const uint32_t address = context().settings().Get<cfgSET_NETINFO>()->uIP;
    const int reserved = sock_open(0, kSockTcp, 0);
    ASSERT_TRUE(sock_listen(reserved, 0));
    const uint16_t wanted = sock_port(reserved);
    sock_close(reserved);
    Save<cfgSET_NETINFO>([&](cfgSET_NETINFO& record) {
        record.uPort = wanted;
        record.uMaxAcceptable = 25;
        record.uIP += 1;  // refused: the options forbid the recorder to change the PC's address
    });
    EXPECT_TRUE(zntest::eventually([&] { return FindLocalServer() == wanted; }));
    EXPECT_EQ(network.port, wanted);
    EXPECT_EQ(network.max_acceptable, 10u);
    EXPECT_EQ(context().settings().Get<cfgSET_NETINFO>()->uIP, address) << "what the PC still has";
    EXPECT_FALSE(restarts);

    Save<cfgSET_NETINFO>([&](cfgSET_NETINFO& record) { record.uPort = sock_port(other); });
    EXPECT_EQ(context().settings().Get<cfgSET_NETINFO>()->uPort, wanted) << "the new one is taken";
    EXPECT_EQ(FindLocalServer(), wanted);
    server_.Stop();
    EXPECT_EQ(FindLocalServer(), 0);
    sock_close(other);
}

TEST_F(RunningServer, WhileADriveHangsLivePicturesGoOnAndThoseForTheStoreWait) {
    ASSERT_TRUE(engine().Start());
    const utime before = RecordSome();
    Save<cfgSET_MIC>([](cfgSET_MIC& microphones) { microphones.items[0].bRec = 1; });
    std::jthread owner;
    const auto shown = [&] {
        STREAMHDR* header;
        if (!context().shs().LiveStreamLock(0, header, 0, 1)) return utime{0};
        const utime time = header->time;
        context().shs().LiveStreamUnlock(0);
        return time;
    };
    {
        std::lock_guard as_a_write_that_hangs(context().store().lock());
        owner = std::jthread([&] {
            Save<cfgSET_MIC>([](cfgSET_MIC& microphones) { microphones.items[0].bRec = 0; });
        });
        while (context().states().IsRecordingAudio(0)) thr_sleep_ms(20);
        context().UpdateCameraStates();  // as the capture thread does when a camera comes or goes
        for (int i = 0; i < 3000 && shown() < before + 4 * kSecond; i++) thr_sleep_ms(20);
        EXPECT_GE(shown(), before + 4 * kSecond);
    }
    engine().Stop();
    EXPECT_TRUE(IsDbDataExist(context().store().GetHddDrives().data(), 3, before + 2 * kSecond,
                              before + 3 * kSecond));
}

TEST_F(RunningServer, AddingADriveLeavesNoGap) {
    zntest::TempFolder second;
    platform::set_drive({u'E', platform::DriveKind::kFixed, false, false, u"", second.path(), 0});
    std::vector<DB_ALLOC_ITEM> drives = scan_drives();
    drives.at(2).in_use = 1;
    ASSERT_TRUE(engine().Start());
    RecordSome();
    utime slow;
    const int listener = context().log().AddListener([&](LogLevel, LogType, const auto& text) {
        if (text != u"[Reallocation]-db create succeeded.") return;
        getcurutime(&slow);
        thr_sleep_ms(1500);
    });
    ASSERT_TRUE(context().store().DBReallocation(drives));
    context().log().RemoveListener(listener);
    engine().Stop();
    EXPECT_TRUE(IsDbDataExist(context().store().GetHddDrives().data(), 3, slow + 200, slow + 1300));
    platform::detach_drive(u'E');
}

TEST_F(RunningServer, AClockThatLiesBeforeTheRecordingsAtTheStartIsTold) {
    const uint8_t data[100] = {};
    tagZNBFRAME frame{.kind = kFrameKey, .data = data, .length = sizeof data, .type = 1};
    getcurutime(&frame.time);
    frame.time += kDay;
    ZNBWrite* writer;
    ASSERT_EQ(context().store().engine()->CreateWriter({}, &writer, 0), 0u);
    for (int i = 0; i < 2; i++, frame.time++) writer->WriteFrame(&frame);
    context().store().engine()->CloseWriter(writer);

    Logged logged(context().log());
    ASSERT_TRUE(engine().Start());
    EXPECT_GT(RecordSome(), frame.time);
    EXPECT_THAT(logged.Take(), Contains(HasSubstr("the clock stepped back by 86")).Times(1));
}

// The user who makes an export sees how it ends. But the schedule's backups may run for weeks
// before anybody looks.
TEST_F(RunningServer, AScheduledBackupThatHasFailedIsMailed) {
    Save<cfgSET_EMAIL>([](cfgSET_EMAIL& mails) {
        cfgSET_EMAIL_ITEM mail;
        mail.szRecvIds = u"bo@x";
        mail.szSenderServer = u"127.0.0.1";  // the mail is logged even if this PC refuses it
        mails.items = {mail};
    });
    const BackupOutcome done{.entry = u"1", .time = 1, .remark = u"A quiet night."};
    const BackupOutcome seen{.time = 1, .failure = u"The stick is full."};
    const BackupOutcome lost{.entry = u"2", .time = 1, .failure = u"Its drive is missing."};
    ASSERT_TRUE(add_backup_outcomes({done, seen, lost}));
    Logged logged(context().log());
    BackupConsole::TellOutcomes(context());
    // What is logged of the first mail. Later ones wait while the mail server is away.
    std::string mailed;
    EXPECT_TRUE(zntest::eventually([&] {
        for (const std::string& line : logged.Take())
            if (line.starts_with("e-mail") && mailed.empty()) mailed = line;
        return !mailed.empty();
    }));
    EXPECT_THAT(mailed, HasSubstr("A scheduled backup has not been made. Its drive is missing."));
}

// The PC may have been switched on before its network.
TEST_F(RunningServer, TheTimeServerOfTheStartIsAskedUntilItAnswers) {
    context().settings().Update<cfgSET_TIMESYNCSCHD>([](auto& schedule) {
        schedule.bRunStartup = 1;
        schedule.bUseSchd = 0;
    });
    context().settings().Update<cfgSET_TIMESVR>([](auto& server) { server.szSelSvrName = u""; });
    Logged logged(context().log());
    TimeSync sync(context(), 0);
    sync.RunAtStart();
    sync.RunWhenDue();
    EXPECT_THAT(logged.Take(), Contains(HasSubstr("time sync update failure")).Times(2));
}

TEST_F(RunningServer, ASavedRecordIsApplied) {
    context().settings().Update<cfgSET_CAMERA>([](auto& cameras) { cameras.items[0].bEnable = 0; });
    EXPECT_EQ(context().states().GetEnabledCam(), 3u);
    context().UpdateSetupData(kSetupCamera);
    EXPECT_EQ(context().states().GetEnabledCam(), 2u);
}

TEST_F(RunningServer, CameraStatesFollowTheirRecords) {
    CameraStates& states = context().states();
    Save<cfgSET_MIC>([](cfgSET_MIC& microphones) { microphones.items[0].bRec = 1; });
    EXPECT_TRUE(states.IsRecordingAudio(0));
    Save<cfgSET_PTZ_CAM>([](cfgSET_PTZ_CAM& ptz) { ptz.items[1].bPTZUsed = 1; });
    Save<cfgSET_CAMERA>([](cfgSET_CAMERA& cameras) {
        cameras.items[0].bEnable = 0;
        cameras.items[1].bCovert = cameras.items[1].bUseIpCam = 1;
    });
    EXPECT_EQ(states.GetCamState(0), kCameraOff);
    EXPECT_FALSE(states.IsRecordingAudio(0));
    EXPECT_EQ(states.GetEnabledCam(), 2u);
    EXPECT_EQ(states.GetCamState(1), kCameraCovert);
    EXPECT_EQ(states.GetCamType(1), kCameraPtz);
    Save<cfgSET_PTZ_CAM>([](cfgSET_PTZ_CAM& ptz) { ptz.items[1].bPTZUsed = 0; });
    EXPECT_EQ(states.GetCamType(1), kCameraIp);
}

TEST_F(RunningServer, PresetsFollowTheVideoFormatAndKeepTheirRates) {
    ServerSettings& settings = context().settings();
    settings.Update<cfgSET_CAMABILITY>([](cfgSET_CAMABILITY& presets) {
        for (auto& frame : presets.items[0].frames) frame = {0, 0x1114, 0, 0, 30, 30};
        presets.items[1].frames.resize(1);
        presets.items[1].frames[0].vrfResFmt = 0;
    });
    context().capture().ResetCamFrame(kVideoPal);
    const auto presets = settings.Get<cfgSET_CAMABILITY>();
    EXPECT_EQ(presets->items[0].frames[15], (cfgSET_FRAME_INFO{0, 0x1214, 704, 576, 30, 30}));
    EXPECT_EQ(presets->items[1].frames[0].vrfResFmt, 0x1212);
    EXPECT_EQ(settings.Get<cfgSET_NETSTREAM>()->items[3].vrfResolution, 0x1212);
}

TEST(StoreDrives, AnAbsentDriveIsWaitedForAndStaysNamed) {
    const DB_ALLOC_ITEM named[] = {absent_drive('M', 5)};
    WriteDbInfo(named, 2, {});
    int64_t waited = 0;
    const auto wait = [&](char16_t, int64_t ms) { return waited += ms; };
    const zntest::TempFolder folder;
    // Nobody waits for a drive without a line in the list of drives, because it can't come back.
    for (const bool has_line : {false, true}) {
        if (has_line) {
            platform::set_drive({u'M', platform::DriveKind::kFixed, false, false, u"",
                                 folder.path() + "/not there", 0});
        }
        auto drives = find_store_drives(wait);
        EXPECT_EQ(waited, has_line ? 100 * kSecond : 0);
        EXPECT_EQ(drives.back().letter, 'M');
        EXPECT_TRUE(drives.back().in_use);
        EXPECT_TRUE(has_store(drives)) << "it is opened when it comes";
    }

    // The drive comes, but it is empty. That may be the bare folder without its disk, so it is
    // waited for, too.
    int waits = 0;
    const auto again = find_store_drives([&](char16_t letter, int64_t) {
        waits++;
        return platform::set_drive(
            {letter, platform::DriveKind::kFixed, false, false, u"", folder.path(), 0});
    });
    EXPECT_EQ(waits, 100);
    EXPECT_TRUE(again.back().in_use);

    const auto plug = [&](char16_t letter, const std::string& path) {
        platform::set_drive({letter, platform::DriveKind::kFixed, false, false, u"", path, 0});
    };
    // When another drive has recordings, the empty one stays in use as well.
    const zntest::TempFolder other;
    plug(u'N', other.path());
    ASSERT_TRUE(fs_mak_dir(u"N:\\ZNB") && fs_create_file(u"N:\\ZNB\\dbschema.dat", "", 0));
    for (const DB_ALLOC_ITEM& drive : find_store_drives(wait)) {
        EXPECT_EQ(drive.in_use, drive.letter == 'M' || drive.letter == 'N') << drive.letter;
    }

    // If the other drive was in use before, too, nobody waits for the empty one.
    const DB_ALLOC_ITEM both[] = {named[0], absent_drive('N', 5)};
    WriteDbInfo(both, 2, {});
    waited = 0;
    for (const DB_ALLOC_ITEM& drive : find_store_drives(wait)) {
        EXPECT_EQ(drive.in_use, drive.letter == 'M' || drive.letter == 'N') << drive.letter;
    }
    EXPECT_EQ(waited, 0);
    WriteDbInfo(named, 2, {});

    // The drive still has its line, but its folder is gone with a disk that is not mounted. After
    // the wait, has_store() lets another drive be recorded to.
    plug(u'M', folder.path() + "/recordings");
    plug(u'N', folder.path());
    waited = 0;
    auto drives = find_store_drives(wait);
    EXPECT_EQ(waited, 100 * kSecond);
    EXPECT_TRUE(has_store(drives));
    for (const DB_ALLOC_ITEM& drive : drives) {
        EXPECT_EQ(drive.in_use, drive.letter == 'M' || drive.letter == 'N') << drive.letter;
    }
    platform::detach_drive(u'M');
    platform::detach_drive(u'N');
}

TEST(StoreDrives, AnEmptyDiskInThePlaceOfTheOldOneIsRecordedToAtOnce) {
    const zntest::TempFolder disk;
    const std::string folder = disk.path() + "/recordings";
    ASSERT_TRUE(platform::make_folders(folder));
    platform::set_drive({u'M', platform::DriveKind::kFixed, false, false, u"", folder, 0});
    platform::remember_home(u'M');
    const DB_ALLOC_ITEM named[] = {absent_drive('M', 5)};
    WriteDbInfo(named, 2, {});
    ASSERT_TRUE(platform::remove_folder(folder));
    auto drives = find_store_drives([](char16_t, int64_t) {
        ADD_FAILURE() << "nothing is to come";
        return true;
    });
    EXPECT_TRUE(has_store(drives));
    EXPECT_EQ(drives.back().letter, 'M');
    EXPECT_TRUE(drives.back().in_use);
    platform::detach_drive(u'M');
}

TEST(StoreDrives, OneThatGotAnotherLetterIsWaitedForByThat) {
    const zntest::TempFolder disk;
    platform::set_drive({u'M', platform::DriveKind::kFixed, false, false, u"", disk.path(), 0});
    platform::remember_home(u'M');
    const DB_ALLOC_ITEM named[] = {absent_drive('M', 5)};
    WriteDbInfo(named, 2, {});
    platform::edit_owner_file(platform::kDriveFile, [&](const std::string& text) {
        return platform::change_drive_line(
            text, u'M', [&](const auto&) { return "N: fixed " + disk.path() + " mounted"; });
    });
    ++platform::shared_counts().table_edits;
    char16_t awaited = 0;
    const auto drives = find_store_drives([&](char16_t letter, int64_t) {
        awaited = letter;
        return false;
    });
    EXPECT_EQ(awaited, u'N');
    EXPECT_EQ(drives.back().letter, 'N');
    EXPECT_TRUE(drives.back().in_use);
    platform::detach_drive(u'N');
}

// After a power cut, the system may mount a disk so that it can only be read.
TEST(StoreDrives, AFreeDriveGoesOnWhereTheRecordingsCanOnlyBeRead) {
    const zntest::TempFolder recorded, free;
    const auto plug = [&](char16_t letter, const zntest::TempFolder& folder) {
        platform::set_drive(
            {letter, platform::DriveKind::kFixed, false, false, u"", folder.path(), 0});
    };
    plug(u'M', recorded);
    ASSERT_TRUE(fs_mak_dir(u"M:\\ZNB") && fs_create_file(u"M:\\ZNB\\dbschema.dat", "", 0));
    const auto used = [] {
        auto drives = scan_drives();
        std::u16string letters;
        EXPECT_TRUE(has_store(drives));
        for (const DB_ALLOC_ITEM& drive : drives) {
            if (drive.in_use) letters += drive.letter;
        }
        return letters;
    };
    // A folder in the place of the lock file keeps the recorder from writing there. Taking away the
    // right to write would not stop a test that runs as root.
    const char16_t in_the_way[] = u"M:\\ZNB\\writer.lock";
    ASSERT_TRUE(fs_mak_dir(in_the_way));
    EXPECT_EQ(used(), u"M") << "they can be played";
    plug(u'N', free);
    EXPECT_EQ(used(), u"MN");
    ASSERT_TRUE(fs_del_dir(in_the_way));
    EXPECT_EQ(used(), u"M");
    platform::detach_drive(u'M');
    platform::detach_drive(u'N');
}

TEST(DiskCheck, TellsEachValueOfEachDiskOnceADay) {
    ServerLog log;
    log.events().SetDir(u"C:\\Log");
    Logged logged(log);
    DiskCheck::Disk disks[] = {{u"Hot 1", {}, {}}, {u"Worn 2", {}, {}}};
    const auto judge = [&](utime now) {
        DiskCheck(log).Judge(disks, now);  // as after a restart
        return logged.Take();
    };

    disks[0].values.temperature = 54;
    const auto good = judge(kDay);
    EXPECT_THAT(good, Contains(HasSubstr("Present Temperature :: 54C / 129.2")).Times(1));
    EXPECT_THAT(good, Contains("[Regular Reporting] Threshold : 0, Present CRC Error Count: 0, "
                               "Disk : Worn 2"));
    EXPECT_THAT(judge(2 * kDay - 1), testing::IsEmpty());

    disks[0].values.temperature = 55;
    disks[1].values.reallocated_sectors = disks[1].thresholds.reallocated_sectors = 10;
    EXPECT_THAT(
        judge(2 * kDay - 1),
        testing::ElementsAre(
            HasSubstr("Disk Hot 1 is too hot. [Temperature Error] Threshold : 55C"),
            HasSubstr("Disk Worn 2 may fail soon: replace it. [ReallocatedSectors Error]")));
    EXPECT_THAT(judge(2 * kDay - 1), testing::IsEmpty());
    EXPECT_THAT(judge(3 * kDay), Contains(HasSubstr("may fail soon")));
}

TEST(DiskCheck, WatchesADiskThatCameLater) {
    const std::string disks = platform::root_folder() + "/disks/";
    const auto put_in = [&](const std::string& port) {
        platform::make_folders(disks + port);
        for (const char* answer : {"identify", "attributes", "thresholds"})
            std::ofstream(disks + port + "/0-" + answer) << std::string(512, '\0');
    };
    ServerLog log;
    log.events().SetDir(u"C:\\Log");
    DiskHealth health;
    put_in("0");
    health.Init();
    put_in("1");
    DiskCheck(log).Run(health);
    EXPECT_EQ(health.GetHddDeviceCnt(), 2);
    std::filesystem::remove_all(disks);
}

TEST(RegionalSettings, OnlyRussianHasASecondKeyboard) {
    const auto layout = [](const char16_t* place) {
        const auto value = read_registry(HKEY_CURRENT_USER, u"Keyboard Layout\\Preload", place);
        return value ? value->text() : u"";
    };
    set_regional_settings(u"Russian");
    EXPECT_EQ(layout(u"1") + u' ' + layout(u"2"), u"00000409 00000419");
    set_regional_settings(u"German");
    set_regional_settings(u"Klingon");
    EXPECT_EQ(layout(u"1") + layout(u"2"), u"00000407");
}

}  // namespace
}  // namespace zn
