#include <gmock/gmock.h>
#include <signal.h>
#include <unistd.h>

#include <filesystem>

#include "app/common/programs/programs.h"
#include "client/media/backup/backup_item.h"
#include "client/media/backup/package/package_head.h"
#include "client/media/sources/package_source.h"
#include "common/accounts/account.h"
#include "common/accounts/rights.h"
#include "common/time/clocks.h"
#include "config/records/network.h"
#include "config/records/schedules.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/disks/drives.h"
#include "platform/disks/room/kept_room.h"
#include "platform/files/paths.h"
#include "platform/programs/versions/successor.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"
#include "services/identity/messages.h"
#include "services/identity/server_info.h"
#include "services/storage/backup_list.h"
#include "services/storage/backup_outcomes.h"
#include "services/storage/stg_device.h"
#include "tests/display/footage.h"
#include "tests/recorder/playback.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

constexpr char kJobs[] = "IDC_BAK_LIST";

// Recordings of an hour ago, and an empty stick E:.
class BackupConsole : public testing::Test {
 protected:
    BackupConsole() {
        SetZnAppId(kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppWatch);
        for (const char* left : {"baklist.xml", "bakdone.xml", "zncsbak"})
            fs::remove(recorder.root() + "/c/zorvane/" + left);
        fs::remove_all(stick);
        fs::create_directories(stick);
        plug_in(0);
        recordings.write();
    }

    void plug_in(uint64_t limit) const {
        platform::set_drive(
            {u'E', platform::DriveKind::kRemovable, true, false, u"Stick", stick, limit});
    }

    void Start() {
        if (recorder.pid() < 0) recorder.Launch();
        SetServerListenPort(recorder.port());
        console.emplace("zncsbak", Driver::Words{}, Driver::Words{"ZORVANE_SCREENS=1280x720"});
    }

    static void Order(const PKB_REMOTE_BACKUP_REQ& job) {
        ASSERT_TRUE(add_to_backup_list({job}));
        Look();
    }
    static void Look() {
        platform::post_message(platform::HWND_BROADCAST, g_uStartBackupMsg, GetZnAppId(kAppBackup),
                               0);
    }
    void Order(BakType type) const { Order(job_of(type)); }

    PKB_REMOTE_BACKUP_REQ job_of(BakType type) const {
        PKB_REMOTE_BACKUP_REQ job;
        job.svrname = u"Shop: 1.";
        job.ipv4 = u"127.0.0.1";
        job.port = recorder.port();
        job.backuptype = type;
        job.cambit = type == kBakNative ? 3 : 1;
        job.evtmask = ~0u;
        job.avicps = 1, job.quality = 90;
        job.storagetype = DT_REMOVABLE;
        job.driver = job.path = u"E:\\";
        job.starttime = recordings.start + kSecond;
        job.endtime = recordings.start + 3 * kSecond;
        return job;
    }

    PKB_REMOTE_BACKUP_REQ minute_job_of(BakType type) const {
        PKB_REMOTE_BACKUP_REQ job = job_of(type);
        job.starttime = minute.start;
        job.endtime = minute.start + kMinute;
        return job;
    }

    // An entry of the schedule, still without a start.
    cfgSET_BACKSCHD_ITEM nightly() const {
        cfgSET_BACKSCHD_ITEM entry;
        entry.utRangeStart = recordings.start;
        entry.utRangeEnd = recordings.start + 4 * kSecond;
        entry.uMediaType = DT_REMOVABLE;
        entry.szDeviceName = entry.szMediaPath = u"E:\\";
        entry.uCtg = 1;
        entry.cbCtgItem = 1;
        return entry;
    }

