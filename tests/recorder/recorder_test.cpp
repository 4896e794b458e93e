// The recorder as its owner meets it: started, killed, refused, and played back.
#include <fcntl.h>
#include <gmock/gmock.h>
#include <sched.h>
#include <signal.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <unistd.h>

#include <functional>
#include <map>
#include <regex>

#include "common/sync/objects.h"
#include "common/time/utime.h"
#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/events.h"
#include "config/records/network.h"
#include "config/records/schedules.h"
#include "config/records/system.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "tests/recorder/earlier_days.h"
#include "tests/recorder/playback.h"
#include "tests/recorder/real_recorder.h"

namespace zntest {
namespace {

using namespace zn;
using testing::ContainsRegex;
using testing::Each;
using testing::Field;
using testing::HasSubstr;

// Waits, because the length of recordings is measured in real time.
void let_pass(utime ms) { usleep(ms * 1000); }

constexpr char kBlue = 0x50, kRed = 0x70;

// A second of raw pictures in which a white bar moves by `step` pixels each time.
std::string clip(int step) {
    constexpr int kWidth = 64, kHeight = 48;
    std::string file = "YUV4MPEG2 W64 H48 F10:1 Ip A1:1 C420jpeg\n";
    for (int i = 0; i < 10; i++) {
        file += "FRAME\n";
        for (int pixel = 0; pixel < kWidth * kHeight; pixel++) {
            file += (pixel + i * step) % kWidth < 24 ? '\xE0' : '\x20';
        }
        file.append(kWidth * kHeight / 4, kBlue).append(kWidth * kHeight / 4, kRed);
    }
    return file;
}

bool output_is_on(const RealRecorder& recorder, const char* number) {
    return testing::Value(recorder.ReadFile("outputs"),
                          ContainsRegex(std::string("alarm:[ 0-9]* ") + number));
}

// Camera 1 records always, 2 on motion, 3 on alarm input 1 and before it; 1 and 3 with sound. The
// events switch outputs 2 and 3, which tells the test that they were noticed.
void set_three_kinds_of_recording(RealRecorder& recorder) {
    recorder.Change<cfgSET_RECSCHD>([](cfgSET_RECSCHD& schedule) {
        for (cfgSET_RECSCHD_ITEM& day : schedule.items) {
            std::ranges::fill(day.tables[1].uIdx, kRecordMotion);
            std::ranges::fill(day.tables[2].uIdx, kRecordAlarm | kRecordPreAlarm);
        }
    });
    recorder.Change<cfgSET_MOTION>(
        [](cfgSET_MOTION& motion) { motion.items[1].uLinkArmOut = 1 << 1; });
    recorder.Change<cfgSET_EVT_ARMIN>([](cfgSET_EVT_ARMIN& events) {
        events.items[0] = {.bUse = 1,
                           .uPreRecTime = 2,
                           .uPostRecTime = 60,
                           .cbLinkCam = 1 << 2,
                           .cbLinkRly = 1 << 2};
    });
    recorder.Change<cfgSET_MIC>(
        [](cfgSET_MIC& microphones) { microphones.items[0].bRec = microphones.items[2].bRec = 1; });
}

TEST(Recorder, RecordsAlwaysOnMotionAndOnAlarmAndPlaysItAllAfterAKill) {
    RealRecorder recorder({.cameras = 3});
    set_three_kinds_of_recording(recorder);
    recorder.WriteFile("still.y4m", clip(0));
    recorder.WriteFile("moving.y4m", clip(13));
    recorder.WriteFile("cameras", "1: drawn\n2: still.y4m\n3: drawn\n");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    const utime started = now();
    let_pass(3 * kSecond);

    const utime quiet_until = now();
    recorder.WriteFile("cameras", "1: drawn\n2: moving.y4m\n3: drawn\n");
    recorder.WriteFile("alarm-inputs", "1\n");
    ASSERT_TRUE(eventually([&] {
        return output_is_on(recorder, "2") && output_is_on(recorder, "3");
    })) << recorder.output();
    const utime events_noticed = now();
    let_pass(4 * kSecond);
    recorder.Kill();
    const utime killed = now();

    recorder.WriteFile("alarm-inputs", "\n");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();

    const Played always = play_all(recorder.storage(), 0), motion = play_all(recorder.storage(), 1),
                 alarm = play_all(recorder.storage(), 2);
    for (const Played* played : {&always, &motion, &alarm}) {
        ASSERT_GT(played->count(events_noticed + kSecond, killed), 0);
        EXPECT_EQ(played->undecodable, 0);
    }
    EXPECT_GT(always.count(0, started), 0);
    EXPECT_GT(always.count(killed, now()), 0);
    EXPECT_THAT(always.pictures, Each(Field(&Played::Picture::type, kRecContinuous)));
    EXPECT_GE(always.seconds_of_sound, 3);

    EXPECT_EQ(motion.count(0, quiet_until), 0);
    EXPECT_THAT(motion.pictures, Each(Field(&Played::Picture::type, kRecMotion)));
    EXPECT_EQ(motion.seconds_of_sound, 0);

    const auto raised = std::ranges::find(alarm.pictures, kRecAlarm, &Played::Picture::type);
    ASSERT_NE(raised, alarm.pictures.end());
    EXPECT_GE(raised->time, quiet_until - kSecond);
    EXPECT_GT(alarm.count(0, raised->time - kSecond), 0);
    EXPECT_GE(alarm.seconds_of_sound, 1);
}

TEST(Recorder, TheFirstStartMakesADriveAndSaysWhereThingsAre) {
    RealRecorder recorder({.cameras = 1, .room_mb = 0});
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_TRUE(recorder.WaitForOutput("Recording 1 camera to " + recorder.root() + "/d/ZNB"));
    EXPECT_THAT(recorder.ReadFile("drives"),
                ContainsRegex("\nD: fixed d label=Recordings limit=[0-9]+[GM] format\n"));
    EXPECT_THAT(recorder.output(), HasSubstr("port " + std::to_string(recorder.port())));
    EXPECT_THAT(recorder.output(), HasSubstr("\"admin\" has no password yet"));
    for (const char* file : {"cameras", "options", "keys"}) EXPECT_NE(recorder.ReadFile(file), "");
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
    EXPECT_THAT(recorder.output(), HasSubstr("System Off"));
}

TEST(Recorder, SaysWhyItCannotStart) {
    const auto expect_refusal = [](RealRecorder& recorder, const std::string& reason) {
        EXPECT_EQ(recorder.Wait(), 1);
        EXPECT_THAT(recorder.output(), ContainsRegex("The recorder cannot start.*" + reason));
    };
    RealRecorder first({.cameras = 1, .on_this_pc = true}), second({.cameras = 1});
    second.Launch({});
    expect_refusal(second, "--allocate");
    second.Launch({"--allocate=E"});
    expect_refusal(second, "no drive");

    RealRecorder cramped({.room_mb = 100});
    cramped.Launch();
    expect_refusal(cramped, "room");

    ASSERT_TRUE(first.Start()) << first.output();
    second.Change<cfgSET_NETINFO>([&](cfgSET_NETINFO& network) { network.uPort = first.port(); });
    ASSERT_TRUE(second.Start()) << "its port is for others: " << second.output();
    EXPECT_THAT(second.output(),
                HasSubstr("port " + std::to_string(first.port()) + " cannot be opened"));
    EXPECT_EQ(second.Stop(), 0);
    second.WriteFile("drives", "D: fixed " + first.root() + "/d\n");
    second.Launch();
    expect_refusal(second, "Another recorder is using drive D:");

    EXPECT_EQ(first.Stop(), 0);

    // Holds the mutex that a running recorder holds. `first` finds it, because it runs on the PC of
    // this test (`on_this_pc`).
    const Handle mark = mtx_create(u"zn kro standard server single-instance");
    mtx_lock(mark);
    first.Launch();
    expect_refusal(first, "already running");
    mtx_unlock(mark);
    mtx_destroy(mark);
}

// Only this process sees the mounts, and they end with it.
const Part power_cut("has a read-only system disk", [](Channel& parent) -> int {
    const bool may_mount =
        unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0;
    parent.say(may_mount ? "mounts" : "may not mount");
    if (!may_mount) return 0;
    RealRecorder recorder({.cameras = 1});
    EXPECT_TRUE(recorder.Start()) << recorder.output();
    EXPECT_EQ(recorder.Stop(), 0);
    for (const char* own : {"", "/d", "/output"}) {
        const std::string path = recorder.root() + own;
        EXPECT_EQ(mount(path.c_str(), path.c_str(), nullptr, MS_BIND, nullptr), 0);
    }
    constexpr int kReadOnly = MS_REMOUNT | MS_BIND | MS_RDONLY;
    EXPECT_EQ(mount(nullptr, recorder.root().c_str(), nullptr, kReadOnly, nullptr), 0);
    EXPECT_EQ(truncate((recorder.root() + "/output").c_str(), 0), 0);
    recorder.Launch();
    EXPECT_TRUE(recorder.WaitForOutput("Recording 1 camera")) << recorder.output();
    EXPECT_EQ(recorder.Stop(), 0);
    umount2(recorder.root().c_str(), MNT_DETACH);
    return testing::Test::HasFailure();
});

TEST(Recorder, RecordsToItsDrivesAlsoWhenTheSystemDiskIsReadOnly) {
    Process pc("has a read-only system disk");
    if (pc.hear() != "mounts") GTEST_SKIP() << "needs the right to mount a disk";
    EXPECT_EQ(pc.wait(), 0);
}

// A file system whose program never answers.
bool mount_hanging(const std::string& folder) {
    const int device = open("/dev/fuse", O_RDWR);  // open until the program ends
    const std::string options = platform::format("fd=%d,rootmode=40000,user_id=%d,group_id=%d",
                                                 device, int(getuid()), int(getgid()));
    return device >= 0 && mount("hangs", folder.c_str(), "fuse", 0, options.c_str()) == 0;
}

const Part hanging_log("has its log on a disk that hangs", [](Channel& parent) -> int {
    const bool may_mount =
        unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0;
    RealRecorder recorder({.cameras = 1});
    EXPECT_TRUE(recorder.Start()) << recorder.output();
    const std::string log = recorder.root() + "/c/Log";
    const bool hangs = may_mount && mount_hanging(log);
    parent.say(hangs ? "hangs" : "may not mount");
    if (!hangs) return 0;
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
    umount2(log.c_str(), MNT_DETACH);
    return testing::Test::HasFailure();
});

TEST(Recorder, EndsThoughTheDiskOfItsLogHangs) {
    Process pc("has its log on a disk that hangs");
    if (pc.hear() != "hangs") GTEST_SKIP() << "needs the right to mount a disk";
    EXPECT_EQ(pc.wait(), 0);
}

TEST(Recorder, EndsThoughNobodyTakesWhatItPrints) {
    RealRecorder recorder({.cameras = 1});
    const std::string output = recorder.root() + "/stopped terminal";
    ASSERT_EQ(mkfifo(output.c_str(), 0600), 0);
    const int terminal = open(output.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
    while (write(terminal, "x", 1) == 1) continue;
    Process program("real recorder", {output, "--allocate"}, recorder.root());
    ASSERT_TRUE(eventually([&] { return !play_all(recorder.storage(), 0).pictures.empty(); }));
    kill(program.pid(), SIGTERM);
    EXPECT_EQ(program.wait(), 0);
    close(terminal);
}

TEST(Recorder, TellsWhatItFindsDamagedAtItsStartAndRecords) {
    RealRecorder recorder({.cameras = 2});
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    EXPECT_THAT(recorder.output(), Not(HasSubstr("user db not loaded")));

    recorder.WriteFile("cameras", "2 drawn\n");
    recorder.WriteFile("c/zorvane/dbinfo.xml", "torn");
    recorder.WriteFile("c/zorvane/setup/system.xml", "torn");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_TRUE(recorder.WaitForOutput("Recording 1 of 2 cameras")) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    EXPECT_THAT(recorder.output(), HasSubstr("cameras\", line 1: \"2 drawn\""));
    EXPECT_THAT(recorder.output(), HasSubstr("\"system.xml.bad\""));

    const std::string users = recorder.root() + "/c/zorvane/setup/user.dat";
    unlink(users.c_str());
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    EXPECT_THAT(recorder.output(), HasSubstr("! user.dat or group.dat was lost"));
    unlink(users.c_str()), unlink((users + ".good").c_str());
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    EXPECT_THAT(recorder.output(), HasSubstr("! user db not loaded"));
}

TEST(Recorder, ASlipInItsOwnersFilesCostsNothing) {
    RealRecorder recorder({.cameras = 1});
    recorder.WriteFile("still.y4m", clip(0));
    recorder.WriteFile("cameras", "1: " + recorder.root() + "/still.y4m\n");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();

    const auto cut = [](std::string text) { return text.substr(0, text.size() - 6); };
    const auto add_noise = [](std::string text) {
        return text.replace(20, 5, "\x01\xFF\0\n\x02", 5);
    };
    const std::pair<const char*, std::function<std::string(std::string)>> mishaps[] = {
        {"is missing", nullptr},
        {"is empty", [](auto) { return ""; }},
        {"ends in the middle", cut},
        {"no text", add_noise},
    };
    for (const auto& [told, happen] : mishaps) {
        std::map<std::string, std::string> good;
        for (const char* file : {"cameras", "drives", "keys"}) {
            good[file] = recorder.ReadFile(file);
            unlink((recorder.root() + '/' + file).c_str());
            if (happen) recorder.WriteFile(file, happen(good[file]));
        }
        const utime started = now();
        ASSERT_TRUE(recorder.Start()) << told << recorder.output();
        let_pass(kSecond);
        ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
        const Played played = play_all(recorder.storage(), 0);
        EXPECT_GT(played.count(started, now()), 0) << told;
        EXPECT_NEAR(played.blue, kBlue, 4) << told;
        EXPECT_THAT(recorder.output(), Not(HasSubstr("user db not loaded")));
        for (const auto& [file, text] : good) {
            EXPECT_THAT(recorder.output(),
                        ContainsRegex("! \"[^\"]*/" + file + "\" [^\n]*" + told));
            recorder.WriteFile(file, text);
        }
    }
}

TEST(Recorder, KeysThatDoNotOpenItsAccountsDoNotTakeThePlaceOfThoseThatDo) {
    RealRecorder recorder({.cameras = 1});
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    const std::string keys = recorder.ReadFile("keys");
    const std::string others = std::regex_replace(keys, std::regex("twofish ...."), "twofish abcd");
    recorder.WriteFile("keys", others);
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    EXPECT_THAT(recorder.output(), HasSubstr("not the one with which the accounts"));
    EXPECT_THAT(recorder.output(), Not(HasSubstr("user db not loaded")));
    EXPECT_EQ(recorder.ReadFile("last-good/keys"), keys);

    for (const char* file : {"user.dat", "user.dat.good", "group.dat", "group.dat.good"})
        unlink((recorder.root() + "/c/zorvane/setup/" + file).c_str());
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    EXPECT_EQ(recorder.ReadFile("last-good/keys"), others);
}

TEST(Recorder, AStoreThatIsToStopWhenFullKeepsItsRecordingsAlsoWithDamagedSettings) {
    RealRecorder recorder({.cameras = 1});
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    const size_t recorded = play_all(recorder.storage(), 0).pictures.size();
    ASSERT_GT(recorded, 0u);

    recorder.Change<cfgSET_SYSTEM>([](cfgSET_SYSTEM& system) { system.uDbWriteType = 1; });
    recorder.WriteFile("drives", "D: fixed d limit=1G limit=1G\n");
    for (const bool damaged : {false, true}) {
        if (damaged) recorder.WriteFile("c/zorvane/setup/system.xml", "torn");
        ASSERT_TRUE(recorder.Start()) << recorder.output();
        ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
        EXPECT_THAT(recorder.output(), HasSubstr("the drives are full"));
        EXPECT_EQ(play_all(recorder.storage(), 0).pictures.size(), recorded);
    }
}

TEST(Recorder, AStoreOfTheVersionBeforeIsConvertedWithoutAQuestion) {
    RealRecorder recorder({.cameras = 1});
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    const utime stopped = now();
    SchemaImage schema = read_schema(recorder.storage())->image;
    schema.head.version = kOldSchemaVersion;
    write_schema(recorder.storage(), schema);

    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    EXPECT_THAT(recorder.output(), HasSubstr("Converting"));
    EXPECT_FALSE(read_schema(recorder.storage())->image.is_old());
    const Played played = play_all(recorder.storage(), 0);
    EXPECT_GT(played.count(0, stopped), 0);
    EXPECT_GT(played.count(stopped, now()), 0);
}

TEST(Recorder, ItsOnlyDriveGoesAwayAndComesBackWithoutARestart) {
    RealRecorder recorder({.cameras = 1});
    const std::string drives = recorder.ReadFile("drives");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    recorder.WriteFile("drives", "D: fixed d off\n");
    const utime pulled = now();
    ASSERT_TRUE(recorder.WaitForOutput("! Drive D: is gone")) << recorder.output();
    ASSERT_TRUE(recorder.WaitForOutput("were not recorded."));
    let_pass(5 * kSecond);

    recorder.WriteFile("drives", drives);
    const utime back = now();
    ASSERT_TRUE(recorder.WaitForOutput("drive D: is back")) << recorder.output();
    let_pass(2 * kSecond);
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    EXPECT_THAT(recorder.output(), Not(HasSubstr("restart")));
    EXPECT_THAT(recorder.output(), Not(HasSubstr("overwrite")));
    const Played played = play_all(recorder.storage(), 0);
    EXPECT_GT(played.count(0, pulled), 0);
    EXPECT_GT(played.count(back, now()), 0);
}

// With pictures of this size, the board gives sixteen cameras only 7 pictures a second each.
TEST(Recorder, CamerasInUseShareTheBoardAndWhatTheySendIsRecordedOnce) {
    constexpr int kWanted = 30, kSeconds = 4;
    RealRecorder recorder({.cameras = 16});
    const auto change_rates = [&](auto change) {
        recorder.Change<cfgSET_CAMABILITY>([&](cfgSET_CAMABILITY& presets) {
            for (cfgSET_FRAME_INFO& frame : presets.items[0].frames) change(frame);
        });
    };
    change_rates([](cfgSET_FRAME_INFO& frame) {
        frame = {.vrfResFmt = 0x1114, .uFrameRate = kWanted, .vqtRecQlt = 0x1103};
    });
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    change_rates([&](const cfgSET_FRAME_INFO& frame) { EXPECT_EQ(frame.uFrameRate, kWanted); });

    recorder.WriteFile("clip.y4m", clip(1));
    const std::string lines = "1: drawn\n2: clip.y4m\n";
    recorder.WriteFile("cameras", lines);
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    const utime started = now();
    let_pass(kSeconds * kSecond);
    const utime changed = now();
    recorder.WriteFile("cameras", lines + "3: drawn\n");
    ASSERT_TRUE(recorder.WaitForOutput("Camera 3: Picture is there")) << recorder.output();
    let_pass(kSecond);
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();
    EXPECT_GT(play_all(recorder.storage(), 0).count(started, changed), kSeconds * 10);
    EXPECT_LE(play_all(recorder.storage(), 1).count(started, changed),
              (changed - started) * 12 / kSecond);
    EXPECT_GT(play_all(recorder.storage(), 2).count(changed, now()), 0);
}

TEST(Recorder, ACameraThatWentAwayRecordsAgainByItself) {
    RealRecorder recorder({.cameras = 2});
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    recorder.WriteFile("cameras", "2: " + recorder.root() + "/late.y4m\n");
    ASSERT_TRUE(recorder.WaitForOutput("Camera 2: No picture")) << recorder.output();
    const utime lost = now();
    recorder.WriteFile("late.y4m", clip(1));
    ASSERT_TRUE(eventually([&] {
        return testing::Value(recorder.output(),
                              ContainsRegex("Camera 2: No picture.*Camera 2: Picture is there"));
    })) << recorder.output();
    let_pass(kSecond);
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();

    const Played played = play_all(recorder.storage(), 1);
    EXPECT_GT(played.count(0, lost), 0);
    EXPECT_GT(played.count(lost, now()), 0);
    EXPECT_EQ(played.undecodable, 0);
    EXPECT_NEAR(played.blue, kBlue, 4);
    EXPECT_NEAR(played.red, kRed, 4);
}

}  // namespace
}  // namespace zntest
