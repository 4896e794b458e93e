#include <arpa/inet.h>
#include <gmock/gmock.h>

#include <filesystem>
#include <thread>

#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/events.h"
#include "config/records/network.h"
#include "config/records/ptz.h"
#include "config/records/schedules.h"
#include "config/records/system.h"
#include "platform/disks/drives.h"
#include "platform/text/utf.h"
#include "services/mail/test_server.h"
#include "store/blockdb/core/space_watch.h"
#include "store/blockdb/testing/test_recorder.h"
#include "store/recdb/recording_database.h"
#include "tests/devices/wire.h"
#include "tests/recorder/playback.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;
using testing::HasSubstr;
using testing::Not;

constexpr uint32_t kForAlarm = 4, kForTill = 32;  // why a picture was recorded

class Devices : public testing::Test {
 protected:
    void Start() { ASSERT_TRUE(recorder.Start()) << recorder.output(); }
    void TearDown() override { EXPECT_EQ(recorder.Stop(), 0) << recorder.output(); }

    void AddPtz(int camera, const char16_t* model, uint16_t address, uint16_t port,
                uint16_t mode = 0) {
        recorder.Change<cfgSET_PTZ_CAM>([&](cfgSET_PTZ_CAM& all) {
            all.items[camera] = {1, model, 9600, address, port, mode, 0, 8, 1};
        });
    }
    // Sets how the second camera is recorded. The first one records all the time.
    void RecordSecondOnly(RecordMode mode) {
        recorder.Change<cfgSET_RECSCHD>([&](cfgSET_RECSCHD& schedule) {
            for (auto& day : schedule.items) std::ranges::fill(day.tables[1].uIdx, mode);
        });
    }
    // Alarm input 3 makes camera 2 record and turn to its preset 7, and closes output 4.
    void LinkAlarm() {
        RecordSecondOnly(kRecordAlarm);
        recorder.Change<cfgSET_EVT_ARMIN>([](cfgSET_EVT_ARMIN& events) {
            events.items[2] = {.bUse = 1,
                               .uPostRecTime = 2,
                               .uPresetCam = 1,
                               .uPresetNum = 7,
                               .cbLinkCam = 1 << 1,
                               .cbLinkRly = 1 << 3};
        });
        recorder.Change<cfgSET_ARMOUT>([](auto& outputs) { outputs.items[3].nRunTime = 600; });
    }
    // Has the recorder write its timelines out now (304). Otherwise it does so once a minute.
    Played Play(int camera) {
        EXPECT_EQ(recorder.LogIn().Ask(304, Bytes(100)).result, 0u);
        return play_all(recorder.storage(), camera);
    }
    bool Records(int camera, uint32_t type) {
        return eventually([&] {
            const Played played = Play(camera);
            return std::ranges::count(played.pictures, type, &Played::Picture::type) > 0;
        });
    }
    int Logged(const std::string& text) {
        const std::string log = recorder.output();
        int count = 0;
        for (size_t at = 0; (at = log.find(text, at)) != log.npos; at++) count++;
        return count;
    }

    ServedRecorder recorder{2};
};

void turn(Peer& console, int camera, int command, int value = 0) {
    const Bytes body = Bytes().u32(camera).u32(command).u32(value);
    EXPECT_EQ(console.Ask(50, body).body, body);
}

