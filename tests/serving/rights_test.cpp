// What users on other PCs can do with the rights that they have, and what they can't.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <set>

#include "common/ciphers/shared_keys.h"
#include "config/records/cameras.h"
#include "config/records/network.h"
#include "config/records/schedules.h"
#include "config/records/system.h"
#include "platform/text/format.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;
using Numbers = std::vector<int>;

// A test prepares users, settings and recordings on `recorder` first and then calls Start()
// itself, so each test decides what the recorder finds when it begins.
class Rights : public testing::Test {
 protected:
    void Start() { ASSERT_TRUE(recorder.Start()) << recorder.output(); }
    // Runs after each test of this fixture, so a recorder that ends with another exit code than 0
    // fails a test whose answers were all right.
    void TearDown() override { EXPECT_EQ(recorder.Stop(), 0) << recorder.output(); }

    ServedRecorder recorder;
};

// A number that has no rule at all differs from a rule without rights: rule_for() gives null for
// the first, and each table's user decides what that means, while allows() lets everybody through
// for the second.
struct Rule {
    Numbers what;
    Numbers rights;  // any one of them is enough; if there are none, a login is enough
};

bool has(const Numbers& numbers, int number) { return std::ranges::count(numbers, number); }

// The first rule that lists `what` wins, so a number must stand in only one rule of a table. The
// pointer goes into `rules`, which must outlive it; the tables here are constants that do.
const Rule* rule_for(const std::vector<Rule>& rules, int what) {
    const auto rule = std::ranges::find_if(rules, [&](const Rule& r) { return has(r.what, what); });
    return rule == rules.end() ? nullptr : &*rule;
}

bool allows(const Rule& rule, int right) { return rule.rights.empty() || has(rule.rights, right); }

// Each of these becomes a user who has that right alone. A right that is missing here is never
// tried by the tests that walk through this list, even if a table below names it.
const Numbers kAllRights = {1,   11,  12,  31,  32,  33,  34,  35,  36,  51,  52,  53,
                            102, 104, 105, 112, 121, 122, 131, 135, 136, 137, 141, 151,
                            154, 155, 156, 157, 161, 162, 165, 166, 172, 178, 179};

// Keyed by request code. A code below 1000 that has no rule is expected to stay without any
// answer, so a new request needs an entry here.
const std::vector<Rule> kRequests = {
    {{2, 100, 101, 102, 103, 105, 106, 107, 109, 112, 114, 200, 201, 202, 253, 254, 350, 401, 402},
     {}},
    {{250, 251, 252, 258, 304}, {31, 36, 51, 52, 141, 178}},
    {{500, 501}, {51}},
    {{257}, {33}},
    {{50, 115}, {32}},
    {{116, 117, 118, 119, 121, 450, 451}, {34, 51, 178}},
    {{452}, {102}},
    {{104}, {166}},
    {{108}, {11, 166}},
    {{110, 111}, {165}},
    {{255}, {12, 162, 172}},
    {{256}, {12}},
    {{300, 301}, {36, 52, 141}},
    {{302, 303}, {36, 52}},
    {{351, 352}, {161}},
    {{400}, {178}},  // for record type 0, which harmless_body() asks for; others are in kLoading
};

// Keyed by record type. A type without a rule can be loaded only with right 178, such as type 7. A
// rule replaces that default: type 19 opens for 137 and not for 178.
const std::vector<Rule> kLoading = {
    {{1, 2, 3, 4, 5, 6, 22, 25, 30, 34, 37, 38, 39, 40}, {}}, {{19, 20, 21}, {137}}, {{31}, {154}}};

// Keyed by record type. Every type from 1 to 40 needs a rule, because the test dereferences the
// result of rule_for() for this table without a check.
const std::vector<Rule> kSaving = {{{1, 2, 3}, {102}},
                                   {{4}, {104}},
                                   {{5, 6}, {105}},
                                   {{16}, {102, 105}},
                                   {{7}, {112}},
                                   {{8, 9}, {121}},
                                   {{10, 11}, {122}},
                                   {{14, 15}, {131}},
                                   {{17}, {136}},
                                   {{18}, {135}},
                                   {{19, 20, 21}, {137}},
                                   {{22}, {151, 162}},
                                   {{23}, {156}},
                                   {{24}, {157}},
                                   {{25}, {141}},
                                   {{39}, {32, 102}},
                                   {{26, 29, 30, 12, 13, 33}, {166}},
                                   {{27, 28, 38}, {165}},
                                   {{31}, {154}},
                                   {{32}, {155}},
                                   {{34, 35}, {172}},
                                   {{36}, {162}},
                                   {{37}, {161}},
                                   {{40}, {179}}};

