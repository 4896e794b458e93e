// When somebody loses a right, the recorder ends the connections, pictures and passports that he
// got by it.
#include <gtest/gtest.h>
#include <unistd.h>

#include "common/ciphers/cipher.h"
#include "common/ciphers/shared_keys.h"
#include "config/records/cameras.h"
#include "config/records/events.h"
#include "config/records/network.h"
#include "services/identity/server_info.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;

constexpr uint32_t kLive = 1, kPlayback = 2, kBackup = 3;

class Invited : public testing::Test {
 protected:
    void Start() { ASSERT_TRUE(recorder.Start()) << recorder.output(); }
    void TearDown() override { EXPECT_EQ(recorder.Stop(), 0) << recorder.output(); }

    // The passport of a backup that the console orders for another PC. The recorder calls that PC
    // at a fixed port. So each test process gives the PC another address, because several may run
    // at the same time.
    Bytes OrderedPassport(Peer& console) {
        Callee backup_console(kElsewhere + 0x7F000000, 12001);
        console.Ask(302, Bytes().u32(kElsewhere + 0x7F000000).u32(0).add(Bytes(80)));
        return backup_console.Accept().WaitFor(kNotice + 1300).value().body.part(0, 16);
    }
    uint32_t Open(uint32_t kind, const Bytes& passport, int from) {
        return Peer(recorder.port(), from).OpenMedia(kind, passport);
    }
    Peer Watching(const Peer& console, int from) {
        Peer media = recorder.OpenMedia(console, kLive, from);
        media.AskMedia(0x10003, range(1));
        EXPECT_TRUE(media.NextStreamed());
        return media;
    }

    const int kElsewhere = 0x410000 + getpid();
    ServedRecorder recorder;
};

std::u16string told_password(Peer& console) {
    const Bytes change = console.WaitFor(kNotice + 1205).value().body;
    Bytes plain(16);
    plain.resize(Cipher().Decrypt(0x2000, &change[12 + change.get<uint32_t>(4)], 16, plain.data(),
                                  nullptr, 0));
    return {reinterpret_cast<const char16_t*>(plain.data()), plain.size() / 2};
}

TEST_F(Invited, ANewPasswordPutsOutAThiefOfTheOldOneAndIsNotToldToHim) {
    constexpr int kThief = 3;
    recorder.AddUser(u"other", {34});
    Start();
    Peer owner = recorder.LogIn(), here = recorder.LogIn(kOwner, kLocal),
         thief = recorder.LogIn(kOwner, kThief), other = recorder.LogIn(u"other", 4);
    Peer owners = Watching(owner, kRemote), stolen = Watching(thief, kThief),
         others = Watching(other, 4);
    const Bytes ordered = OrderedPassport(thief);
    Peer copying(recorder.port(), kElsewhere);
    ASSERT_EQ(copying.OpenMedia(kBackup, ordered), 0u);
    SetServerLoginUser(kOwner.c_str(), kPassword.c_str());

    change_user(owner, kOwner, [](ZNUSER& user) { user.password[3] = 0; });

    while (const auto heard = thief.Receive()) EXPECT_NE(heard->code, kNotice + 1205);
    for (Peer* const peer : {&thief, &stolen, &copying}) EXPECT_TRUE(peer->IsDropped());
    EXPECT_EQ(Open(kLive, thief.passport, kThief), 2u);
    EXPECT_EQ(Open(kBackup, ordered, kElsewhere), 2u);
    EXPECT_EQ(Peer(recorder.port(), kThief).LogIn(kOwner, kPassword), 4u);

    EXPECT_EQ(told_password(owner), u"let");
    EXPECT_EQ(told_password(here), u"let");
    char16_t user[kLoginTextSize], password[kLoginTextSize];
    GetServerLoginUser(user, password);
    EXPECT_EQ(password, std::u16string(u"let"));
    SetServerLoginUser(shared_keys().guest_login.c_str(), u"");
    for (Peer* const watching : {&owners, &others}) EXPECT_TRUE(watching->NextStreamed());
    EXPECT_EQ(Open(kBackup, OrderedPassport(owner), kElsewhere), 0u);
    EXPECT_EQ(other.Ask(101).result, 0u);

    ASSERT_EQ(recorder.Stop(), 0);
    Start();
    EXPECT_EQ(Peer(recorder.port(), kRemote).LogIn(kOwner, u"let"), 0u);
}

