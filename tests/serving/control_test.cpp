// Control connections: packets, logins, and the bytes of the answers.
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "common/ciphers/shared_keys.h"
#include "common/time/clocks.h"
#include "common/xml/profile.h"
#include "config/records/events.h"
#include "config/records/network.h"
#include "media/records/camera_states.h"
#include "platform/files/paths.h"
#include "platform/machine/secrets.h"
#include "platform/text/utf.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;

class Control : public testing::Test {
 protected:
    void Start() { ASSERT_TRUE(recorder.Start()) << recorder.output(); }
    void TearDown() override { EXPECT_EQ(recorder.Stop(), 0) << recorder.output(); }

    ServedRecorder recorder;
};

Bytes save_body(uint32_t type, const Bytes& image) {
    return Bytes().u32(type).u32(image.size()).add(image);
}

bool has_heard(Peer& console, uint32_t notice) {
    // A notice that is waiting to be sent may come after the first answer, but always comes before
    // the second one.
    console.Ask(101);
    console.Ask(101);
    return std::ranges::count(console.unasked, kNotice + notice, &Packet::code);
}

TEST_F(Control, TheRecorderRestartsWhereThePcMayNot) {
    Start();
    Peer console = recorder.LogIn();
    EXPECT_EQ(console.Ask(108).result, 0u);
    EXPECT_TRUE(console.WaitFor(kNotice + 1101));
    ASSERT_TRUE(eventually([&] {
        const std::string output = recorder.output();
        return output.find("Recording 1 camera", output.find("System Off")) != output.npos;
    })) << recorder.output();

    Peer again = recorder.LogIn();
    EXPECT_EQ(save_record(again, record_of<cfgSET_EMGC>(again)), 0u);
    EXPECT_TRUE(again.WaitFor(kNotice + 1400));
}