// Keyed by the kind of media session. Kinds 0 and 5, which the test also tries, have no rule and
// must be refused to everybody.
const std::vector<Rule> kSessions = {
    {{1}, {34, 178}}, {{2}, {31, 51}}, {{3}, {36, 52, 141}}, {{4}, {51}}};

// For most requests a body of zeros does no harm. But 110 could set the clock, so it gets a mode
// that doesn't exist. 302 makes the recorder call the address that it names, so it names one of
// this machine.
Bytes harmless_body(int code) {
    if (code == 110) return Bytes().u64(0).u16(2);
    // As a number, 0x7F00FFFE has the bytes 127, 0, 255 and 254 from the top, an address in the
    // loopback network.
    return Bytes().u32(code == 302 ? 0x7F00FFFE : 0).add(Bytes(4000));
}

// Sends all codes over one connection, so requests and answers must stay in step. It returns void
// because ASSERT_EQ needs that, and the caller wraps it in ASSERT_NO_FATAL_FAILURE to stop as
// well.
void try_requests(Peer& user, int right) {
    for (int code = 1; code < 1000; ++code) {
        const Rule* const rule = rule_for(kRequests, code);
        // `rule` may be dereferenced before the null check below only because 108, 500 and 501 all
        // have a rule in kRequests.
        if (code == 108 && allows(*rule, right)) continue;  // it would restart the recorder
        // Without tills, those who may ask for receipts get no answer.
        if ((code == 500 || code == 501) && allows(*rule, right)) continue;
        if (!rule) {
            // The recorder must not answer this. The next Ask would take such an answer for its
            // own.
            user.Send(packet(kControl, code, Bytes(100)));
            continue;
        }
        const Packet answer = user.Ask(code, harmless_body(code));
        // Also catches an answer to an unlisted code that was sent just before: it would arrive
        // here with the wrong number. The check is fatal because all later answers would be
        // shifted too.
        ASSERT_EQ(answer.code, kAnswer + code);
        // Only result 2 means that the right was missing. A body of zeros may fail in other ways,
        // and such a result still shows that the user got past the check.
        EXPECT_EQ(answer.result != 2, allows(*rule, right)) << "request " << code;
    }
    // Request 103 itself is open to each login, but bit 0x1000 in its body needs right 166.
    EXPECT_EQ(user.Ask(103, Bytes().u64(0x1000).u32(1)).result, right == 166 ? 0u : 2u);
}

TEST_F(Rights, EachOpensItsRequestsAndNoOthers) {
    // Users are named after their right, so the user with right 34 logs in as "34".
    for (const int right : kAllRights) recorder.AddUser(platform::format(u"%d", right), {right});
    Start();
    Peer owner = recorder.LogIn();
    for (const int right : kAllRights) {
        SCOPED_TRACE(testing::Message() << "right " << right);
        Peer user = recorder.LogIn(platform::format(u"%d", right));
        ASSERT_NO_FATAL_FAILURE(try_requests(user, right));
        for (int type = 1; type <= 40; ++type) {
            const Rule* const loading = rule_for(kLoading, type);
            EXPECT_EQ(user.Ask(400, Bytes().u32(type)).result,
                      (loading ? allows(*loading, right) : right == 178) ? 0u : 2u)
                << "loading " << type;
            // The owner's answer to request 400 already has the form that 401 takes, so the user
            // sends back the record just as it stands. Nothing is changed, and a refusal can only
            // come from the rights. Request 401 is open to each login; the check by type refuses
            // with 10 instead of 2.
            EXPECT_EQ(user.Ask(401, owner.Ask(400, Bytes().u32(type)).body).result,
                      allows(*rule_for(kSaving, type), right) ? 0u : 10u)
                << "saving " << type;
        }
        for (int kind = 0; kind <= 5; ++kind) {
            const Rule* const session = rule_for(kSessions, kind);
            // Every attempt gets a new connection and shows the passport of the user's control
            // connection, whose rights then decide.
            EXPECT_EQ(Peer(recorder.port(), kRemote).OpenMedia(kind, user.passport),
                      session && allows(*session, right) ? 0u : 2u)
                << "session " << kind;
        }
    }
}