// The users who are put out here send nothing after the change, because a request would make the
// recorder look up their rights anyway.
TEST_F(Invited, ARightThatIsTakenAwayEndsWhatItHadOpened) {
    recorder.AddUser(u"guard", {34}, 0b1);
    recorder.AddUser(u"clerk", {34}, 0b1);
    recorder.AddUser(u"visitor", {34}, 0b1);
    recorder.AddUser(u"installer", {34, 102});
    Start();
    Peer owner = recorder.LogIn(), guard = recorder.LogIn(u"guard"),
         clerk = recorder.LogIn(u"clerk"), web(recorder.port(), kRemote);
    const Packet answer = web.Ask(0, login_body(u"visitor", kPassword, {.application = 16}));
    ASSERT_EQ(answer.result, 0u);
    web.passport = answer.body.part(0, 16);
    Peer guards = Watching(guard, kRemote), clerks = Watching(clerk, kRemote),
         webs = Watching(web, kRemote);

    change_user(owner, u"guard", [](ZNUSER& user) { user.usable_from = user.usable_until = 1; });
    EXPECT_TRUE(guards.IsDropped());
    EXPECT_TRUE(guard.IsDropped());

    // The installer has made a camera's picture black. It would be recorded so as long as he stays
    // connected.
    Peer installer = recorder.LogIn(u"installer");
    EXPECT_EQ(installer.Ask(452, Bytes().u32(0).u32(1).u8(0)).result, 0u);
    change_user(owner, u"installer",
                [](ZNUSER& user) { Bitmask256::FromStruct(user.rights).SetBit(102, 0); });
    EXPECT_TRUE(installer.IsDropped());

    auto network = record_of<cfgSET_NETINFO>(owner);
    network.bAllowWebDVR = 0;
    EXPECT_EQ(save_record(owner, network), 0u);
    EXPECT_TRUE(webs.IsDropped());
    EXPECT_TRUE(web.IsDropped());
    EXPECT_TRUE(clerks.NextStreamed());

    const Bytes ordered = OrderedPassport(owner);
    network.btConType = 0;
    EXPECT_EQ(save_record(owner, network), 0u);
    EXPECT_TRUE(clerks.IsDropped());
    EXPECT_EQ(Open(kBackup, ordered, kElsewhere), 2u);
}