    // Saves entries of the schedule that are due in a moment. When that has passed before the
    // console reads them, their next start is tomorrow: so this tries again with a new time.
    static void RunSoon(Peer& owner, cfgSET_BACKSCHD schedule,
                        const std::function<bool()>& has_begun) {
        ASSERT_TRUE(eventually([&] {
            const utime soon = now() + 3 * kSecond;
            for (cfgSET_BACKSCHD_ITEM& entry : schedule.items) entry.utStartTime = soon;
            save_record(owner, schedule);
            const int64_t patience = hqtime_now_ms() + 10'000;
            while (!has_begun() && hqtime_now_ms() < patience) usleep(100'000);
            return has_begun();
        }));
    }

    // Searches the stick. The console renames its copies meanwhile: when a file vanishes, the
    // search ends and has found nothing.
    bool any_file(const std::function<bool(const fs::directory_entry&)>& is_it) const {
        std::error_code error;
        for (fs::recursive_directory_iterator file(stick, error), end; !error && file != end;
             file.increment(error)) {
            if (is_it(*file)) return true;
        }
        return false;
    }

    bool has(const std::string& part_of_path) const {
        return any_file(
            [&](const auto& file) { return file.path().string().ends_with(part_of_path); });
    }

    std::vector<std::u16string> whole_copies(const std::string& format) const {
        std::vector<std::u16string> folders;
        std::error_code error;
        for (const auto& copy :
             fs::directory_iterator(fs::path(stick) / "Shop_ 1__IP127.0.0.1" / format, error)) {
            const std::string path = copy.path();
            if (!path.ends_with("(unfinished)")) folders.push_back(platform::suite_path(path));
        }
        return folders;
    }

    bool is_amid_package() const {
        return any_file([](const auto& file) {
            std::error_code error;
            return file.path().filename() == "sfxviewer.com" &&
                   file.file_size(error) > package_head_size();
        });
    }

    // The spans without a gap, in ms from the first recording: "0-1900 3000-4900 ".
    std::string runs_of(const std::vector<utime>& times) const {
        std::string runs;
        for (size_t i = 0; i < times.size(); ++i) {
            const std::string time = std::to_string(times[i] - recordings.start);
            if (i == 0 || times[i] != times[i - 1] + recordings.tick) runs += time + "-";
            if (i + 1 == times.size() || times[i + 1] != times[i] + recordings.tick)
                runs += time + " ";
        }
        return runs;
    }

    void wait_for_end_of(const std::string& kind) {
        console->wait_until(kind + " to leave the list", [&] {
            return console->describe(kJobs).find(kind) == std::string::npos;
        });
    }
    void wait_until_idle() {
        console->wait_until("it has no jobs", [&] { return console->visible("IDC_BAK_NONE"); });
    }

    RealRecorder recorder{{.cameras = 0, .room_mb = 2000, .on_this_pc = true}};
    const std::string stick = recorder.root() + "/e",
                      list = recorder.root() + "/c/zorvane/baklist.xml";
    const Recordings recordings{.seconds = 5, .start = now() / kSecond * kSecond - kHour};
    // For exports that take some seconds. Only tests that need them write them.
    const Recordings minute{.seconds = 60, .start = recordings.start + kMinute};
    std::optional<Driver> console;
};

TEST_F(BackupConsole, MakesEveryExportThatWasOrderedBeforeItsStartAndAfter) {
    for (const BakType type : {kBakNative, kBakPackage, kBakAvi}) Order(type);
    Start();
    console->wait_until("the film", [&] { return has("Cam01.avi"); });
    Order(kBakJpeg);
    Order(kBakJpeg);
    console->wait_until("the pictures", [&] { return whole_copies("JPEG").size() == 2; });
    wait_until_idle();
    EXPECT_THAT(console->text("IDC_BAK_LAST"), HasSubstr(stick + "/Shop_ 1__IP127.0.0.1/JPEG/"));
    EXPECT_TRUE(has("dbschema.dat") && has("sfxviewer.com"));
    EXPECT_TRUE(eventually([&] { return !fs::exists(list); }));
}

TEST_F(BackupConsole, CopiesWhatIsJustHappeningWhenItIsOver) {
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    PKB_REMOTE_BACKUP_REQ job = job_of(kBakNative);
    job.endtime = now() + 10 * kSecond;
    Order(job);
    Start();
    console->wait_text(kJobs, "Export");
    Peer owner(recorder.port(), kLocal);
    ASSERT_EQ(owner.LogIn(u"admin", u""), 0u);
    cfgSET_BACKSCHD_ITEM chosen = nightly(), other = nightly();
    chosen.utStartTime = other.utStartTime = now() - kHour;
    other.cbCtgItem = 2;
    save_record(owner, cfgSET_BACKSCHD{.items = {chosen, other}});
    console->wait_text(kJobs, "Every day");
    console->click(kJobs);
    console->key("End");
    console->key("Up");
    console->wait_text("IDC_BAK_INFO", "Camera 1");
    console->wait_until("the copy", [&] { return whole_copies("ZNB").size() == 1; });
    EXPECT_GE(now(), job.endtime);
    wait_for_end_of("Export");
    EXPECT_THAT(console->text("IDC_BAK_INFO"), HasSubstr("Camera 1"));
}

TEST_F(BackupConsole, TellsWhatWentWrongAndGoesOn) {
    Start();
    plug_in(1000);
    Order(kBakNative);
    console->wait_text("IDP_MSGBOX", "does not fit");
    plug_in(20'000);  // room for the pictures, but not for the database around them
    Order(kBakNative);
    console->wait_text("IDP_MSGBOX", "is not complete");
    EXPECT_THAT(console->describe("IDP_MSGBOX"), HasSubstr("does not fit"));
    console->key("Enter");
    console->wait_gone("IDP_MSGBOX");
    platform::detach_drive(u'E');
    Order(kBakNative);
    console->wait_text("IDP_MSGBOX", "its drive is missing");
    plug_in(0);
    console->key("Enter");
    console->wait_gone("IDP_MSGBOX");
    platform::keep_free(u'D', uint64_t{1} << 60);  // the stick is on the same disk
    Order(kBakAvi);
    console->wait_text("IDP_MSGBOX", "smaller limit=");
    platform::keep_free(u'D', 0);
    PKB_REMOTE_BACKUP_REQ nothing = job_of(kBakJpeg);
    nothing.starttime += kMinute, nothing.endtime += kMinute;
    Order(nothing);
    console->wait_text("IDP_MSGBOX", "Nothing was recorded");
    Order(kBakAvi);
    console->wait_until("the film", [&] { return has("Cam01.avi"); });
    console->key("Enter");
    wait_until_idle();
}

// One bad spot of a disk must not cost the copy of the night.
TEST_F(BackupConsole, KeepsACopyThatLacksWhatCannotBeReadAndSaysSo) {
    const std::string file = recorder.root() + "/d/ZNB/02/01010001.tbl";
    const auto size = fs::file_size(file);
    fs::resize_file(file, size / 2);
    fs::resize_file(file, size);
    Start();
    Order(kBakNative);
    console->wait_text("IDP_MSGBOX", "could not be read");
    console->key("Enter");
    wait_until_idle();
    ASSERT_EQ(whole_copies("ZNB").size(), 1u);
    EXPECT_GE(play_all(whole_copies("ZNB").at(0), 0).pictures.size(), 20u);
    EXPECT_TRUE(read_backup_outcomes().back().has_failed());
}

TEST_F(BackupConsole, ErasesADiscThatIsTooFullWhenItsUserAgrees) {
    const std::string folder = recorder.root() + "/f";
    fs::remove_all(folder);
    fs::create_directories(folder);
    constexpr uint64_t kCapacity = 20 << 20;
    platform::set_drive(
        {u'F', platform::DriveKind::kDisc, false, false, u"Disc", folder, kCapacity});
    const auto burnt = [&] { return fs::exists(folder + "/disc.iso"); };
    PKB_REMOTE_BACKUP_REQ job = job_of(kBakNative);
    job.storagetype = DT_DVDRW;
    Start();
    Order(job);
    console->wait_until("the disc is burnt", burnt);
    wait_until_idle();
    const auto first = fs::last_write_time(folder + "/disc.iso");

    job.backupsize = kCapacity - (100 << 10);  // fits only on an empty disc
    Order(job);
    console->wait_text("IDP_MSGBOX", "Erase the disc?");
    console->click("IDC_MSGBOX_1");
    console->wait_text("IDP_MSGBOX", "The disc is erased");
    console->wait_until("it is burnt again", [&] {
        return burnt() && fs::last_write_time(folder + "/disc.iso") != first;
    });
    wait_until_idle();
    platform::detach_drive(u'F');
}

TEST_F(BackupConsole, TheButtonInItsCaptionHidesItAndTheCopyGoesOn) {
    Start();
    Order(kBakAvi);
    console->wait_until("it copies", [&] { return has("AVI"); });
    console->click("main", platform::POINT{1254, -14});
    console->wait_until("it is hidden", [&] { return !console->visible("main"); });
    EXPECT_TRUE(eventually([&] { return whole_copies("AVI").size() == 1; }));
}

TEST_F(BackupConsole, BeginsAnewWhenItsRecorderIsBack) {
    minute.write();
    Start();
    for (const BakType type : {kBakAvi, kBakJpeg}) Order(minute_job_of(type));
    console->wait_until("it copies", [&] { return has("AVI"); });
    recorder.Kill();
    console->wait_text(kJobs, "Waits for its recorder");
    recorder.Launch();
    wait_until_idle();
    EXPECT_EQ(whole_copies("AVI").size(), 1u);
    EXPECT_EQ(whole_copies("JPEG").size(), 1u);
    EXPECT_FALSE(has("(unfinished)"));
}

// When the next console begins to copy, the recorder is still playing recordings for the killed
// one.
TEST_F(BackupConsole, MakesEachExportOnceAlthoughItIsKilled) {
    minute.write();
    Start();
    PKB_REMOTE_BACKUP_REQ job = minute_job_of(kBakPackage);
    Order(job);
    job.backuptype = kBakNative;
    job.cambit = 3;
    Order(job);
    ASSERT_TRUE(eventually([&] { return is_amid_package(); }));
    console.reset();
    // As if the console had been killed when a third copy was complete, but still on the list.
    ListedBackup made{job_of(kBakBmp)};
    made.number = made.begun = 1;
    made.folder = u"E:\\made";
    made.failure = u"It lacks an hour.";
    ASSERT_TRUE(add_to_backup_list(made));
    fs::create_directory(stick + "/made");
    Start();
    console->wait_until("all are made", [&] { return !fs::exists(list); });
    EXPECT_EQ(whole_copies("BMP").size(), 0u);
    EXPECT_EQ(read_backup_outcomes().back().failure, made.failure);

    ASSERT_EQ(whole_copies("SFX").size(), 1u);
    ASSERT_EQ(whole_copies("ZNB").size(), 1u);
    const std::string all = "60000-119900 ";
    MdSrcProxySfx package;
    package.SetSfxPath((whole_copies("SFX").at(0) + u"\\sfxviewer.com").c_str());
    std::vector<utime> times;
    for (uint32_t frame = 0; frame < package.GetTotalFrame(); ++frame)
        times.push_back(package.TimeOf(frame));
    EXPECT_EQ(runs_of(times), all);
    const std::u16string database = whole_copies("ZNB").at(0);
    for (const int camera : {0, 1}) {
        times.clear();
        for (const auto& picture : play_all(database, camera).pictures)
            times.push_back(picture.time);
        EXPECT_EQ(runs_of(times), all) << camera;
    }
}

// The recorder lets this PC's console copy everything, so the console itself checks the user who
// ordered from another PC.
TEST_F(BackupConsole, CopiesForAnotherPcOnlyWhileItsUserCouldOrderItAgain) {
    Account accounts;
    accounts.SetPath(u"C:\\zorvane\\setup");
    ASSERT_TRUE(accounts.MakeDefault());
    ZNUSER clerk = *accounts.GetUser(u"admin");
    std::ranges::copy(u"clerk", clerk.name);
    std::ranges::copy(u"old", clerk.password);
    clerk.built_in = 0;
    std::ranges::fill(clerk.hours, 0);  // he may not log in at this hour, but could when he ordered
    ASSERT_EQ(accounts.AddUser(new ZNUSER(clerk)), 1);
    const auto save = [&] { ASSERT_EQ(accounts.SaveUser(u"C:\\zorvane\\setup"), 1); };
    save();
    ListedBackup order{job_of(kBakJpeg)};
    order.orderer = u"clerk";
    order.orderer_password = u"old";
    const auto order_in_vain = [&] {
        ASSERT_TRUE(add_to_backup_list(order));
        Look();
        console->wait_text("IDP_MSGBOX", "clerk may no longer order it");
        console->key("Enter");
        console->wait_gone("IDP_MSGBOX");
    };
    ASSERT_TRUE(add_to_backup_list(order));
    Start();
    console->wait_until("his copy", [&] { return whole_copies("JPEG").size() == 1; });

    // The console notices that the user has lost the right even while the recorder sends nothing.
    kill(recorder.pid(), SIGSTOP);
    ListedBackup endless = order;
    endless.backuptype = kBakAvi;
    endless.backupsize = 1;  // known, so the console need not ask the recorder for it
    ASSERT_TRUE(add_to_backup_list(endless));
    Look();
    console->wait_until("it copies", [&] { return has("AVI"); });
    Bitmask256::FromStruct(accounts.GetUser(u"clerk")->rights).SetBit(PMS_CAM1, 0);
    save();
    console->wait_text("IDP_MSGBOX", "clerk may no longer order it");
    kill(recorder.pid(), SIGCONT);
    console->key("Enter");
    console->wait_gone("IDP_MSGBOX");
    order_in_vain();
    std::ranges::copy(u"new", clerk.password);
    *accounts.GetUser(u"clerk") = clerk;
    save();
    order_in_vain();
    ASSERT_EQ(accounts.DelUser(u"clerk"), 1);
    save();
    order_in_vain();
    EXPECT_EQ(whole_copies("JPEG").size(), 1u);
}

// The console treats this PC's recorder like a remote one when the order has another address for
// it.
TEST_F(BackupConsole, CopiesFromAnotherRecorderOnlyWithTheLoginOfTheOrder) {
    PKB_REMOTE_BACKUP_REQ owners = job_of(kBakJpeg);
    owners.ipv4 = u"127.0.0.2";
    owners.id = u"admin";
    PKB_REMOTE_BACKUP_REQ strangers = owners;
    strangers.pwd = u"guessed";
    strangers.svrname = u"Stranger";
    const auto copies = [&] {
        const fs::path folder = fs::path(stick) / "Shop_ 1__IP127.0.0.2" / "JPEG";
        std::error_code error;
        return std::distance(fs::directory_iterator(folder, error), {});
    };
    Start();
    Order(owners);
    console->wait_until("the owner's copy", [&] { return copies() == 1; });
    Order(strangers);
    Order(owners);
    console->wait_until("his second", [&] { return copies() == 2; });
    console->wait_text("IDP_MSGBOX", "Wrong user or password");

    // Nothing listens at the port of the last order.
    PKB_REMOTE_BACKUP_REQ patient = owners;
    const ReservedPort nobody;
    patient.port = nobody.number();
    Order(patient);
    const auto ended = [&] {
        Look();  // the recorder makes the console do this once a minute
        usleep(100'000);
        return console->text("IDC_BAK_LAST").find("refuses the login. Wrong user") !=
               std::string::npos;
    };
    console->wait_until("the stranger's has failed", ended);
    EXPECT_FALSE(has("Stranger__IP127.0.0.2"));
    for (int i = 0; i < 10; ++i) ended();
    std::vector<uint32_t> waiting;
    EXPECT_TRUE(edit_backup_list([&](const ListedBackup& job) {
        waiting.push_back(job.port);
        return ListedJob::kKept;
    }));
    EXPECT_EQ(waiting, std::vector{patient.port});
}

TEST_F(BackupConsole, GoesOnCopyingWhenTheRecorderMovesToAnotherPort) {
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Start();
    Peer owner(recorder.port(), kLocal);
    ASSERT_EQ(owner.LogIn(u"admin", u""), 0u);
    Order(kBakAvi);
    console->wait_until("it copies", [&] { return has("AVI"); });
    kill(console->pid(), SIGSTOP);  // so that it is still copying when it hears of the new port
    const ReservedPort other;
    cfgSET_NETINFO network = record_of<cfgSET_NETINFO>(owner);
    network.uPort = other.number();
    EXPECT_EQ(save_record(owner, network), 0u);
    EXPECT_TRUE(recorder.WaitForOutput("listen restarted."));
    kill(console->pid(), SIGCONT);
    wait_until_idle();
    EXPECT_FALSE(console->visible("IDP_MSGBOX"));
    EXPECT_TRUE(has("Cam01.avi"));
}

TEST_F(BackupConsole, ItsSuccessorMakesTheExportsThatANewVersionInterrupts) {
    minute.write();
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Start();
    for (const BakType type : {kBakAvi, kBakJpeg}) Order(minute_job_of(type));
    console->wait_until("it copies", [&] { return has("AVI"); });
    {
        const platform::ProgramHold hold;
        platform::post_message(platform::HWND_BROADCAST,
                               platform::register_message(platform::kMakeWayMessage), 0, 0);
        EXPECT_TRUE(eventually([&] { return has(" (unfinished)"); }));
    }
    EXPECT_TRUE(eventually([&] { return !fs::exists(list); }));
    EXPECT_EQ(whole_copies("AVI").size(), 1u);
    EXPECT_EQ(whole_copies("JPEG").size(), 1u);
}

// The PC was off at the time of the backup, and its stick is mounted later than the console starts.
TEST_F(BackupConsole, MakesUpForARunOfTheScheduleThatWasMissed) {
    cfgSET_BACKSCHD_ITEM entry = nightly();
    entry.utStartTime = recordings.start + kMinute;
    entry.cbCtgItem = 0b111;
    recorder.Change<cfgSET_BACKSCHD>([&](cfgSET_BACKSCHD& schedule) { schedule.items = {entry}; });
    Start();
    ASSERT_TRUE(eventually([] { return read_backup_outcomes().size() == 1; }));
    console.reset();
    recorder.Stop();
    BackupOutcome entered = read_backup_outcomes().front();
    EXPECT_FALSE(entered.is_run() || has("dbschema.dat"));
    entered.due -= 2 * kHour;
    fs::remove(recorder.root() + "/c/zorvane/bakdone.xml");
    ASSERT_TRUE(add_backup_outcomes({entered}));

    platform::detach_drive(u'E');
    Start();
    console->wait_text(kJobs, "Waits for a drive");
    EXPECT_FALSE(read_backup_outcomes().back().is_run());
    plug_in(0);
    console->wait_text("IDC_PREV_BAK_SIZE_LBL", "Camera 3");  // which has recorded nothing
    console->wait_text("IDC_PREV_BAK_SIZE_LBL", "It lies in " + stick);
    EXPECT_EQ(read_backup_outcomes().back().due, entry.utStartTime);
}

// The recorder's drive is away when the backup is due, and comes back later.
TEST_F(BackupConsole, CopiesTheNightOfALostDriveWhenThatIsBack) {
    const std::string drives = recorder.ReadFile("drives");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Start();
    recorder.WriteFile("drives", "D: fixed d off\n");
    ASSERT_TRUE(recorder.WaitForOutput("! Drive D: is gone")) << recorder.output();
    Peer owner(recorder.port(), kLocal);
    ASSERT_EQ(owner.LogIn(u"admin", u""), 0u);
    RunSoon(owner, {.items = {nightly()}}, [&] {
        return console->describe(kJobs).find("Waits for a drive") != std::string::npos;
    });
    console->click(kJobs);
    console->key("End");
    console->wait_text("IDC_PREV_BAK_SIZE_LBL", "Drive D: is missing");
    // Selects the schedule's entry, because the row of its run goes when the run ends.
    console->key("Home");
    const std::string jobs = console->describe(kJobs);
    console->click("IDC_BAK_LIST_DEL");  // meant for the run that waits, not for tomorrow's
    EXPECT_EQ(console->describe(kJobs), jobs);
    recorder.WriteFile("drives", drives);
    console->wait_text("IDC_PREV_BAK_SIZE_LBL", "Complete");
}

// Somebody opens the console's window while a hidden console copies.
TEST_F(BackupConsole, IsStartedByTheRecorderForItsScheduleAndLaterOnesTellHowItWent) {
    minute.write();
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    const uint32_t id = GetZnAppId(kAppBackup);
    EXPECT_FALSE(IsExecZnApp(id, 0));

    cfgSET_BACKSCHD_ITEM entry = nightly();
    entry.szBackListName = u"Tills";
    entry.uCtg = 0x201;
    cfgSET_BACKSCHD_ITEM quiet = entry;
    quiet.cbCtgItem = 4;  // that camera has recorded nothing
    Peer owner(recorder.port(), kLocal);
    ASSERT_EQ(owner.LogIn(u"admin", u""), 0u);
    RunSoon(owner, {.items = {entry, quiet}}, [&] { return has("dbschema.dat"); });
    EXPECT_TRUE(eventually(
        [] { return std::ranges::count_if(read_backup_outcomes(), &BackupOutcome::is_run) >= 2; }));
    Order(minute_job_of(kBakAvi));
    EXPECT_TRUE(eventually([&] { return has("Cam01.avi"); }));

    Start();
    console->wait_until("the film", [&] { return whole_copies("AVI").size() == 1; });
    wait_for_end_of("Export");
    console->click(kJobs);
    console->key("Home");
    console->wait_text("IDC_PREV_BAK_SIZE_LBL", stick);
    console->key("End");
    console->wait_text("IDC_PREV_BAK_SIZE_LBL", "Nothing was recorded in this time");
    EXPECT_EQ(console->describe(kJobs).find("Not made"), std::string::npos);
    recorder.Stop();
    EXPECT_TRUE(eventually([&] { return !IsExecZnApp(id, 0); }));
}

}  // namespace
}  // namespace zntest