TEST_F(Rights, PasswordsInRecordsAreForThoseWhoMaySaveThem) {
    recorder.Change<cfgSET_CAMERA>(
        [](cfgSET_CAMERA& cameras) { cameras.items[9].ipcameras = {{.szIpCamPw = u"sesame"}}; });
    recorder.Change<cfgSET_NETINFO>([](auto& network) { network.szConnPwd = u"sesame"; });
    // Right 162 is enough to save type 22, but as the steps below show, it covers only a part of
    // that record.
    recorder.AddUser(u"namer", {162});
    Start();
    Peer owner = recorder.LogIn(), namer = recorder.LogIn(u"namer");
    // Each login may load both types, so the password has to be left out of the answer instead of
    // the load being refused.
    for (const int type : {1, 22}) {
        EXPECT_TRUE(owner.Ask(400, Bytes().u32(type)).body.holds(u"sesame"));
        EXPECT_FALSE(namer.Ask(400, Bytes().u32(type)).body.holds(u"sesame"));
    }
    cfgSET_NETINFO expected = record_of<cfgSET_NETINFO>(owner),
                   sent = record_of<cfgSET_NETINFO>(namer);
    // `sent` differs from the stored record in three ways: the new name, the changed btConType and
    // the password that the namer never received. The save succeeds, yet only the name may be
    // taken over, so `expected` differs from the old record in the name alone.
    expected.szSysName = sent.szSysName = u"Bakery";
    sent.btConType = 0;
    EXPECT_EQ(save_record(namer, sent), 0u);
    EXPECT_EQ(record_of<cfgSET_NETINFO>(owner), expected);
    // Four characters of two bytes make the size of 8. Text that isn't this record is refused,
    // even from a user who may save the type.
    EXPECT_EQ(namer.Ask(401, Bytes().u32(22).u32(8).text(u"<a/>", 4)).result, 10u);
    EXPECT_TRUE(namer.Ask(100).body.holds(u"Bakery"));
}

TEST_F(Rights, APassportOpensItsSessionAndFollowsItsConnection) {
    recorder.RecordEarlierDays();
    Start();
    // Optional so that reset() can close this connection while the media sessions opened with its
    // passport still exist.
    std::optional<Peer> console = recorder.LogIn();
    Peer player = recorder.OpenMedia(*console, 2), live = recorder.OpenMedia(*console, 1);
    // The two kinds of connection don't mix: a media session can't ask control requests, and a
    // control connection can't ask media ones.
    EXPECT_EQ(player.Ask(101).result, 2u);
    EXPECT_EQ(console->AskMedia(0x10000).result, 2u);

    // Request 2 changes the user of an open connection. The passport stays the same, so the
    // sessions that were opened with it must follow.
    const auto become = [&](const std::u16string& user) {
        return console->Ask(2, Bytes().text(user, 100).u8(1)).result;
    };
    // Tells whether a search at noon gives a picture. Blocks left from earlier requests are
    // cleared first, since one of them could pass for the result. If a marker comes first, nothing
    // was found.
    const auto finds = [](Peer& media) {
        media.unasked.clear();
        media.AskMedia(0x10006, range(kFrontBit, noon()).u32(0));
        return !media.NextStreamed().value().is_marker();
    };
    EXPECT_TRUE(finds(player));
    // A live session, kind 1, finds no recordings even while its user may play them in a session
    // of kind 2.
    EXPECT_FALSE(finds(live));
    // From another PC the change to admin fails with 3. Below, the same request succeeds over a
    // local login, where 3 is left for a name that doesn't exist.
    EXPECT_EQ(become(u"admin"), 3u);
    EXPECT_EQ(become(shared_keys().guest_login), 0u);
    EXPECT_EQ(console->Ask(351, Bytes().u32(2)).result, 2u);
    EXPECT_FALSE(finds(player));
    EXPECT_EQ(become(kOwner), 0u);
    EXPECT_TRUE(finds(player));
    // One byte and the 32 bytes of the rights mask make 33.
    EXPECT_EQ(recorder.LogIn(kOwner, kLocal).Ask(2, Bytes().text(u"admin", 100).u8(1)).body.size(),
              33u);
    EXPECT_EQ(recorder.LogIn(kOwner, kLocal).Ask(2, Bytes().text(u"nobody", 100).u8(1)).result, 3u);

    // Copied now, because `console` is gone when the passport is tried again.
    const Bytes passport = console->passport;
    // Makes the live session busy while the player stays idle, so that both cases of being dropped
    // are covered.
    live.AskMedia(0x10003, range(1));
    console.reset();
    EXPECT_TRUE(live.IsDropped());
    EXPECT_TRUE(player.IsDropped());  // though it is idle
    Peer late(recorder.port(), kRemote);
    // A passport is worth nothing once its control connection has closed.
    EXPECT_EQ(late.OpenMedia(1, passport), 2u);
    EXPECT_EQ(late.AskMedia(0x10000).result, 2u);
}