// If the backup were not told, the copy would end like a complete one.
TEST_F(Invited, ABackupThatLosesItsRightOnTheWayIsToldThatItLacksSomething) {
    recorder.AddUser(u"clerk", {52});
    recorder.RecordLong(kFront, 1000, kTick, 20'000);  // more than the sockets hold
    Start();
    Peer owner = recorder.LogIn(), clerk = recorder.LogIn(u"clerk"),
         copy = recorder.OpenMedia(clerk, kBackup);
    copy.AskMedia(0x10003, range(kFrontBit, noon()));
    ASSERT_TRUE(copy.NextStreamed());
    change_user(owner, u"clerk",
                [](ZNUSER& user) { Bitmask256::FromStruct(user.rights).SetBit(180 + kFront, 0); });
    Bytes end;
    do {
        end = copy.WaitFor(kStream).value().body;
    } while (!Streamed::Of(0, end.part(4)).is_marker());
    EXPECT_EQ(end.part(end.size() - 8), Bytes().u32(5).u32(1));
}

// One request can bring the pictures of a whole year. So the recorder must break off its answer
// when the user loses the right to the camera.
TEST_F(Invited, ThumbnailsEndWithTheRightToTheirCamera) {
    constexpr int kPictures = 1000;
    recorder.AddUser(u"clerk", {31});
    recorder.RecordLong(kFront, kPictures, kMinute, 20'000);
    Start();
    Peer owner = recorder.LogIn(), clerk = recorder.LogIn(u"clerk"),
         search = recorder.OpenMedia(clerk, kPlayback);
    search.Send(
        packet(kMedia, 0x10008,
               Bytes().u64(kFrontBit).u64(noon()).u64(noon() + kPictures * kMinute).u32(1)));
    ASSERT_TRUE(search.NextStreamed());
    change_user(owner, u"clerk",
                [](ZNUSER& user) { Bitmask256::FromStruct(user.rights).SetBit(180 + kFront, 0); });
    int pictures = 0;
    while (!search.NextStreamed().value().is_marker()) ++pictures;
    // Each thumbnail comes with the pictures since its key frame, so all would be 5500 pictures.
    EXPECT_LT(pictures, kPictures * 3);
}

TEST_F(Invited, AnEmergencyMonitorIsCalledAndMayWatchWhileItIsNamed) {
    Callee monitor(0x7F000007, 0);
    const ReservedPort nobody;
    recorder.Change<cfgSET_VLOSS>([](cfgSET_VLOSS& losses) { losses.items[0].bLinkRec = 0b10; });
    recorder.Change<cfgSET_EMG_MONITOR>([&](cfgSET_EMG_MONITOR& monitors) {
        monitors.items = {{.szEmgcAddr = u"127.0.0.7",
                           .uEmgcPort = monitor.port(),
                           .uDwellTime = 5,
                           .btNotiItemType = 0xFF,
                           .cbVloss = 1}};
        monitors.items.push_back(monitors.items[0]);
        monitors.items[1].uEmgcPort = nobody.number();
    });
    recorder.AddUser(u"nosy", {}, 0);
    recorder.ShowClip();
    Start();
    // This user calls from the monitor's address, as from behind the same router.
    Peer nosy = recorder.LogIn(u"nosy", 7);
    EXPECT_EQ(nosy.Ask(103, Bytes().u64(0x200).u32(0)).result, 0u);
    recorder.LoseClip();
    const std::optional<Packet> notice = monitor.Accept().WaitFor(kNotice + 1551);
    ASSERT_TRUE(notice);
    EXPECT_EQ(notice->body.part(0, 8), Bytes().u32(32).u32(0));
    EXPECT_EQ(notice->body.part(36), Bytes().u16(recorder.port()));
    EXPECT_TRUE(recorder.WaitForOutput("emergency monitor 127.0.0.7 could not be called"));
    nosy.Ask(101);
    EXPECT_TRUE(nosy.unasked.empty());

    const Bytes passport = notice->body.part(20, 16);
    EXPECT_EQ(Open(kLive, passport, 8), 2u) << "it went elsewhere";
    Peer media(recorder.port(), 7);
    EXPECT_EQ(media.OpenMedia(2, passport), 2u);
    ASSERT_EQ(media.OpenMedia(kLive, passport), 0u);
    media.AskMedia(0x10003, range(1));
    constexpr int kVideoLoss = 5;
    EXPECT_TRUE(eventually([&] { return media.NextStreamed().value().feature == kVideoLoss; }));

    Peer owner = recorder.LogIn();
    EXPECT_EQ(save_record(owner, cfgSET_EMG_MONITOR()), 0u);
    EXPECT_TRUE(media.IsDropped());
    EXPECT_EQ(Open(kLive, passport, 7), 2u);
}

// A program that is connected need not be called, when its user sees all that the monitor is shown.
TEST_F(Invited, AConnectedMonitorGetsTheNoticeWithItsOwnPassport) {
    recorder.Change<cfgSET_VLOSS>([](cfgSET_VLOSS& losses) { losses.items[0].bLinkRec = 0b10; });
    recorder.Change<cfgSET_EMG_MONITOR>([&](cfgSET_EMG_MONITOR& monitors) {
        monitors.items = {
            {.szEmgcAddr = u"127.0.0.7", .uEmgcPort = 9, .btNotiItemType = 0xFF, .cbVloss = 1}};
    });
    recorder.AddUser(u"monitor", {34});
    recorder.ShowClip();
    Start();
    Peer monitor = recorder.LogIn(u"monitor", 7);
    monitor.Ask(103, Bytes().u64(0x200).u32(0));
    recorder.LoseClip();
    EXPECT_EQ(monitor.WaitFor(kNotice + 1551).value().body.part(20, 16), monitor.passport);
}

}  // namespace
}  // namespace zntest