TEST_F(Control, PacketsComeInPiecesAndBrokenOnesEndTheConnection) {
    Start();
    Peer console = recorder.LogIn();
    for (const uint8_t byte : packet(kControl, 200, Bytes().u32(80))) {
        console.Send({byte});
        usleep(1000);
    }
    EXPECT_EQ(console.Receive().value().body, Bytes().u32(80).u32(1));
    // None of these requests is answered, so the next answer belongs to the request after them.
    for (const uint32_t code : {120u, 7777u, 0x0800044Cu, 0x0900044Cu, 0x02000001u}) {
        console.Send(packet(kControl, code, Bytes(8)));
    }
    EXPECT_EQ(console.Ask(101, Bytes(0xA00000 - 20)).code, kAnswer + 101);
    EXPECT_EQ(console.Ask(200, Bytes(3)).result, 2u);

    const auto header = [](uint16_t length, uint32_t body) {
        return Bytes().u16(kControl).u16(length).u32(body).u32(101).u64(0);
    };
    for (const Bytes& broken :
         {Bytes{0}, header(19, 0), header(21, 0), header(20, 0xA00000 - 19)}) {
        Peer peer = recorder.LogIn();
        peer.Send(broken);
        EXPECT_TRUE(peer.IsDropped());
    }
    Peer stranger(recorder.port(), kRemote);
    EXPECT_EQ(stranger.Ask(400, Bytes().u32(1)).result, 2u);
    stranger.Send(header(20, 100'000));
    EXPECT_TRUE(stranger.IsDropped());
}

TEST_F(Control, LoginsAreRefusedWithTheirReason) {
    recorder.AddUser(u"off", {}, 0, [](ZNUSER& user) { user.enabled = 0; });
    recorder.AddUser(u"gone", {}, 0,
                     [](ZNUSER& user) { user.usable_from = user.usable_until = 1; });
    recorder.AddUser(u"never", {}, 0, [](ZNUSER& user) { std::ranges::fill(user.hours, 0); });
    recorder.AddUser(u"new", {}, 0,
                     [](ZNUSER& user) { user.first_login = user.change_password = 1; });
    recorder.AddUser(u"stale", {}, 0, [](ZNUSER& user) { user.password_expiry = 1; });
    recorder.Change<cfgSET_NETINFO>([](auto& network) { network.bAllowCMS = 0; });
    Start();
    const Bytes good = login_body(kOwner, kPassword);
    const struct {
        Bytes body;
        int from;
        uint32_t result, length;
        const char* logged = "";
    } kCases[] = {
        {good, kRemote, 0, 49, "Client Connected: IP: = 127.0.0.2"},
        {good.part(0, 1056), kRemote, 0, 17},
        {good.part(0, 1000), kRemote, 3, 17},
        {Bytes(1056), kRemote, 3, 17, "(unreadable login, perhaps enciphered with other keys)"},
        {login_body(u"%s%n", kPassword), kLocal, 3, 17, "(User not found). IP: = Local"},
        {login_body(kOwner, u"guess"), 3, 4, 17, "(invalid password). IP: = 127.0.0.3"},
        {login_body(kOwner, u"guess", {.oem = 1}), 4, 14, 17,
         "(invalid password). IP: = 127.0.0.4"},
        {login_body(kOwner, kPassword, {.oem = 1}).u8(0), kRemote, 14, 17},
        {login_body(u"off", kPassword), kRemote, 5, 17, "(disable user)"},
        {login_body(u"gone", kPassword), kRemote, 6, 17, "(not usable term)"},
        {login_body(u"never", kPassword), kRemote, 7, 17, "(not usable time)"},
        {login_body(u"new", kPassword), kRemote, 8, 17, "denied(8)"},
        {login_body(u"stale", kPassword), kRemote, 13, 17, "(password expired)"},
        {login_body(kOwner, kPassword, {.project = 4}), kRemote, 15, 17, "(rejected vms)"},
        {login_body(kOwner, kPassword, {.project = 4, .application = 16}), kRemote, 0, 49},
        {login_body(u"admin", u""), kLocal, 0, 49},
        {login_body(u"admin", u""), kRemote, 4, 17, "(no password, from another PC)"},
        {login_body(shared_keys().guest_login, u""), kRemote, 4, 17},
    };
    for (const auto& row : kCases) {
        SCOPED_TRACE(&row - kCases);
        Peer peer(recorder.port(), row.from);
        const Packet answer = peer.Ask(0, row.body);
        EXPECT_EQ(answer.result, row.result);
        EXPECT_EQ(answer.body.size(), row.length);
        EXPECT_EQ(answer.body.part(0, 16) == Bytes(16), row.result != 0);
        EXPECT_TRUE(row.result == 0 || peer.IsDropped());
        EXPECT_TRUE(recorder.WaitForOutput(row.logged));
    }
    recorder.WriteFile("options", "empty-passwords on\n");
    EXPECT_EQ(Peer(recorder.port(), kRemote).LogIn(u"admin", u""), 0u);

    Peer owner = recorder.LogIn(), web(recorder.port(), kRemote);
    cfgSET_NETINFO network = record_of<cfgSET_NETINFO>(owner);
    network.bAllowWebDVR = 0;
    ASSERT_EQ(save_record(owner, network), 0u);
    EXPECT_EQ(web.Ask(0, login_body(kOwner, kPassword, {.application = 16})).result, 16u);
}

TEST_F(Control, AnotherUserOfThisMachineIsRemote) {
    Start();
    if (geteuid() != 0) GTEST_SKIP() << "only root can be somebody else";
    constexpr uid_t kNobody = 65534;
    ASSERT_EQ(seteuid(kNobody), 0);
    Peer other(recorder.port(), kLocal);
    ASSERT_EQ(seteuid(0), 0);
    EXPECT_EQ(other.LogIn(u"admin", u""), 4u);
}

TEST_F(Control, OtherPcsHaveALimitedNumberOfPlaces) {
    recorder.Change<cfgSET_NETINFO>([](auto& network) { network.uMaxAcceptable = 1; });
    recorder.AddUser(u"boss", {}, 0,
                     [](ZNUSER& user) { std::u16string(u"Administrators").copy(user.group, 99); });
    Start();
    Peer here = recorder.LogIn(kOwner, kLocal);
    here.Ask(103, Bytes().u64(0x08).u32(0));
    const Peer without_login(recorder.port(), 9);
    {
        const Peer first = recorder.LogIn(), second = recorder.LogIn();
        EXPECT_EQ(here.WaitFor(kNotice + 1204).value().body, Bytes().u32(1));
        EXPECT_EQ(here.Ask(201).body, Bytes().u32(1));
        EXPECT_EQ(Peer(recorder.port(), 3).LogIn(kOwner, kPassword), 12u);
    }
    EXPECT_EQ(here.WaitFor(kNotice + 1204).value().body, Bytes().u32(0));
    {
        const Peer first = recorder.LogIn(kOwner, 3);
        recorder.LogIn(u"boss", 4);
    }

    ASSERT_EQ(recorder.Stop(), 0);
    recorder.Change<cfgSET_NETINFO>([](auto& network) { network.btConType = 0; });
    Start();
    EXPECT_EQ(Peer(recorder.port(), kRemote).LogIn(kOwner, u"wrong"), 11u);
    recorder.LogIn(kOwner, kLocal);
}

TEST_F(Control, AnswersHaveTheirBytes) {
    recorder.RecordEarlierDays();
    Start();
    Peer console = recorder.LogIn();
    const Bytes day = Bytes().u64(kFrontBit | kBackBit).u64(noon() - kHour).u64(noon() + kMinute);
    const Bytes nothing = Bytes().u64(kEveryCamera).u64(noon() - 2 * kHour).u64(noon() - kHour);
    const Bytes front = Bytes().u64(kFrontBit).u64(earlier()).u64(earlier() + kMinute);
    const struct {
        uint32_t code;
        Bytes request;
        uint32_t result;
        size_t length;
        Bytes begins = {};
    } kCases[] = {
        {50, Bytes().u32(1).u32(2).u32(3), 0, 12, Bytes().u32(1).u32(2).u32(3)},
        {101, {}, 0, 20},
        {105, {}, 0, 4 + 16 * 12, Bytes().u32(16).u32(1)},
        {106, {}, 0, 4 + 16 * 4, Bytes().u32(16)},
        {107, {}, 0, 20, Bytes().u32(4)},
        {104, Bytes().u64(noon()).u64(noon()).u32(0).u32(0).u32(100), 0, 12, Bytes(12)},
        {110, Bytes().u64(noon()).u16(2), 0, 0},
        {111, Bytes().u32(99'999), 0, 0},
        {111, Bytes().u32(1), 1, 0},  // not allowed by the options
        {202, {}, 0, 4, Bytes(4)},
        {250, front, 0, 44,
         Bytes().u32(1).u32(kFront).u32(1).u64(earlier()).u64(earlier() + 1900).u32(1).u32(1)},
        {250, Bytes().u64(kFrontBit | kBackBit).u64(noon() + kMinute).u64(noon() + kHour), 0, 52,
         Bytes().u32(2).u32(kFront).u32(1)},
        {250, nothing, 0, 8, Bytes(8)},
        {251, front, 0, 59, Bytes(front).u8(1).u8(0).u8(0)},
        {252, {}, 0, 16, Bytes().u64(earlier())},
        {253, {}, 0, 28, Bytes().u32('D')},
        {254, {}, 0, 1, {0}},
        {256, Bytes(8), 0, 0},
        {257, Bytes().u32(0).u32(1), 0, 0},
        {258, day, 0, 4, Bytes().u32(1)},
        {258, nothing, 0, 4, Bytes().u32(0)},
        {301, Bytes(day).u32(0), 0, 20, Bytes().u32(352).u32(240).u32(200)},
        {301, Bytes(day).u32(0x10000), 0, 26, Bytes().u32(352).u32(240).u32(200)},
        {304, day, 0, 1, {1}},
        {350, Bytes().text(kOwner, 6), 0, 544, Bytes().text(kOwner, 256).u32(~0u)},
        {350, Bytes().text(std::u16string(300, u'x'), 300), 8, 544, Bytes(544)},
        {351, Bytes().u32(3), 0, 12, Bytes(12)},
        {352, Bytes().u32(3).u32(4).u32(0).u32(0), 1, 0},
        {400, Bytes().u32(41), 9, 12, Bytes().u32(41).u64(0)},
        {401, save_body(1, {}), 10, 4, Bytes(4)},
        {401, save_body(1, Bytes().text(u"<other/>", 8)), 10, 4, Bytes(4)},
        {402, Bytes().u32(9999), 9, 12, Bytes().u32(9999).u64(0)},
        {450, Bytes().u16(16).u16(16).add(Bytes(16 * 6)), 0, 0},
        {450, Bytes().u16(16).u16(17).add(Bytes(17 * 6)), 1, 0},
        {451, {}, 0, 0},
        {452, Bytes().u32(0).u32(8).u8(100), 0, 0},
        {452, Bytes().u32(0).u32(16).u8(100), 1, 0},
    };
    for (const auto& row : kCases) {
        SCOPED_TRACE(testing::Message() << "request " << row.code << ", case " << &row - kCases);
        const Packet answer = console.Ask(row.code, row.request);
        EXPECT_EQ(answer.code, kAnswer + row.code);
        EXPECT_EQ(answer.result, row.result);
        EXPECT_EQ(answer.body.size(), row.length);
        EXPECT_EQ(answer.body.part(0, row.begins.size()), row.begins);
    }
    EXPECT_EQ(console.Ask(100).body.part(20, 8), Bytes().u16(1).u16(3).u32(0x10));
    const Bytes zones = console.Ask(109).body, drives = console.Ask(255).body;
    EXPECT_EQ(zones.size(), 184 + 516 * zones.get<uint32_t>(180));
    EXPECT_EQ(drives.get<uint32_t>(4 + 320 + 12), uint32_t{'D'});
    EXPECT_EQ(drives.get<uint32_t>(4 + 320 + 24), 1u);
    const Bytes log = console.Ask(104, Bytes().u64(0).u64(~0ull >> 1).u32(0).u32(0).u32(3)).body;
    EXPECT_EQ(log.get<uint32_t>(0), 3u);
    EXPECT_GT(log.get<uint32_t>(4), 3u);
    // When consoles ask for a later page of the log, they send level 1 but mean all levels. Level 1
    // is meant only if a mark follows.
    const auto later_page = [&](const Bytes& mark) {
        const Bytes page = Bytes().u64(0).u64(~0ull >> 1).u16(1).u16(0).u32(1).u32(2).add(mark);
        return console.Ask(104, page).body.get<uint32_t>(0);
    };
    EXPECT_EQ(later_page({}), 2u);
    EXPECT_EQ(later_page(Bytes().u64(0x4C4556454C3D3D31)), 0u);
    EXPECT_FALSE(console.Ask(300).body.holds(u"[D:"));
}

TEST_F(Control, TheAnswerTellsWhetherTheClockWasSet) {
    // The system's own tool is out of the recorder's reach: a script stands in its place.
    const TempFolder tools;
    const std::string path = getenv("PATH"), tool = tools.path() + "/timedatectl";
    setenv("PATH", tools.path().c_str(), 1);
    Start();
    setenv("PATH", path.c_str(), 1);
    Peer console = recorder.LogIn();
    const auto set_clock = [&](const char* script) {
        std::ofstream(tool) << "#!/bin/sh\n" << script;
        std::filesystem::permissions(tool, std::filesystem::perms::owner_all);
        return console.Ask(110, Bytes().u64(now()).u16(1)).result;
    };
    EXPECT_EQ(set_clock("exit 0"), 1u);
    recorder.WriteFile("options", "clock on\n");
    EXPECT_EQ(console.Ask(110, Bytes().u64(0).u16(0)).result, 1u);
    EXPECT_EQ(set_clock("exit 1"), 1u);
    EXPECT_TRUE(recorder.WaitForOutput("the system time could not be set."));
    EXPECT_EQ(recorder.output().find("time is changed"), std::string::npos);
    EXPECT_EQ(set_clock("exit 0"), 0u);
    EXPECT_TRUE(recorder.WaitForOutput("changed with skip mode by owner(ip:127.0.0.2)."));
}

TEST_F(Control, EveryRecordIsLoadedAndSavedAndOthersHearOfIt) {
    Start();
    Peer console = recorder.LogIn(), watcher = recorder.LogIn(kOwner, 3);
    for (uint32_t type = 1; type <= 40; ++type) {
        SCOPED_TRACE(type);
        const Packet loaded = console.Ask(400, Bytes().u32(type));
        ASSERT_EQ(loaded.result, 0u);
        EXPECT_EQ(console.Ask(401, loaded.body).body, Bytes().u32(type));
        EXPECT_EQ(watcher.WaitFor(kNotice + 1400).value().body, Bytes().u32(type));
        EXPECT_EQ(console.Ask(400, Bytes().u32(type)).body.size(), loaded.body.size());
    }
    EXPECT_TRUE(recorder.WaitForOutput("Camera setup is changed by owner(ip:127.0.0.2)"));
    // A connection that is being opened for pictures gets no notice. A console would skip only the
    // notice's header, and misread the whole stream after it.
    Peer opening(recorder.port(), 3);
    console.Ask(401, console.Ask(400, Bytes().u32(kSetupCamera)).body);
    EXPECT_TRUE(watcher.WaitFor(kNotice + 1400));
    EXPECT_EQ(opening.OpenMedia(1, watcher.passport), 0u);
    EXPECT_TRUE(opening.unasked.empty());
}

TEST_F(Control, ConsolesHearWhatTheyAskedFor) {
    Start();
    Peer inputs = recorder.LogIn(), outputs = recorder.LogIn();
    EXPECT_EQ(inputs.Ask(103, Bytes().u64(0x01).u32(0)).result, 0u);
    outputs.Ask(103, Bytes().u64(0x05).u32(1));
    outputs.Ask(103, Bytes().u64(0x01).u32(2));
    outputs.unasked.clear();
    const std::pair<std::string, uint32_t> cases[] = {{"1: gone.y4m\n", kCameraVideoLoss},
                                                      {"1: off\n", kCameraOff}};
    for (const auto& [line, told] : cases) {
        recorder.WriteFile("cameras", line);
        std::optional<Packet> state;
        while ((state = inputs.WaitFor(kNotice + 1104)) &&
               state->body != Bytes().u32(0).u32(told)) {
        }
        EXPECT_TRUE(state) << line;
    }
    EXPECT_FALSE(has_heard(outputs, 1104));

    EXPECT_EQ(inputs.Ask(108).result, 0u);
    EXPECT_TRUE(outputs.WaitFor(kNotice + 1101));
    EXPECT_TRUE(outputs.IsDropped());
    EXPECT_TRUE(eventually([&] { return !Peer(recorder.port(), 2).LogIn(kOwner, kPassword); }));
}

TEST_F(Control, AccountsThatCannotBeSavedStayAsTheyWere) {
    Start();
    Peer console = recorder.LogIn();
    const Bytes before = console.Ask(351, Bytes().u32(2)).body.part(8);
    change_user(console, kOwner, [](ZNUSER& user) { user.password[3] = 0; });
    const std::string file = recorder.root() + "/c/zorvane/setup/user.dat";
    std::filesystem::remove(file);
    std::filesystem::create_directories(file + "/in the way");
    EXPECT_EQ(console.Ask(352, Bytes().u32(6).u32(before.size()).u32(0).add(before)).result, 1u);
    EXPECT_EQ(Peer(recorder.port(), kRemote).LogIn(kOwner, u"let"), 0u);
}

TEST_F(Control, SettingsThatAreNotSavedAreToldWithTheReason) {
    Start();
    Peer console = recorder.LogIn();
    const Bytes image = console.Ask(400, Bytes().u32(kSetupPort)).body.part(8);
    const Bytes half = image.part(0, image.size() / 2);
    EXPECT_EQ(console.Ask(401, save_body(kSetupPort, half)).result, 10u);
    EXPECT_TRUE(recorder.WaitForOutput("they came damaged from a console"));
    EXPECT_EQ(recorder.output().find("check that drive C:"), std::string::npos);

    const std::string folder = recorder.root() + "/c/zorvane/setup";
    std::filesystem::rename(folder, folder + " away");
    EXPECT_EQ(console.Ask(401, save_body(kSetupPort, image)).result, 10u);
    EXPECT_TRUE(recorder.WaitForOutput("check that drive C: has room"));
    std::filesystem::rename(folder + " away", folder);
}

TEST_F(Control, BackupJobsGoIntoTheList) {
    const std::string path = recorder.root() + "/c/zorvane/baklist.xml";
    std::filesystem::remove(path);
    recorder.AddUser(u"clerk", {52}, kFrontBit);
    recorder.AddBackupDrive();
    Start();
    Peer console = recorder.LogIn(u"clerk"), owner = recorder.LogIn();
    const auto job = [](const std::u16string& target, utime end) {
        Bytes body = Bytes().text(u"..\\shop/1", 200).text(u"127.0.0.1", 256).u32(12000);
        body.text(u"clerk", 100).text(kPassword, 100).text(target, 1024).u64(kEveryCamera);
        return Bytes(body.add(Bytes(48)).u64(noon()).u64(end).text(u"stick", 6));
    };
    EXPECT_EQ(console.Ask(303, job(u"E:\\", 0)).result, 1u);
    for (const char16_t* const unfit :
         {u"", u"setup", u"Z:\\home", u"D:\\ZNB", u"Q:\\", u"C:\\", u"c:\\ZORVANE"}) {
        EXPECT_EQ(console.Ask(303, job(unfit, noon())).result, 1u) << platform::to_utf8(unfit);
    }
    EXPECT_FALSE(std::filesystem::exists(path));
    EXPECT_EQ(console.Ask(303, job(u"E:\\", noon() + 1)).result, 0u);
    EXPECT_EQ(console.Ask(303, job(u"E:\\\"<b>", noon() + 2)).result, 0u);

    ProfileXml list;
    ASSERT_EQ(list.Open(platform::suite_path(path).c_str(), 0), 0);
    const auto value = [&](const char16_t* name) {
        std::u16string text;
        list.GetString(u"proj\\znbak\\svrlist\\svr#1", name, &text, 1, u"");
        return text;
    };
    EXPECT_EQ(value(u"path"), u"E:\\\"<b>");
    EXPECT_EQ(value(u"svrname"), u".._shop_1");
    EXPECT_EQ(value(u"driver"), u"stick");
    EXPECT_EQ(value(u"cambit"), u"8");
    EXPECT_NE(value(u"pwd"), kPassword);
    EXPECT_EQ(platform::reveal_secret(value(u"pwd")), kPassword);

    for (int number = 3; number <= 100; ++number)
        ASSERT_EQ(console.Ask(303, job(u"E:\\", noon() + 1)).result, 0u) << number;
    EXPECT_EQ(console.Ask(303, job(u"E:\\", noon() + 1)).result, 1u) << "the hundred and first";
    EXPECT_EQ(owner.Ask(303, job(u"E:\\", noon() + 1)).result, 0u);
}

TEST_F(Control, ABackupConsoleIsCalledAndGetsABackupOfTheUsersCamerasOnly) {
    recorder.RecordEarlierDays();
    recorder.AddUser(u"clerk", {52}, kBackBit);
    Start();
    // Backup consoles have a fixed port, so the address is this test's own.
    const uint32_t address = 0x7F400000 + getpid();
    Callee backup_console(address, 12001);
    const Bytes job = Bytes().u32(address).u32(0).add(Bytes(80, 9));
    Peer console = recorder.LogIn(u"clerk");
    EXPECT_EQ(console.Ask(302, job).result, 0u);
    Peer called = backup_console.Accept();
    const Bytes notice = called.WaitFor(kNotice + 1300).value().body;
    EXPECT_EQ(notice.part(16),
              Bytes().u32(recorder.port()).u16(0).add(Bytes(32, 9)).u16(0).add(Bytes(40, 9)));
    console.Ask(302, job);
    EXPECT_TRUE(called.WaitFor(kNotice + 1300));
    EXPECT_EQ(called.Ask(101).result, 2u);

    const Bytes passport = notice.part(0, 16);
    EXPECT_EQ(Peer(recorder.port(), 7).OpenMedia(3, passport), 2u) << "it went elsewhere";
    Peer media(recorder.port(), address - 0x7F000000);
    EXPECT_EQ(media.OpenMedia(1, passport), 2u);
    ASSERT_EQ(media.OpenMedia(3, passport), 0u);
    media.AskMedia(0x10003, range(kEveryCamera, noon()));
    for (int i = 0; i < 100; ++i) EXPECT_EQ(media.NextStreamed().value().camera, kBack);
    EXPECT_TRUE(media.NextStreamed().value().is_marker());

    Peer owner = recorder.LogIn();
    change_user(owner, u"clerk", [](ZNUSER& user) { user.enabled = 0; });
    EXPECT_TRUE(media.IsDropped());
}

TEST_F(Control, TheCapOnTheLineSlowsAnswersDown) {
    recorder.Change<cfgSET_NETINFO>([](auto& network) { network.uBandwidth = 800; });
    Start();
    Peer console = recorder.LogIn();
    const int64_t begun = hqtime_now_ms();
    const size_t bits = 8 * console.Ask(109).body.size();
    ASSERT_GT(bits, 800u * 1024);
    EXPECT_GT(hqtime_now_ms() - begun, static_cast<int64_t>(bits * kSecond / (800 * 1024) / 2));
}

TEST_F(Control, TheListenerFollowsThePortUnlessItIsTaken) {
    Start();
    Peer console = recorder.LogIn();
    const auto move_to = [&](uint16_t port) {
        cfgSET_NETINFO network = record_of<cfgSET_NETINFO>(console);
        network.uPort = port;
        EXPECT_EQ(save_record(console, network), 0u);
    };
    const Callee taken(0, 0);
    move_to(taken.port());
    EXPECT_TRUE(recorder.WaitForOutput("consoles still connect to port"));
    recorder.LogIn();

    const ReservedPort other;
    move_to(other.number());
    EXPECT_TRUE(recorder.WaitForOutput("listen restarted."));
    EXPECT_EQ(Peer(other.number(), kRemote).LogIn(kOwner, kPassword), 0u);
}

}  // namespace
}  // namespace zntest