// The guest may watch every camera, and anybody may become the guest.
TEST_F(Rights, NobodyGainsARightByBecomingTheGuest) {
    recorder.AddUser(u"clerk", {52});
    recorder.AddUser(u"guard", {34, 51}, 0b1);
    Start();
    const Bytes to_guest = Bytes().text(shared_keys().guest_login, 100).u8(1);
    Peer clerk = recorder.LogIn(u"clerk"), guard = recorder.LogIn(u"guard");
    EXPECT_EQ(clerk.Ask(2, to_guest).result, 0u);
    // Kind 1 needs 34 or 178. The clerk had neither before, and the guest's own right to watch
    // must not be added.
    EXPECT_EQ(Peer(recorder.port(), kRemote).OpenMedia(1, clerk.passport), 2u);
    EXPECT_EQ(clerk.Ask(103, Bytes().u64(0x1000).u32(1)).result, 2u);

    Bitmask256 left(0);
    // The guard keeps only what the guest has as well: 34, and 180, which stands for camera 0 from
    // his mask 0b1. His right 51 is lost.
    for (const int right : {34, 180}) left.SetBit(right, 1);
    EXPECT_EQ(guard.Ask(2, to_guest).body, Bytes().u8(1).add(&left, 32));
    recorder.OpenMedia(guard, 1);
}

TEST_F(Rights, NobodySavesAListThatLocksTheOwnerOut) {
    Start();
    Peer owner = recorder.LogIn();
    // The first 8 bytes of the answer come before the list itself. File 2 holds the users and file
    // 1 the groups.
    const Bytes users = owner.Ask(351, Bytes().u32(2)).body.part(8),
                groups = owner.Ask(351, Bytes().u32(1)).body.part(8);
    // Each edit alone must be refused. Even a single hour without access, such as hours[30], is
    // too much.
    const std::function<void(ZNUSER&)> edits[] = {
        [](ZNUSER& admin) { admin.enabled = 0; },
        [](ZNUSER& admin) { admin.rights = Bitmask256(0); },
        [](ZNUSER& admin) { admin.hours[30] = 0; },
        [](ZNUSER& admin) { admin.password_validity = 1; },
        [](ZNUSER& admin) { admin.usable_from = admin.usable_until = 1; },
    };
    for (const auto& edit : edits) EXPECT_NE(try_to_change_user(owner, u"admin", edit), 0u);
    const auto save = [&](int file, const Bytes& list) {
        return owner.Ask(352, Bytes().u32(file).u32(list.size()).u32(0).add(list)).result;
    };
    // Leaves out the first stored group.
    EXPECT_NE(save(1, groups.part(Group::kStoredSize)), 0u) << "without Administrators";
    EXPECT_NE(save(2, users.part(0, users.size() - 1)), 0u) << "a list that was cut";
    // Refused lists must have left both files as they were. The last save sends the same groups in
    // full, which shows that the refusals came from the contents and not from the form of the
    // request.
    EXPECT_EQ(owner.Ask(351, Bytes().u32(2)).body.part(8), users);
    EXPECT_EQ(owner.Ask(351, Bytes().u32(1)).body.part(8), groups);
    EXPECT_EQ(save(1, groups), 0u);
}

