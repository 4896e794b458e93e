/*
 * Checks packet bodies byte for byte against bytes written by hand. samples() pairs values with
 * their expected bytes, and hides the type of each body behind a function that reads bytes and
 * writes the result again. Three tests run through that list: with whole and overlong bytes, with
 * bytes cut short, and with damaged ones. The tests after them cover texts that are too long or
 * have no end, packet headers, the order of versions, and enciphered names and passwords. An entry
 * in samples() is enough to put a body through the first three.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <functional>
#include <random>

#include "services/packets/account_bodies.h"
#include "services/packets/device_bodies.h"
#include "services/packets/log_query.h"
#include "services/packets/notification_bodies.h"
#include "services/packets/store_health.h"

namespace zn {
namespace {

// Bytes by hand, so that no test trusts the code that it tests.
struct Wire : PacketBytes {
    // Puts the lowest byte first, whatever the machine's own order: number(0x0190, 2) adds 0x90,
    // then 0x01.
    Wire& number(uint64_t value, int size) {
        for (int i = 0; i < size; ++i) push_back(value >> 8 * i);
        return *this;
    }
    Wire& u16(uint16_t value) { return number(value, 2); }
    Wire& u32(uint32_t value) { return number(value, 4); }
    Wire& u64(uint64_t value) { return number(value, 8); }
    Wire& zeros(size_t count) { return resize(size() + count), *this; }
    // With `units`, fills a fixed field of that many 16-bit units; without, adds one ending zero.
    // text(u"ann", 100) gives 6 bytes and 194 zeros. A text must not be longer than its `units`,
    // or the unsigned subtraction wraps round to a huge count.
    Wire& text(std::u16string_view text, size_t units = 0) {
        for (char16_t unit : text) u16(unit);
        return zeros(units ? 2 * (units - text.size()) : 2);
    }
};

struct Sample {
    const char* name;
    PacketBytes written, expected;
    size_t least;  // how many bytes of `expected` are enough for a body
    // Whether the body answers a search in the tills' receipts. Then four more bytes at the end say
    // that the search has failed.
    bool fails_by_length;
    // Gives nullopt when the bytes are refused. Because it writes the body again, the tests
    // compare bytes, and bodies need no comparison of their own.
    std::function<std::optional<PacketBytes>(PacketView)> read_and_write;
};

// Leave out `least` when a body needs all of its expected bytes: 0 stands for the full length.
template <class Body>
Sample sample(const char* name, const Body& body, const PacketBytes& expected, size_t least = 0) {
    // Goes by the member's name: a body such as PKB_POS_TRS_RSP is treated this way because it has
    // a `search_failed`.
    constexpr bool kFailsByLength = requires { body.search_failed; };
    return {name,
            write_body(body),
            expected,
            least ? least : expected.size(),
            kFailsByLength,
            [](PacketView bytes) -> std::optional<PacketBytes> {
                const auto read = read_body<Body>(bytes);
                if (!read) return std::nullopt;
                return write_body(*read);
            }};
}

// What `health` in samples() must become, 50 bytes in all: 55 at offset 0, 1 at offset 10, and
// zeros elsewhere.
Wire health_bytes() { return Wire().u16(55).zeros(8).u32(1).zeros(36); }
// Returns a Wire, so that a chain of calls can go on after it, as in "disks".
Wire joined(Wire first, const Wire& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

// Some expected bytes are easy to misread. Image bytes 1, 0 appear as u16(1), and the bytes 0, 1
// in "days" as u16(256). Lists in "server" go out by column: first the three counts and the names,
// then 1 and 4, 2 and 5, 3 and 6 from the two entries `a` and `b`.
std::vector<Sample> samples() {
    const ZNGUID passport{7, 0, 0, {}};
    const SmartValues health{{55}, {1}};
    // The lengths count the ending zeros, 3 for "XY" and 2 for "9", and both stand before the
    // first text.
    const Wire names = Wire().u32(3).u32(2).text(u"XY").text(u"9");
    const PKB_RANGE_REQ range{5, 6, 7};
    DB_ALLOC_ITEM drive{};
    // The item goes out as 12 zeros, this letter in 4 bytes, and 304 zeros, which makes 320 bytes.
    // So the 320 in front of it in "drives" is a length in bytes, not a count of items.
    drive.letter = 'D';
    PKB_REMOTE_BACKUP_REQ job;
    job.id = u"me", job.pwd = u"pw", job.path = u"p", job.cambit = 3, job.starttime = 9;
    // The last field of "job", 1024 units or 2048 bytes, may be missing: the 5484 expected bytes
    // less 2048 give its `least` of 3436.
    job.driver = u"E";
    // Used twice, with different results: "backup" expects zeros and none of the two texts, while
    // "handed on" expects both texts written out.
    const tagBACKUP_INFO handed_on{u"a", {1}, u"bc", {2}};
    // A last number in an entry is its `least`, for bodies whose tail may be missing. "login"
    // needs its two fields of 528 bytes, 1056 in all; the byte of rights and the 14 bytes of
    // identity can be absent. "no setup" needs the type and the count, 8 bytes, but not the 4
    // bytes of filler that are written after an empty image.
    return {
        sample("login", PKB_LOGIN_REQ{{}, {}, 1, ClientIdentity{{1, 3}, 2, 4, 5, 16}},
               Wire().zeros(1056).number(1, 1).u16(1).u16(3).u32(2).u16(4).u16(5).u16(16), 1056),
        sample("refused login", PKB_LOGIN_RSP{}, Wire().zeros(17)),
        sample("login with rights", PKB_LOGIN_RSP{passport, 1},
               Wire().u32(7).zeros(12).number(1, 1).zeros(32)),
        sample("switch", PKB_SWITCH_LOGIN_ID_REQ{u"ann", 1}, Wire().text(u"ann", 100).number(1, 1)),
        sample("switched", PKB_SWITCH_LOGIN_ID_RSP{1}, Wire().number(1, 1).zeros(32)),
        sample("rights", PKB_USER_PMS_RSP{u"ann"}, Wire().text(u"ann", 256).zeros(32)),
        sample("account", PKB_SET_ACCOUNT_REQ{6, {1, 0}}, Wire().u32(6).u32(2).u32(0).u16(1)),
        sample("save", PKB_SET_CFG_REQ{5, {1, 0}}, Wire().u32(5).u32(2).u16(1)),
        sample("setup", PKB_GET_CFG_RSP{5, {1, 0}}, Wire().u32(5).u32(2).u16(1)),
        sample("no setup", PKB_GET_CFG_RSP{41, {}}, Wire().u32(41).zeros(8), 8),
        sample("server",
               PKB_SVR_INFO_RSP{{1, 0, 0, 0, 0},
                                {1, 3},
                                9,
                                u"s",
                                {{u"a", 1, 2, 3}, {u"b", 4, 5, 6}},
                                {{u"i", 7}},
                                {{u"o", 8}},
                                256,
                                {0, 0}},
               Wire()
                   .u32(1)
                   .zeros(16)
                   .u16(1)
                   .u16(3)
                   .u16(9)
                   .u16(0)
                   .text(u"s")
                   .u32(2)
                   .u32(1)
                   .u32(1)
                   .text(u"a")
                   .text(u"b")
                   .text(u"i")
                   .text(u"o")
                   .u32(1)
                   .u32(4)
                   .u32(2)
                   .u32(5)
                   .u32(3)
                   .u32(6)
                   .u32(7)
                   .u32(8)
                   .u16(256)
                   .u32(2)
                   .zeros(4)),
        sample("system", PKB_SVRSYS_INFO_RSP{u"c", u"", u"", u"", u"", u"g", 3},
               Wire().text(u"c").zeros(8).text(u"g").u32(3)),
        sample("no cameras", PKB_CAM_STS_RSP{}, Wire().zeros(8), 4),
        sample("cameras", PKB_CAM_STS_RSP{{{1, 2, 3}}}, Wire().u32(1).u32(1).u32(2).u32(3)),
        sample("alarms", PKB_ARMIN_STS_RSP{{0, 1}}, Wire().u32(2).u32(0).u32(1)),
        sample("ports", PKB_GET_COMPORT_RSP{{{3, 1, u"COM3", u"f", u"d"}}},
               Wire().u32(1).u16(3).u32(1).text(u"COM3", 32).text(u"f", 64).text(u"d", 64)),
        sample("disks", PKB_HDD_STATUS_RSP{{{4, health, {u"XY", u"9"}}}, {'D', 'E'}, 1, 2, 3},
               joined(joined(Wire().u32(1).u32(2).u16('D').u16('E').u64(1).u64(2).u32(4),
                             health_bytes()),
                      names)
                   .u64(3)),
        sample("no disks", PKB_HDD_STATUS_RSP{{}, {}, 1, 2, 3},
               Wire().zeros(8).u64(1).u64(2).u64(3), 4),
        sample("servers", PKB_GET_SVR_LIST_RSP{}, Wire().zeros(4)),
        sample("log query", LogQuery{{1, 2, 2, 5, 0, 100}, false},
               Wire().u64(1).u64(2).u16(2).u16(5).u32(0).u32(100)),
        sample("log query of our own", LogQuery{{1, 2, 1, 0, 9, 1}, true},
               Wire().u64(1).u64(2).u16(1).u16(0).u32(9).u32(1).u64(0x4C4556454C3D3D31), 28),
        sample("trouble", StoreHealth{kStillRecording, u"X"}, Wire().u32(1).text(u"X")),
        sample("log", PKB_LOG_RSP{{{9, 3, 2, u"x"}}, 250},
               Wire().u32(1).u32(250).u64(9).u16(3).u16(2).text(u"x")),
        sample("no log", PKB_LOG_RSP{}, Wire().zeros(12), 8),
        sample("zones", PKB_GET_DTZ_RSP{9, {}, {{u"d", 4, u"s"}}},
               Wire().u64(9).zeros(172).u32(1).text(u"d", 128).u32(4).text(u"s", 128)),
        sample("no zones", PKB_GET_DTZ_RSP{}, Wire().zeros(188), 184),
        sample("timeline", PKB_TIMELINE_RSP{{{0, {}}, {2, {{5, 6, {{1, 0x300000002}}}}}}},
               Wire().u32(2).u32(0).u32(0).u32(2).u32(1).u64(5).u64(6).u32(1).u32(1).u32(2).u32(3)),
        sample("days?", PKB_REC_DAY_REQ{range, TIME_ZONE_INFORMATION{}},
               Wire().u64(5).u64(6).u64(7).zeros(172), 24),
        sample("days", PKB_REC_DAY_RSP{range, {0, 1}},
               Wire().u64(5).u64(6).u64(7).u16(256).zeros(33)),
        sample("store", PKB_DB_STG_INFO_RSP{'D', 1, 2, 3}, Wire().u32('D').u64(1).u64(2).u64(3)),
        sample("drives", PKB_GET_STG_RSP{{drive}}, Wire().u32(320).zeros(12).u32('D').zeros(304)),
        sample("allocation", PKB_SET_STG_REQ{{drive}},
               Wire().u32(320).zeros(16).u32('D').zeros(304)),
        sample("size?", PKB_BACKUP_SIZE_REQ{range, 8}, Wire().u64(5).u64(6).u64(7).u32(8), 24),
        sample("update", PKB_UPDATE_RECORDED_REQ{5, 6, 7}, Wire().u64(5).u64(6).u64(7), 8),
        sample("devices", PKB_DEV_INFO_RSP{{{2, 0, 'E', u"n"}}},
               Wire().u32(1).u32(2).u32(0).u32('E').text(u"n")),
        sample("backup", PKB_START_BACKUP_REQ{8, 9, handed_on},
               Wire().u32(8).u32(9).u32(0).u32(1).zeros(28).u32(0).u32(2).zeros(36)),
        sample("job", job,
               Wire()
                   .zeros(916)
                   .text(u"me", 100)
                   .text(u"pw", 100)
                   .text(u"p", 1024)
                   .u64(3)
                   .zeros(48)
                   .u64(9)
                   .u64(0)
                   .text(u"E", 1024),
               3436),
        sample("spot", PKB_SPOT_DISP_CAM_REQ{{{3, 1}}}, Wire().u16(1).u32(3).u16(1).zeros(90)),
        sample("board", PKB_CAM_VIP_REQ{4, {{3, 1}}}, Wire().u16(4).u16(1).u32(3).u16(1)),
        sample("tills?", PKB_POS_TRS_REQ{1, 2, 3, 4, 5, 6, u"t", u"CASH", 10},
               Wire()
                   .u32(1)
                   .u32(2)
                   .u64(3)
                   .u64(4)
                   .u32(5)
                   .u32(6)
                   .text(u"t", 30)
                   .text(u"CASH", 20)
                   .u32(10)),
        sample("tills", PKB_POS_TRS_RSP{120, 10, {{1, 0, 2, 3, 4, 0, 0, u"s", u""}}},
               Wire().u32(120).u32(10).u32(1).u64(1).u64(0).u32(2).u32(3).u64(4).zeros(16).text(
                   u"s", 60)),
        sample("receipt", PKB_POS_TRS_ITEM_RSP{1, {{{}, u"p", 0, 2, 3, u"", u""}}},
               Wire().u64(1).u32(1).zeros(16).text(u"p", 100).u64(0).u32(2).u64(3).zeros(240)),
        sample("disk", PKB_HDD_STATUS_ASK{2, 1, health, {'D'}, 3, 4, {u"XY", u"9"}},
               joined(joined(Wire().u32(2).u32(1).u32(1), health_bytes()).u16('D').u64(3).u64(4),
                      names)),
        sample("keypad", PKB_KPD_CMD_ASK{0x1000, {1, 0}}, Wire().u32(0x1000).u32(2).u16(1)),
        sample("port", PKB_NET_INFO_CHG_ASK{2, 12000, 13000, {}, {}},
               Wire().u32(2).u32(12000).u32(13000)),
        sample("password", PKB_NET_INFO_CHG_ASK{4, 0, 0, {1}, {2, 0}},
               Wire().u32(4).u32(1).u32(2).number(1, 1).u16(2)),
        sample("other change", PKB_NET_INFO_CHG_ASK{3, 1, 2, {}, {}}, Wire().u32(3)),
        sample("handed on", PKB_BACKUP_CONNECTED_ASK{passport, 9, handed_on},
               Wire().u32(7).zeros(12).u32(9).text(u"a").u32(1).zeros(28).text(u"bc").u32(2).zeros(
                   36)),
        sample("till", PKB_POS_OCCUR_ASK{3, {4, 5}, 1, 0, u"x"},
               Wire().u64(3).u16(4).u16(5).u32(1).u32(0).u32(2).text(u"x")),
        sample("emergency", PKB_EMG_MONITOR_ASK{1, 2, 3, 4, passport, 9},
               Wire().u32(1).u32(2).u64(3).u32(4).u32(7).zeros(12).u16(9)),
    };
}

TEST(Bodies, HaveTheBytesThatPeersExpectAndReadThemBack) {
    for (const Sample& body : samples()) {
        SCOPED_TRACE(body.name);
        EXPECT_EQ(body.written, body.expected);
        PacketBytes longer = body.expected;
        // Bytes after the end of a body must not lead to a refusal, and must not come back when it
        // is written again.
        longer.resize(longer.size() + 7, 0xEE);
        EXPECT_EQ(body.read_and_write(body.expected), body.expected);
        PacketBytes understood = body.expected;
        // Seven spare bytes are enough for f.more(4), so these bodies read as a failed search and
        // are written with four bytes of filler, which are zeros.
        if (body.fails_by_length) understood.resize(understood.size() + 4);
        EXPECT_EQ(body.read_and_write(longer), understood);
    }
}

// Each length from nothing to one byte short is tried. "login" must be refused with 1055 bytes and
// read with 1056 to 1070.
TEST(Bodies, ThatEndEarlyAreRefused) {
    for (const Sample& body : samples()) {
        for (size_t length = 0; length < body.expected.size(); ++length) {
            // A copy of just this length, not a view into the longer bytes, lets a memory checker
            // notice reads past the end.
            const PacketBytes cut(body.expected.begin(), body.expected.begin() + length);
            ASSERT_EQ(body.read_and_write(cut).has_value(), length >= body.least)
                << body.name << " with " << length << " bytes";
        }
    }
}

// ZN_FUZZ sets the rounds for a long run.
TEST(Bodies, ThatAreDamagedAreRefusedOrMeanSomething) {
    const char* setting = getenv("ZN_FUZZ");
    const long rounds = setting ? atol(setting) : 300;
    // Without the setting the seed is fixed, so an ordinary run does the same damage each time. A
    // long run gets a new seed, and a failure there may not come back in the next run.
    std::mt19937 random(setting ? std::random_device()() : 1);
    // Has the limits of 16-bit and 32-bit numbers, signed and unsigned. Written over a count, the
    // large ones promise far more elements than the packet holds.
    constexpr uint32_t kNasty[] = {0, 1, 2, 17, 27, 0xFFFF, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF};
    for (const Sample& body : samples()) {
        for (long round = 0; round < rounds; ++round) {
            PacketBytes bytes = body.expected;
            // Half of the rounds change the length, to anything from 4 bytes to almost 4 more than
            // double, and fill new space with one repeated byte. The minimum of 4 keeps `reach`
            // below from becoming 0.
            if (random() % 2) bytes.resize(4 + random() % (2 * bytes.size()), random());
            for (int hits = 1 + random() % 3; hits; --hits) {
                const uint32_t word =
                    random() % 4 ? kNasty[random() % std::size(kNasty)] : random();
                // Half of the hits stay within the first 64 positions, so that long bodies are
                // also hit often near their front. Taking 3 off the size keeps a write of up to 4
                // bytes inside: with 12 bytes the last start is 8, and the write ends at 11.
                const size_t reach = std::min<size_t>(bytes.size() - 3, random() % 2 ? 64 : 8192);
                std::memcpy(&bytes[random() % reach], &word, 1 + random() % 4);
            }
            // Drops spare capacity, in which a read past the end could go unnoticed.
            bytes.shrink_to_fit();
            const auto again = body.read_and_write(bytes);
            if (again) {
                // Compares with the first rewrite, not with the damaged bytes, since reading may
                // drop unused bytes or shorten a text. What was written once must be accepted and
                // come out the same.
                ASSERT_EQ(body.read_and_write(*again), again) << body.name;
            }
        }
    }
}

TEST(Bodies, KeepTextsInsideTheirFields) {
    const auto cut =
        read_body<PKB_USER_PMS_REQ>(write_body(PKB_USER_PMS_REQ{std::u16string(300, 'a')}));
    // The field has 256 units, and the last is kept for the ending zero, so 255 of the 300
    // characters remain.
    EXPECT_EQ(cut->user.size(), 255u);
    // These 600 bytes are 300 units with no zero among them; reading stops at 255 here, too.
    EXPECT_EQ(read_body<PKB_USER_PMS_REQ>(PacketBytes(600, 'a'))->user.size(), 255u);
    // The last text of a body may end with the packet instead of with a zero.
    EXPECT_EQ(read_body<PKB_USER_PMS_REQ>(Wire().u16('a').u16('b'))->user, u"ab");

    PKB_LOG_RSP log{{{9, 3, 2, u"old"}}, 1};
    // One record whose text has no ending zero. Unlike the text above, this one is refused,
    // although the packet ends right after it.
    const Wire endless = Wire().u32(1).u32(1).u64(9).u32(0).u16('x');
    EXPECT_EQ(PkbPtrMapping(endless.data(), endless.size(), &log), 0);
    // The old record must be gone after a failure, so that a caller can't take it for part of the
    // answer.
    EXPECT_TRUE(log.records.empty());
}

TEST(Packets, BeginWithTheirHeader) {
    // The header takes 20 bytes, and the length in it counts the body alone, here 4. In the code,
    // the top byte 0x08 marks a notification and 0x578 is 1400.
    EXPECT_EQ(make_packet(kNotifySetupChanged, write_body(uint32_t{25})),
              Wire().u16(0xBF).u16(20).u32(4).u32(0x08000578).zeros(8).u32(25));
    // An answer has 0x01 in the top byte and keeps the number of its request, 400 or 0x190. The
    // result, 2 for kResultRefused, follows the code.
    EXPECT_EQ(make_packet(response_to(kPkLoadSetup), {}, kResultRefused),
              Wire().u16(0xBF).u16(20).u32(0).u32(0x01000190).u32(2).u32(0));
    EXPECT_EQ(ComparePkVer({1, 2}, {1, 3}), -1);
    // The major number decides first: 2.0 is later than 1.9, although its minor number is smaller.
    EXPECT_EQ(ComparePkVer({2, 0}, {1, 9}), 1);
    EXPECT_TRUE(IsEqualPkVer({1, 3}, kProtocolVersion));
}

TEST(Secrets, TravelEnciphered) {
    // The field holds at most 255 characters, so a longer text is cut before it is enciphered, not
    // refused.
    LoginText field = *encipher_login_text(std::u16string(300, 'a'));
    EXPECT_EQ(decipher_login_text(field), std::u16string(255, 'a'));
    // A field that was not made by enciphering must give nullopt, not a garbled name.
    field.fill(0x55);
    EXPECT_FALSE(decipher_login_text(field));
    EXPECT_EQ(decipher_login_text(*encipher_login_text(u"")), u"");

    // Unlike LoginText, which has 528 bytes for each text, this result has a size of its own: 8
    // characters, 16 bytes as UTF-16, become 32.
    EXPECT_EQ(encipher_password(u"12345678")->size(), 32u);
    EXPECT_EQ(decipher_password(*encipher_password(u"12345678")), u"12345678");
    EXPECT_EQ(decipher_password(*encipher_password(u"")), u"");
    EXPECT_FALSE(decipher_password(PacketBytes(5, 1)));
}

}  // namespace
}  // namespace zn