TEST_F(Devices, CamerasTurnEachInItsProtocol) {
    Wire bus(recorder, 3);
    AddPtz(0, u"Pelco D", 1, 3);
    AddPtz(1, u"Pelco P", 2, 3);
    AddPtz(2, u"Unknown", 3, 3);
    Start();
    Peer console = recorder.LogIn();
    const struct {
        int camera, command, value;
        std::string bytes;
    } steps[] = {
        {0, 801, 5, ""},
        {0, 203, 0, "FF 01 00 04 20 00 25"},
        {1, 208, 0, "A0 01 00 0A 20 20 AF 04"},
        {2, 201, 0, ""},
        {3, 201, 0, ""},
        {0, 999, 0, ""},
        {0, 702, 0, ""},  // ignored, because the camera's menu is not open
        {0, 401, 5, "FF 01 00 07 00 05 0D"},
        {0, 212, 0, "FF 01 00 00 00 00 01 FF 01 00 00 00 00 01"},
        {1, 402, 9, "A0 01 00 03 00 09 AF 04"},
        {0, 701, 0, "FF 01 00 03 00 5F 63"},
        // The menu is open now. To enter an item or to leave, this camera takes the commands that
        // open and close the iris. A stop follows each, because the iris would go on moving.
        {0, 702, 0, "FF 01 02 00 00 00 03 FF 01 00 00 00 00 01"},
        {0, 705, 0, "FF 01 04 00 00 00 05 FF 01 00 00 00 00 01"},
    };
    for (const auto& [camera, command, value, bytes] : steps) {
        turn(console, camera, command, value);
        ASSERT_EQ(bus.ReceiveHex((bytes.size() + 1) / 3), bytes) << command;
    }

    bus.Pull();
    bus.Plug();
    turn(console, 0, 301);
    EXPECT_EQ(bus.ReceiveHex(7), "FF 01 00 20 00 00 21");

    auto cameras = record_of<cfgSET_PTZ_CAM>(console);
    cameras.items[0].nPTZAddress = 255;
    ASSERT_EQ(save_record(console, cameras), 0u);
    turn(console, 0, 302);
    EXPECT_EQ(bus.ReceiveHex(7), "FF FF 00 40 00 00 3F");

    // The recorder must give up all these commands at once. It could not end in time if it waited
    // for each of them.
    bus.Stall();
    for (int i = 0; i < 100; i++) turn(console, 0, 201);
    EXPECT_TRUE(recorder.WaitForOutput("the PTZ port COM3 takes no commands"));
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
    EXPECT_EQ(Logged("takes no commands"), 1);
    Start();
}

TEST_F(Devices, ACameraStopsWhenWhoeverTurnsItIsGone) {
    constexpr char kStop[] = "FF 02 00 00 00 00 02", kZoom[] = "FF 02 00 20 00 00 22";
    constexpr uint32_t kMove = 0xA011, kPtzOff = 0xA001;
    Wire bus(recorder, 3), keys(recorder, 1);
    AddPtz(1, u"Pelco D", 2, 3);
    recorder.Change<cfgSET_KEYPAD>([](cfgSET_KEYPAD& keypads) {
        keypads.items[0].bUse = keypads.items[1].bUse = keypads.items[1].uControl = 1;
        keypads.items[1].nAddress = 2;
    });
    Start();
    Peer hanging = recorder.LogIn();  // sends one command, then nothing, but stays connected
    {
        Peer killed = recorder.LogIn();
        turn(killed, 1, 301);
        EXPECT_EQ(bus.ReceiveHex(7), kZoom);
    }
    EXPECT_EQ(bus.ReceiveHex(7), kStop);
    turn(hanging, 1, 301);
    EXPECT_EQ(bus.ReceiveHex(14), std::string(kZoom) + ' ' + kStop);

    keys.Send("1 2 ptz-on\n1 2 camera 2\n1 2 move 2 -5 0\n");
    EXPECT_EQ(bus.ReceiveHex(7), "FF 02 00 04 20 00 26");
    keys.Pull();
    EXPECT_EQ(bus.ReceiveHex(7), kStop);
    keys.Plug();
    keys.Send("1 1 move 2 -5 0\n");  // the recorder passes this on to the consoles
    EXPECT_EQ(hanging.WaitFor(kNotice + 1108).value().body.get<uint32_t>(0), kMove);
    keys.Pull();
    EXPECT_EQ(hanging.WaitFor(kNotice + 1108).value().body.get<uint32_t>(0), kPtzOff);
    keys.Plug();
}