TEST_F(Rights, AnotherPcChoosesALogFolderOnlyOnTheRecordersDrives) {
    // Makes the folder C:\zorvane\pages a link to C:\cams\web, as if a part of the suite were
    // installed there.
    std::filesystem::create_directories(recorder.root() + "/c/cams/web");
    const std::string link = recorder.root() + "/c/zorvane/pages";
    // The link can't be created while something else has its name.
    std::filesystem::remove(link);
    std::filesystem::create_directory_symlink(recorder.root() + "/c/cams/web", link);
    Start();
    Peer owner = recorder.LogIn();
    cfgSET_LOG log = record_of<cfgSET_LOG>(owner);
    // The path counts as it is resolved, without regard to case or the kind of slash:
    // c:/Logs/../ZORVANE is C:\zorvane and refused, while C:\..\Logs can't leave the drive's root
    // and is C:\Logs. C:\cams\web is refused because the link leads there, but its parent is
    // allowed. C:\cams must stay last, since the search below expects it in the stored record.
    const std::pair<const char16_t*, bool> folders[] = {
        {u"Z:\\tmp", false},          {u"z:/tmp", false},
        {u"C:\\..\\Logs", true},      {u"D:\\Logs", true},
        {u"C:\\zorvane\\web", false}, {u"c:/Logs/../ZORVANE", false},
        {u"C:\\cams\\web", false},    {u"C:\\CAMS\\web\\logs", false},
        {u"C:\\cams", true}};
    for (const auto& [folder, allowed] : folders) {
        log.szPath = folder;
        EXPECT_EQ(save_record(owner, log) == 0, allowed) << platform::format("%s", folder);
    }

    // `image` is a settings record as text. When an attribute stands there twice, the recorder
    // stores the last value, so it must check that one.
    const Bytes first = Bytes().text(uR"( szPath="C:\cams")", 17);
    // The refused folder must come first. Once D:\Logs is stored, the record no longer holds the
    // text in `first` that the next round would look for.
    const std::pair<Bytes, uint32_t> results[] = {
        {Bytes().text(uR"( szPath="C:\zorvane\web")", 24), 10},
        {Bytes().text(uR"( szPath="D:\Logs")", 17), 0}};
    for (const auto& [second, result] : results) {
        Bytes image = owner.Ask(400, Bytes().u32(26)).body.part(8);
        // The end of the match is the place right behind the first szPath, so the second one
        // follows it in the same element.
        const auto place = std::ranges::search(image, first).end();
        image.insert(place, second.begin(), second.end());
        EXPECT_EQ(owner.Ask(401, Bytes().u32(26).u32(image.size()).add(image)).result, result);
    }
}

// The backup console runs the schedule with the rights of its PC's owner, so the recorder checks
// who saves an entry.
TEST_F(Rights, AScheduleCopiesForAnotherPcOnlyWhatItsUserCouldCopyHimself) {
    recorder.AddUser(u"clerk", {141}, 0b11);
    recorder.AddBackupDrive();
    Start();
    Peer owner = recorder.LogIn(), clerk = recorder.LogIn(u"clerk");
    cfgSET_BACKSCHD schedule;
    // Puts the clerk's entry second and leaves the first as it is, so each save also carries the
    // entry that the owner made.
    const auto result_for = [&](const char16_t* path, uint64_t cameras) {
        schedule.items.resize(2);
        schedule.items[1] = {.uMediaType = 4, .szMediaPath = path, .cbCtgItem = cameras};
        return save_record(clerk, schedule);
    };
    // The clerk may schedule copies, but neither this folder nor all cameras, since his mask 0b11
    // has only cameras 0 and 1. The owner can save the same entry at the recorder itself.
    schedule.items = {{.uMediaType = 4, .szMediaPath = u"D:\\mine", .cbCtgItem = kEveryCamera}};
    EXPECT_EQ(save_record(clerk, schedule), 10u);
    Peer here = recorder.LogIn(kOwner, kLocal);
    EXPECT_EQ(save_record(here, schedule), 0u);

    EXPECT_EQ(result_for(u"E:\\copies", 0b11), 0u) << "beside an entry that was there";
    // Bit 2 asks for a camera that the clerk may not see.
    EXPECT_EQ(result_for(u"E:\\copies", 0b111), 10u);
    // Camera 0 is allowed to him, so here the path alone is the reason for each refusal.
    for (const char16_t* const unfit :
         {u"C:\\copies", u"D:\\mine", u"C:\\zorvane\\web", u"Z:\\tmp", u"web", u""})
        EXPECT_EQ(result_for(unfit, 0b1), 10u) << platform::format("%s", unfit);
    // Drops the clerk's own entry and changes the start of the owner's. A changed entry counts as
    // the clerk's, and then he would need the rights to all that it copies.
    schedule.items.resize(1);
    schedule.items[0].utStartTime = noon();
    EXPECT_EQ(save_record(clerk, schedule), 10u) << "a changed entry of somebody else";
}

// Requests that no console sends, from users who have one right each, and no camera.
TEST_F(Rights, NoneIsEnoughToCopyOrPublishWhatItsUserMayNotSee) {
    for (const int right : kAllRights) recorder.AddUser(platform::format(u"%d", right), {right}, 0);
    recorder.AddBackupDrive();
    Start();
    cfgSET_LOG log;
    log.szPath = u"C:\\zorvane\\web";
    cfgSET_BACKSCHD copy, page;
    copy.items = {{.uMediaType = 4, .szMediaPath = u"E:\\copies", .cbCtgItem = kEveryCamera}};
    page.items = {{.uMediaType = 4, .szMediaPath = u"C:\\zorvane\\web"}};
    cfgSET_EMG_MONITOR monitors;
    monitors.items = {{.szItemName = u"Mine", .szEmgcAddr = u"127.0.0.3", .uEmgcPort = 9}};
    // The texts have fixed widths, so a wrong width would shift every field behind it. The order
    // asks for all cameras and names a folder on the backup drive.
    Bytes order = Bytes().text(u"shop", 200).text(u"127.0.0.3", 256).u32(9).text(u"", 200);
    order.text(u"E:\\copies", 1024).u64(kEveryCamera).add(Bytes(48)).u64(noon()).u64(noon() + 1);
    order.text(u"", 1);
    for (const int right : kAllRights) {
        SCOPED_TRACE(testing::Message() << "right " << right);
        Peer user = recorder.LogIn(platform::format(u"%d", right));
        // Most users fail because they lack the right to save the type. For the one who has it,
        // the folder, the cameras or the address must be the reason, with the same result 10.
        EXPECT_EQ(save_record(user, log), 10u);
        EXPECT_EQ(save_record(user, copy), 10u);
        EXPECT_EQ(save_record(user, page), 10u);
        EXPECT_EQ(save_record(user, monitors), 10u);
        // Only 36 and 52 open request 303, so the users fail at different checks and the test
        // doesn't ask for one certain result.
        EXPECT_NE(user.Ask(303, order).result, 0u);
    }
}

// The recorder shows live pictures to every emergency monitor that it calls.
TEST_F(Rights, AnEmergencyMonitorIsChosenByThoseWhoSeeAllThatItShows) {
    // Both have the same rights and differ only in their cameras, of which the porter has none.
    recorder.AddUser(u"porter", {34, 156}, 0b0);
    recorder.AddUser(u"guard", {34, 156});
    Start();
    constexpr std::pair<const char16_t*, uint32_t> kResults[] = {{u"porter", 10}, {u"guard", 0}};
    for (const auto& [user, result] : kResults) {
        Peer console = recorder.LogIn(user);
        cfgSET_EMG_MONITOR monitors;
        monitors.items = {{.szItemName = u"Mine", .szEmgcAddr = u"127.0.0.3", .uEmgcPort = 9}};
        EXPECT_EQ(save_record(console, monitors), result) << platform::format("%s", user);
    }
}