TEST_F(Devices, ABusBehindTheControllerIsTurnedAroundForEachCommand) {
    Wire first(recorder, 3, true), controller(recorder, 4, true), bus(recorder, 6);
    AddPtz(0, u"Pelco D", 1, 6, 2);
    Start();
    Peer console = recorder.LogIn();
    turn(console, 0, 205);
    EXPECT_EQ(controller.ReceiveHex(9), "F5 B5 00 00 00 00 02 01 AC");
    EXPECT_EQ(bus.ReceiveHex(7), "FF 01 00 00 00 00 01");
    EXPECT_EQ(controller.ReceiveHex(9), "F5 B5 00 00 00 00 00 01 AA");
}

bool can_bind(uint32_t host, uint16_t port) {
    const int probe = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address = {AF_INET, htons(port), {htonl(host)}, {}};
    const bool bound = !bind(probe, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    close(probe);
    return bound;
}

TEST_F(Devices, AnAlarmRecordsSwitchesTurnsAndSendsOneMail) {
    // Mail goes to port 25 only, so this process takes it at a loopback address of its own. That
    // needs the privilege to open this port, and fails if a mail server of the machine listens at
    // all addresses.
    const uint32_t host = 0x7F400000 + getpid();
    std::optional<MailServer> mail;
    if (can_bind(host, 25)) mail.emplace(Replies{}, host, 25);
    recorder.Change<cfgSET_EMAIL>([&](cfgSET_EMAIL& mails) {
        mails.items = {{.szRecvIds = u"ann@shop",
                        .szSubject = u"Back door",
                        .szSenderEmail = u"recorder@shop",
                        .szSenderServer = platform::to_utf16(inet_ntoa({htonl(host)})),
                        .btNotiItemType = 1,
                        .cbAlarmIn = 1 << 2}};
    });
    Wire bus(recorder, 3);
    AddPtz(1, u"Pelco D", 2, 3);
    LinkAlarm();
    Start();

    recorder.WriteFile("alarm-inputs", "3\n");
    EXPECT_EQ(bus.ReceiveHex(7), "FF 02 00 07 00 07 10");
    EXPECT_TRUE(eventually(
        [&] { return recorder.ReadFile("outputs").find("alarm: 4\n") != std::string::npos; }));
    EXPECT_TRUE(Records(1, kForAlarm));
    if (!mail) GTEST_SKIP() << "port 25 is not to be had, so the mail was not tried";
    ASSERT_TRUE(recorder.WaitForOutput("e-mail notify success - Back door(3)"))
        << recorder.output();
    EXPECT_THAT(mail->heard(), HasSubstr("<ann@shop>"));
    EXPECT_EQ(Logged("Alarm input 3: Alarm input on"), 1);
    EXPECT_EQ(Logged("e-mail notify"), 1);
}

TEST_F(Devices, TheAlarmBoxRaisesAlarmsAndGetsItsOutputs) {
    recorder.WriteFile("options", "alarm-box on\n");
    LinkAlarm();
    Start();
    ASSERT_TRUE(recorder.WaitForOutput("COM5 cannot be opened: it has no line in the file"));
    Wire box(recorder, 5);
    box.Send({"\xF5\x02\0\0\0\0\x04\0\xFB", 9});
    // The recorder may send first that all outputs are off.
    std::string outputs = box.ReceiveHex(9);
    if (outputs == "F5 07 00 00 00 00 00 00 FC") outputs = box.ReceiveHex(9);
    EXPECT_EQ(outputs, "F5 07 00 00 00 00 08 01 04");
    EXPECT_TRUE(Records(1, kForAlarm));
    // The box may have lost its power with its cable, so it gets its outputs again.
    box.Pull();
    ASSERT_TRUE(recorder.WaitForOutput("the alarm box's port COM5 is gone"));
    box.Plug();
    EXPECT_EQ(box.ReceiveHex(9), "F5 07 00 00 00 00 08 01 04");
}

// Begins a new file for the camera's events, because its newest file is never overwritten.
void begin_next_event_file(int camera) {
    ZNBEngine* const engine = open_database();
    ASSERT_TRUE(engine);
    {
        TestCamera events(engine, camera, u"_EVENT");
        events.writer->OpenNewFile();
        events.Record(now(), 100);
    }
    CloseZNB(engine);
}

Bytes search(int camera, const std::u16string& field, const std::u16string& text) {
    return Bytes()
        .u32(3)
        .u32(camera)
        .u64(0)
        .u64(now() + kHour)
        .u32(1)
        .u32(10)
        .text(text, 30)
        .text(field, 20)
        .u32(10);
}

TEST_F(Devices, AReceiptIsShownRecordedAndFoundAgainAfterAKill) {
    Wire till(recorder, 2);
    RecordSecondOnly(kRecordPos);
    recorder.AddUser(u"front only", {PMS_PLB_LOGIN}, 1);
    recorder.AddUser(u"watcher", {PMS_WATCH_LOGIN});
    Start();
    Peer console = recorder.LogIn();
    ASSERT_EQ(save_record(console, cfgSET_POS_SETTING_LIST{.items = {{.uLinkCam = 1,
                                                                      .szPosFormat = u"VSI-Pro",
                                                                      .uPosId = 2,
                                                                      .uPort = 2,
                                                                      .uBaudRate = 9600,
                                                                      .uDatabit = 8,
                                                                      .bUse = 1,
                                                                      .uDispTime = 3,
                                                                      .uWaitTime = 5,
                                                                      .cbDispCam = 3}}}),
              0u);
    ASSERT_EQ(console.Ask(103, Bytes().u64(0x80).u32(1)).result, 0u);

    const auto is_told = [&](std::initializer_list<uint32_t> kinds) {
        for (const uint32_t kind : kinds) {
            const auto line = console.WaitFor(kNotice + 1500);
            ASSERT_TRUE(line);
            EXPECT_EQ(line->body.get<uint64_t>(0), 3u);
            EXPECT_EQ(line->body.get<uint32_t>(12), kind);
            EXPECT_EQ(line->body.holds(u"SALE 000001"), kind == 1);
        }
    };
    till.Send("\xFEx");  // noise from a till that is being switched on
    is_told({2, 5});
    till.Send(
        "SALE 000001\r\nMILK    B1.20\r\nBREAD   B2.30\r\n"
        "\x1Bp\x01\r\xFA***TOTAL B3.50\r\nCASH B5.00\r\nCHANGE B1.50\r\n");
    is_told({1, 2, 2, 2, 2, 2, 5});
    EXPECT_TRUE(Records(1, kForTill));

    recorder.Kill();
    Start();
    Peer again = recorder.LogIn();
    const Bytes found = again.Ask(500, search(2, u"ItemName", u"bread")).body;
    ASSERT_EQ(found.size(), 12u + 168);
    EXPECT_EQ(found.get<double>(12 + 32), 5.0);
    EXPECT_EQ(found.get<double>(12 + 40), 3.5);
    const Bytes receipt = Bytes().add(found.part(12, 8)).u32(3).u64(0).u64(now());
    const Bytes lines = again.Ask(501, receipt).body;
    ASSERT_EQ(lines.size(), 12u + 2 * 476);
    EXPECT_TRUE(lines.part(12 + 476 + 16, 200).holds(u"BREAD"));
    EXPECT_EQ(lines.get<double>(12 + 476 + 216), 2.3);
    EXPECT_EQ(again.Ask(500, search(2, u"1 OR 1", u"")).body.size(), 16u);

    Peer other = recorder.LogIn(u"front only"), watcher = recorder.LogIn(u"watcher");
    EXPECT_EQ(other.Ask(500, search(2, u"", u"")).result, 2u);
    EXPECT_EQ(other.Ask(501, receipt).body.size(), 12u);
    EXPECT_EQ(watcher.Ask(500, search(2, u"", u"")).result, 2u);
    EXPECT_EQ(watcher.Ask(501, receipt).result, 2u);

    // On a full drive the other camera overwrites the pictures of the till's camera, and the
    // receipt is deleted with them.
    ASSERT_EQ(recorder.Stop(), 0);
    begin_next_event_file(1);
    const platform::DriveSpace space = platform::drive_space(u'D').value();
    platform::set_drive({u'D', platform::DriveKind::kFixed, false, true, u"Recordings",
                         recorder.root() + "/d", space.total - space.free + kSpaceLowMark - 1});
    Start();
    Peer last = recorder.LogIn();
    EXPECT_TRUE(eventually([&] { return last.Ask(501, receipt).body.size() == 12; }))
        << recorder.output();
}

TEST_F(Devices, ReceiptsAreKeptNoLongerThanRecordings) {
    const utime young = now() - kDay;
    for (const utime time : {earlier(), young}) recorder.KeepReceipt(time);
    recorder.Change<cfgSET_POS_SETTING_LIST>([](auto& tills) { tills.items = {{.uPort = 2}}; });
    recorder.Change<cfgSET_SYSTEM>([](cfgSET_SYSTEM& system) {
        system.bUseDBAutoDel = 1;
        system.uRetentionType = system.uRetentionTime = 2;  // two days
    });
    platform::set_drive(
        {u'E', platform::DriveKind::kFixed, false, false, u"More", recorder.root() + "/e", 0});
    Start();
    Peer console = recorder.LogIn();
    const auto is_kept = [&](utime key) {
        return console.Ask(501, Bytes().u64(key).add(Bytes(20))).body.size() > 12;
    };
    EXPECT_TRUE(eventually([&] { return !is_kept(earlier()); }));
    EXPECT_TRUE(is_kept(young));

    auto tills = record_of<cfgSET_POS_SETTING_LIST>(console);
    tills.uDBAlloc = 'E';
    ASSERT_EQ(save_record(console, tills), 0u);
    EXPECT_TRUE(eventually([&] { return !std::filesystem::exists(recorder.root() + "/c/POSDB"); }));
    EXPECT_TRUE(is_kept(young)) << "they follow to another drive";
}

// If nothing was recorded for days, perhaps the recorder's clock is just ahead. So after its start,
// it first deletes only what was already too old when the last picture was recorded.
TEST_F(Devices, APauseMakesNothingTooOld) {
    recorder.RecordEarlierDays();
    for (const utime time : {earlier(), noon()}) recorder.KeepReceipt(time);
    recorder.Change<cfgSET_POS_SETTING_LIST>([](auto& tills) { tills.items = {{.uPort = 2}}; });
    recorder.Change<cfgSET_SYSTEM>([](cfgSET_SYSTEM& system) {
        system.bUseDBAutoDel = system.uRetentionType = system.uRetentionTime = 1;  // an hour
    });
    Start();
    Peer console = recorder.LogIn();
    const auto is_kept = [&](utime key) {
        return console.Ask(501, Bytes().u64(key).add(Bytes(20))).body.size() > 12;
    };
    EXPECT_TRUE(eventually([&] {
        return !is_kept(earlier()) && Play(kFront).count(0, earlier() + kHour) == 0;
    })) << "it was five days ago when the last picture was two";
    EXPECT_TRUE(eventually([&] { return Play(0).count(now() - kMinute, now()) > 20; }));
    EXPECT_EQ(Play(kFront).count(noon(), noon() + kHour), 120);
    EXPECT_TRUE(is_kept(noon()));
}

TEST_F(Devices, ATillsTextGoesToThoseWhoMayWatchItsCamera) {
    Wire till(recorder, 2);
    recorder.Change<cfgSET_POS_SETTING_LIST>([](auto& tills) {
        tills.items = {
            {.uPort = 2, .uBaudRate = 9600, .uDatabit = 8, .bUse = 1, .cbDispCam = 0b10}};
    });
    recorder.AddUser(u"guard", {PMS_WATCH_LOGIN}, 0b10);
    recorder.AddUser(u"porter", {PMS_WATCH_LOGIN}, 0b01);
    recorder.AddUser(u"clerk", {PMS_SET_DATETIME});
    Start();
    Peer owner = recorder.LogIn(), guard = recorder.LogIn(u"guard"),
         porter = recorder.LogIn(u"porter"), clerk = recorder.LogIn(u"clerk");
    for (Peer* const each : {&owner, &guard, &porter, &clerk})
        each->Ask(103, Bytes().u64(0x80).u32(0));
    const auto print = [&](const std::u16string& text) {
        till.Send(platform::to_utf8(text) + "\r\n");
        while (!owner.WaitFor(kNotice + 1500).value().body.holds(text)) continue;
    };
    const auto has_read = [](Peer& console, const std::u16string& text) {
        // Asks twice, because notices that are queued when the recorder gives the first answer
        // arrive before the second one.
        for (int i = 0; i < 2; i++) console.Ask(101);
        return std::ranges::any_of(console.unasked,
                                   [&](const Packet& p) { return p.body.holds(text); });
    };
    print(u"MILK");
    print(u"EGGS");
    EXPECT_TRUE(has_read(guard, u"MILK"));
    EXPECT_FALSE(has_read(porter, u"MILK"));
    EXPECT_FALSE(has_read(clerk, u"MILK"));

    auto cameras = record_of<cfgSET_CAMERA>(owner);
    cameras.items[1].bCovert = 1;
    ASSERT_EQ(save_record(owner, cameras), 0u);
    print(u"BREAD");
    print(u"JAM");
    EXPECT_FALSE(has_read(guard, u"BREAD"));
}

TEST_F(Devices, KeysReachTheirConsolesOrTheSpotMonitor) {
    Wire keys(recorder, 1), bus(recorder, 3);
    AddPtz(1, u"Pelco D", 2, 3);
    Start();
    Peer watch = recorder.LogIn(), playback(recorder.port(), kLocal);
    ASSERT_EQ(playback.Ask(0, login_body(kOwner, kPassword, {.application = 2})).result, 0u);
    auto keypads = record_of<cfgSET_KEYPAD>(watch);
    keypads.items[0].bUse = keypads.items[1].bUse = keypads.items[1].uControl = 1;
    keypads.items[1].nAddress = 2;
    ASSERT_EQ(save_record(watch, keypads), 0u);
    const auto answer = [&](const std::string& lines, const std::string& expected) {
        keys.Send(lines);
        EXPECT_EQ(keys.Receive(expected.size()), expected) << lines;
    };
    const auto next_key = [](Peer& console) {
        return console.WaitFor(kNotice + 1108).value_or(Packet{}).body;
    };

    answer("1 2 ptz-on\n1 2 camera 2\n1 2 move 2 -5 0\n1 2 status\n", "status 0 14 2 16\r\n");
    EXPECT_EQ(bus.ReceiveHex(7), "FF 02 00 04 20 00 26");

    playback.Ask(116, Bytes().u16(2));
    playback.Ask(117, Bytes().u32(4));
    playback.Ask(119, Bytes().u16(3));
    keys.Send("2 1 logout\n1 3 logout\n\xFF\xFE noise\n1 1 login\r1 1 camera 3\r\n1 1 sequence\n");
    EXPECT_EQ(next_key(watch), Bytes().u32(0x1001).u32(0));
    EXPECT_EQ(next_key(watch), Bytes().u32(0x1006).u32(0));
    EXPECT_EQ(next_key(playback), Bytes().u32(0x6000).u32(8).u32(0).u32(2));

    // For 30 seconds after a key of keypad 1, which drives the consoles, the recorder ignores the
    // keys of keypad 2, which drives the spot monitor. So the monitor's camera 2 stays selected.
    keys.Pull();
    keys.Plug();
    answer("1 2 camera 1\n1 2 status\n1 1 status\n", "status 1 14 2 16\r\nstatus 1 3 5 16\r\n");
}

TEST_F(Devices, AnotherPcSilencesNoKeypadAndShowsOnlyWhatItsUserMaySee) {
    const Wire keys(recorder, 1);
    recorder.Change<cfgSET_KEYPAD>([](cfgSET_KEYPAD& keypads) { keypads.items[0].bUse = 1; });
    recorder.AddUser(u"guard", {PMS_WATCH_LOGIN, PMS_WATCH_PTZ}, 0b10);
    Start();
    Peer here = recorder.LogIn(kOwner, kLocal), guard = recorder.LogIn(u"guard");
    here.Ask(116, Bytes().u16(1));
    here.Ask(117, Bytes().u32(4));
    here.Ask(119, Bytes().u16(3));
    for (const int code : {116, 117, 118, 119})
        EXPECT_EQ(guard.Ask(code, Bytes().u32(0)).result, 0u) << code;
    keys.Send("1 1 status\n");
    EXPECT_EQ(keys.Receive(17), "status 0 3 5 16\r\n");

    const auto show = [&](uint32_t camera) {
        return guard.Ask(115, Bytes().u32(1).u32(camera).u16(8).u32(0).u32(1)).result;
    };
    const auto shown = [&](const std::string& line) {
        return eventually([&] { return recorder.ReadFile("outputs").find(line) != line.npos; });
    };
    const Bytes both = Bytes().u16(4).u16(2).u32(0).u16(0).u32(1).u16(1);
    EXPECT_EQ(guard.Ask(450, both).result, 0u);
    EXPECT_TRUE(shown("video: division 4, camera 2 at 2\n"));
    EXPECT_EQ(guard.Ask(451).result, 0u);
    EXPECT_EQ(show(0), 2u);
    EXPECT_EQ(show(1), 0u);
    EXPECT_TRUE(shown("spot 2: 2\nvideo: division 4"));
}

// Sends grey pictures over HTTP to whoever asks for "/live", one caller at a time.
void play_camera(std::stop_token stop, Callee& port) {
    while (!stop.stop_requested()) {
        Peer caller = port.Accept();
        const auto say = [&](const std::string& text) {
            return caller.Send(Bytes().add(text.data(), text.size()));
        };
        std::string request;
        for (char c; !request.ends_with("\r\n\r\n") && read(caller.socket(), &c, 1) == 1;)
            request += c;
        if (!request.starts_with("GET /live ")) continue;
        say("HTTP/1.0 200 OK\r\n\r\nYUV4MPEG2 W64 H48 F20:1 Ip C420\n");
        while (!stop.stop_requested() && say("FRAME\n" + std::string(64 * 48 * 3 / 2, 'x')))
            usleep(50'000);
    }
}

TEST_F(Devices, AnIpCameraIsRecordedLostAndFoundAgain) {
    Callee port(INADDR_LOOPBACK, 0);
    recorder.Change<cfgSET_CAMERA>([&](cfgSET_CAMERA& cameras) {
        cameras.items[1].bUseIpCam = 1;
        cameras.items[1].ipcameras = {
            {u"ZavureRur I-400", u"ann:secret@127.0.0.1/live", port.port()}};
    });
    recorder.AddUser(u"watcher", {PMS_WATCH_LOGIN});
    Start();
    const auto is_recorded = [&] {
        return eventually([&, from = now()] { return Play(1).count(from, now()) > 5; });
    };
    EXPECT_TRUE(Play(1).pictures.empty());
    for (int round = 0; round < 2; round++) {
        std::jthread camera(play_camera, std::ref(port));
        ASSERT_TRUE(is_recorded()) << recorder.output();
        const int losses = Logged("Camera 2: No picture");
        camera = {};
        ASSERT_TRUE(eventually([&] { return Logged("Camera 2: No picture") > losses; }));
    }
    Peer console = recorder.LogIn(), watcher = recorder.LogIn(u"watcher");
    EXPECT_EQ(record_of<cfgSET_CAMERA>(watcher).items[1].ipcameras[0].szIpCamAddr, u"127.0.0.1");

    auto cameras = record_of<cfgSET_CAMERA>(console);
    cameras.items[1].ipcameras[0].szIpCamAddr = u"file:///etc/passwd";
    ASSERT_EQ(save_record(console, cameras), 0u);
    EXPECT_TRUE(recorder.WaitForOutput(
        "Camera 2: the model or the address of this IP camera cannot be used"));
    cameras.items[1].bUseIpCam = 0;
    ASSERT_EQ(save_record(console, cameras), 0u);
    EXPECT_TRUE(is_recorded());
    EXPECT_THAT(recorder.output(), Not(HasSubstr("secret")));
}

}  // namespace
}  // namespace zntest