TEST_F(Rights, WhoeverSetsUpMailsHearsOfNoCameraThatHeMayNotSee) {
    recorder.AddUser(u"clerk", {137}, 0b11);
    recorder.AddUser(u"guard", {137});
    Start();
    Peer owner = recorder.LogIn(), clerk = recorder.LogIn(u"clerk"),
         guard = recorder.LogIn(u"guard");
    // The owner's mail about camera 2, which the clerk with his mask 0b11 may not see. It reaches
    // a group through its name in brackets and a person through his name.
    const cfgSET_EMAIL_ITEM night{.szListName = u"Night",
                                  .szRecvIds = u"[Staff]",
                                  .szCCIds = u"Ben",
                                  .btNotiItemType = 1,
                                  .cbVloss = 0b100};
    cfgSET_EMAIL mails;
    cfgSET_EMAIL_GROUPLIST groups;
    cfgSET_EMAIL_USERLIST people;
    mails.items = {night};
    groups.items = {{.uId = 1, .szName = u"Staff", .members = {{u"Ann", u"ann@shop.example"}}}};
    people.items = {{u"Ben", u"ben@shop.example"}};
    EXPECT_EQ(save_record(owner, mails), 0u);
    EXPECT_EQ(save_record(owner, groups), 0u);
    EXPECT_EQ(save_record(owner, people), 0u);

    // A save replaces the whole list, so a user sends the entries of others along with his own.
    const auto result_for = [](Peer& user, std::initializer_list<cfgSET_EMAIL_ITEM> entries) {
        cfgSET_EMAIL sent;
        sent.items = entries;
        return save_record(user, sent);
    };
    const cfgSET_EMAIL_ITEM emergencies{.szListName = u"Mine"};
    // `seen` stays within cameras 0 and 1, and `unseen` adds camera 3. `taken_over` is the owner's
    // mail with its receiver replaced by the clerk's address.
    cfgSET_EMAIL_ITEM seen{.szListName = u"Mine", .btNotiItemType = 1, .cbMotion = 0b11},
        unseen = seen, taken_over = night;
    unseen.cbMotion = 0b1011;
    taken_over.szRecvIds = u"clerk@home.example";
    for (const auto& entry : {emergencies, unseen, taken_over})
        EXPECT_EQ(result_for(clerk, {night, entry}), 10u);
    EXPECT_EQ(result_for(clerk, {taken_over}), 10u);
    // The owner's entry may stand in the clerk's list as long as it is unchanged, though it is
    // about camera 2.
    EXPECT_EQ(result_for(clerk, {night, seen}), 0u);
    // The entry that was refused to the clerk is allowed to the guard, whose cameras aren't
    // limited to two.
    EXPECT_EQ(result_for(guard, {night, emergencies}), 0u);

    groups.items.push_back(
        {.uId = 2, .szName = u"Mine", .members = {{u"I", u"clerk@home.example"}}});
    people.items.push_back({u"I", u"clerk@home.example"});
    EXPECT_EQ(save_record(clerk, groups), 0u);
    EXPECT_EQ(save_record(clerk, people), 0u);
    // Adding people of his own was allowed. But Staff and Ben receive the owner's mail, so a new
    // member or another address there would bring the clerk news of camera 2 without any change to
    // the mail itself.
    groups.items[0].members.push_back({u"I", u"clerk@home.example"});
    people.items[0].szAddr = u"clerk@home.example";
    EXPECT_EQ(save_record(clerk, groups), 10u);
    EXPECT_EQ(save_record(clerk, people), 10u);
}

TEST_F(Rights, AUserWhoIsDisabledOrDeletedIsPutOut) {
    for (const char16_t* const name : {u"off", u"gone", u"stays"}) recorder.AddUser(name, {34, 51});
    Start();
    Peer owner = recorder.LogIn(), off = recorder.LogIn(u"off"), gone = recorder.LogIn(u"gone"),
         stays = recorder.LogIn(u"stays");
    Peer player = recorder.OpenMedia(off, 2);
    // Becoming the guest doesn't cut the tie to the user who logged in: this connection must still
    // close when that user disappears.
    gone.Ask(2, Bytes().text(shared_keys().guest_login, 100).u8(0));
    change_user(owner, u"off", [](ZNUSER& user) { user.enabled = 0; });
    // Renames "gone" to "done", which to the recorder means that the user "gone" was deleted.
    change_user(owner, u"gone", [](ZNUSER& user) { user.name[0] = 'd'; });
    for (Peer* const peer : {&off, &player, &gone}) EXPECT_TRUE(peer->IsDropped());
    // A change to the list must not put out those whom it doesn't concern.
    EXPECT_EQ(stays.Ask(252).result, 0u);
}

TEST(CameraRights, OtherCamerasAndCovertOnesAreLeftOut) {
    ServedRecorder recorder(3);
    recorder.RecordEarlierDays();
    recorder.Change<cfgSET_CAMERA>([](cfgSET_CAMERA& cameras) {
        cameras.items[1].bCovert = cameras.items[kFront].bCovert = 1;
    });
    // The masks of both include the covert camera kFront, but only the detective has 53, which
    // covert cameras need. Of cameras 0, 1 and kFront, the guard is therefore left with camera 0.
    recorder.AddUser(u"guard", {33, 34, 51}, 0b11 | kFrontBit);
    recorder.AddUser(u"detective", {51, 53}, kFrontBit);
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Peer guard = recorder.LogIn(u"guard"), detective = recorder.LogIn(u"detective");

    Peer live = recorder.OpenMedia(guard, 1);
    live.Send(packet(kMedia, 0x1000A, Bytes().u64(kEveryCamera)));
    live.AskMedia(0x10003, range(kEveryCamera));
    // Waits for two blocks of sound and checks the camera of every block on the way, so pictures
    // and sound are both covered. The fatal check on `block` ends the loop if the stream stops.
    for (int sounds = 0; sounds < 2;) {
        const std::optional<Streamed> block = live.NextStreamed();
        ASSERT_TRUE(block);
        ASSERT_EQ(block->camera, 0);
        sounds += block->sound;
    }
    // The guard has 33, which opens this request, so the refusal comes from the camera.
    EXPECT_EQ(guard.Ask(257, Bytes().u32(0).u32(2)).result, 2u);
    // Searches aren't refused for cameras that the user may not see. They answer as if nothing had
    // been recorded.
    EXPECT_EQ(guard.Ask(258, range(kBackBit, earlier(), now())).body, Bytes().u32(0));
    EXPECT_EQ(guard.Ask(250, range(kBackBit | kFrontBit, earlier(), now())).body, Bytes(8));
    EXPECT_GT(detective.Ask(250, range(kFrontBit, earlier(), now())).body.size(), 8u);

    for (Peer* const console : {&guard, &detective}) {
        Peer player = recorder.OpenMedia(*console, 2);
        // Playback succeeds for both, and forbidden cameras are left out silently. For the guard
        // nothing remains, so the marker comes at once.
        EXPECT_EQ(player.AskMedia(0x10003, range(kFrontBit | kBackBit, noon())).result, 0u);
        int pictures = 0;
        for (auto block = player.NextStreamed(); !block->is_marker();
             block = player.NextStreamed()) {
            EXPECT_EQ(block->camera, kFront);
            ++pictures;
        }
        EXPECT_EQ(pictures, console == &guard ? 0 : 120);
    }
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

// A camera mostly begins to record because something moves there, so this news is only for those
// who may see the camera.
TEST(CameraRights, HowACameraIsRecordedIsToldToThoseWhoSeeIt) {
    ServedRecorder recorder(2);
    recorder.AddUser(u"guard", {34}, 0b01);
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Peer owner = recorder.LogIn(), guard = recorder.LogIn(u"guard");
    for (Peer* const user : {&owner, &guard}) user->Ask(103, Bytes().u64(0x1).u32(0));
    // Waits until `user` is told that `camera` is recorded by hand. Returns all cameras that he was
    // told of until then.
    const auto told_until = [](Peer& user, int camera) {
        std::set<int> told;
        // If no further notice comes, WaitFor() ends the loop and the set returned is empty, which
        // fails each check that uses it.
        while (const auto notice = user.WaitFor(kNotice + 1103)) {
            told.insert(notice->body.get<int>(0));
            if (notice->body.part(0, 5) == Bytes().u32(camera).u8(0x10)) return told;
        }
        return std::set<int>();
    };
    // Camera 1 goes first on purpose. A notice about it that wrongly went to the guard would reach
    // him before the one about camera 0 and show up in his set.
    for (const int camera : {1, 0}) {
        owner.Ask(257, Bytes().u32(0).u32(camera));
        EXPECT_TRUE(told_until(owner, camera).contains(camera));
    }
    EXPECT_EQ(told_until(guard, 0), std::set{0});
    const auto type_told = [](Peer& user, int camera) {
        // After 4 bytes come 12 for each camera, and the type is at byte 4 of those: for camera 1
        // at 4 + 12 + 4 = 20.
        return user.Ask(105).body.get<uint8_t>(4 + 12 * camera + 4);
    };
    EXPECT_EQ(type_told(owner, 1), 0x10);
    EXPECT_EQ(type_told(guard, 0), 0x10);
    EXPECT_EQ(type_told(guard, 1), 0);
    // The button "Record" of each console follows this bit.
    const auto is_recorded_by_hand = [](Peer& user, int camera) {
        return (user.Ask(105).body.get<uint32_t>(4 + 12 * camera + 8) & 0x100) != 0;
    };
    EXPECT_TRUE(is_recorded_by_hand(owner, 1));
    EXPECT_FALSE(is_recorded_by_hand(guard, 1));

    // Right 181 stands for camera 1, as 180 does for camera 0. That camera is already being
    // recorded, so the guard must be told because of his new right, without a new start.
    change_user(owner, u"guard",
                [](ZNUSER& user) { Bitmask256::FromStruct(user.rights).SetBit(181, 1); });
    EXPECT_TRUE(told_until(guard, 1).contains(1));
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

}  // namespace
}  // namespace zntest
