#include <cstring>
#include <random>

#include "client/media/sources/stand_alone_source.h"
#include "client/session/standalone/mq_protocol.h"
#include "client/session/standalone/search_info.h"
#include "client/session/test_peer.h"
#include "config/records/cameras.h"
#include "config/setup_manager.h"
#include "services/packets/notification_bodies.h"

namespace zntest {
namespace {

constexpr utime kMoment = 63'358'808'645'123;  // 2007-10-05 13:04:05.123
constexpr int64_t kMqMoment = 63'327'186'245'123;

template <class T>
void put(PacketBytes& bytes, size_t at, const T& value) {
    std::memcpy(&bytes[at], &value, sizeof value);
}

PacketBytes database(uint16_t command, uint32_t value = 0, size_t size = 16) {
    PacketBytes body = bytes_of(uint16_t{1}, command, value);
    body.resize(size);
    return body;
}

PacketBytes block(uint32_t number, uint32_t size) {
    PacketBytes body = bytes_of(number, 64u, size, PacketBytes(size, 0));
    put(body, 12 + 4, "Door");
    if (number == 15) put(body, 12 + 3100, "12");
    if (number == 0) body[12 + 36] = 99;
    return body;
}

// A live or played picture of `length` bytes, which begin at `data_at`.
PacketBytes picture(size_t data_at, uint8_t channel, int64_t time, uint32_t length) {
    PacketBytes body = database(103, 0, data_at + length);
    body[23] = channel, body[32] = 1;
    put(body, 36, length), put(body, 40, time), put(body, 52, 352 | 240 << 16);
    if (length) body[data_at] = 0xAB;
    return body;
}

// A timeline with slots of channel 2, each with its seconds after kMoment and its kind.
PacketBytes timeline(std::initializer_list<std::pair<int, uint8_t>> slots) {
    PacketBytes body = database(301, slots.size());
    for (const auto& [second, kind] : slots) {
        const PacketBytes record = bytes_of(uint16_t{48}, kMqMoment + second * 1000, 0u,
                                            uint16_t{1}, 2u | kind << 8, PacketBytes(30, 0));
        body.insert(body.end(), record.begin(), record.end());
    }
    return body;
}

class StandAlone : public testing::Test {
 protected:
    void SetUp() override {
        console.SetSiteCode(u"shop");
        peer.connect(console);
    }

    PacketBytes asked(uint32_t command) {
        const auto header = read_body<mq::MQ_PK_HDR>(peer.read(16)).value();
        EXPECT_EQ(header.command, command);
        return peer.read(header.body_length);
    }
    uint16_t asked_of_database() { return read_body<mq::DatabaseAnswer>(asked(3948))->command; }
    void say(uint32_t command, const PacketBytes& body) {
        peer.write(bytes_of(0x10000000u, 16u, uint32_t(body.size()), command, body));
    }
    // Waits until the session has handled all that was said, and checks that it has asked nothing
    // meanwhile.
    void catch_up() {
        peer.write(bytes_of(0x20000000u, 16u, 0u, 77u));
        ASSERT_EQ(peer.read(16), bytes_of(1u, 16u, 0u, 77u));
    }
    void attach(MdSrcProxyMq& source, uint32_t kind) {
        source.SetAttr(kMediaStandAlone | kind);
        ASSERT_TRUE(source.Connect({}, 0));
    }
    static std::pair<int32_t, STREAMHDR*> take(MdSrc& source) {
        int count = 0;
        std::pair<int32_t, STREAMHDR*> block;
        EXPECT_TRUE(eventually([&] { return source.WaitStream(count); }));
        source.GetStream(count - 1, block.first, block.second);
        return block;
    }

    Peer peer;
    Console console{kSessionStandAlone};
};

TEST_F(StandAlone, LogsInAndTellsWhatItIs) {
    EXPECT_FALSE(console.Login(u"twelve_chars", u"", 1) || console.IsLogining());
    EXPECT_FALSE(console.GetCamSts() || console.StopSyncVip());
    for (const auto& [word, result] : {std::pair{2u, 3u}, {1u, 1u}, {0u, 0u}}) {
        ASSERT_TRUE(console.Login(u"ann", u"pw", 1));
        PacketBytes expected = bytes_of(2u, 0x10000001u, 16u, 276u, PacketBytes(276, 0));
        put(expected, 16, "shop"), put(expected, 24, "ann"), put(expected, 36, "pw");
        EXPECT_EQ(asked(10007), expected);
        say(10007, bytes_of(0u, 0x10000003u, 0u, 0u));
        say(10007, bytes_of(0u, word, 0u, 0u));
        EXPECT_EQ(console.next().result, result);
    }
    Bitmask256 rights;
    console.GetPms(rights);
    EXPECT_TRUE(console.IsLogined() && rights.GetBit(PMS_PLB_LOGIN) &&
                !rights.GetBit(PMS_SET_BACKUP));

    for (const bool first : {true, false}) {
        console.GetSvrInfo();
        EXPECT_EQ(asked(10010), bytes_of(15u, 65u, 0u));
        say(10010, block(15, 3200));
        const auto info = console.next().as<PKB_SVR_INFO_RSP>();
        ASSERT_EQ(info.cameras.size(), 8u);
        EXPECT_EQ(
            info.name + info.cameras[0].name + info.cameras[1].name + info.alarm_inputs[7].name,
            u"shopDoorCamera02AlarmIn08");
        if (!first) break;
        for (const auto& [number, size] : {std::pair{10u, 788u}, {0u, 296u}}) {
            EXPECT_EQ(asked(10010), bytes_of(number, 65u, 0u));
            say(10010, block(number, size));
        }
        const PacketBytes image = console.next().as<PKB_GET_CFG_RSP>().image;
        cfgSET_CAMERA cameras;
        SetupManager().LoadFromMemory(&cameras, kSetupCamera, image.data(), image.size());
        EXPECT_TRUE(cameras.items.get(0).szName == u"Door" &&
                    cameras.items.get(0).btBrightness == 99);
        EXPECT_EQ(asked(10014), bytes_of(20u, 0u, 4098u, 0u, 0u));
    }
    say(10014, bytes_of(0u, 0u, 4098u, 0u, 0u, uint16_t{2}));
    EXPECT_EQ(console.next().body, bytes_of(0u, 0u));
    EXPECT_EQ(console.next().body, bytes_of(1u, 1u));
}

TEST_F(StandAlone, OpensItsDatabaseOnceAndAnswersInOrder) {
    console.GetRecDay(1, kMoment, kMoment);
    console.GetRecDay(2, kMoment, kMoment);
    console.GetTmln(4, kMoment, kMoment + 1);
    EXPECT_EQ(asked(3948), database(1, 0, 20));
    catch_up();
    say(3948, database(1));
    EXPECT_EQ(asked(3948),
              bytes_of(1 | 201 << 16, 0u, 0u, 24u, kMqMoment, kMqMoment + 86'399'999, 0u, 0u, 0u));
    EXPECT_EQ(asked_of_database(), 201);
    EXPECT_EQ(asked(3948), bytes_of(1 | 301 << 16, 0u, 0u, 16u, kMqMoment, kMqMoment + 1));

    say(3948, database(201, 0b100));
    say(3948, bytes_of(1 | 201 << 16, 0b100, 1u));
    const auto days = console.next().as<PKB_REC_DAY_RSP>();
    EXPECT_TRUE(days.range.cameras == 1 && days.days[2] && !days.days[1]);
    EXPECT_EQ(console.next().result, kResultFailed);

    say(3948, timeline({{0, 0}, {5, 0}, {10, 4}, {15, 0}, {20, 2}}));
    const PKB_TIMELINE_RSP expected{{{2,
                                      {{kMoment, kMoment + 10'000, {{1, 0}}},
                                       {kMoment + 15'000, kMoment + 20'000, {{1, 0}}},
                                       {kMoment + 20'000, kMoment + 24'999, {{0x104, 0}}}}}}};
    EXPECT_EQ(console.next().body, write_body(expected));

    console.GetDbStgInfo();
    EXPECT_EQ(asked_of_database(), 401);
    PacketBytes storage = database(401, 0, 384);
    put(storage, 376, 5000);
    say(3948, storage);
    EXPECT_EQ(console.next().as<PKB_DB_STG_INFO_RSP>().total, 5000ll << 20);
}

TEST_F(StandAlone, ShowsTheCamerasThatAreStarted) {
    MdSrcProxyMq source(peer.address().c_str());
    MdSrcProxyMq second(peer.address().c_str());
    attach(source, kMediaLive | kMediaQuery);  // counts as live
    attach(second, kMediaLive);                // gets nothing: there is a live source already
    EXPECT_TRUE(source.Stop(1));
    ASSERT_TRUE(source.Start(0b1001, 0, 0, kStrmForward, -1));
    EXPECT_EQ(asked(10001), bytes_of(0u, 7u, 16u, 8u, 9u, 0u));
    say(10001, picture(84, 3, kMqMoment, 10));
    const auto [camera, header] = take(source);
    EXPECT_TRUE(camera == 3 && header->time == kMoment && header->data_length == 10);
    EXPECT_TRUE(header->frame_kind == 1 && header->video.resolution == 0x1112);
    EXPECT_EQ(*reinterpret_cast<uint8_t*>(header + 1), 0xAB);

    source.Stop(0b1);
    EXPECT_EQ(asked(10001), bytes_of(0u, 8u, 16u, 8u, 1u, 0u));
    EXPECT_EQ(asked(10001), bytes_of(0u, 7u, 16u, 8u, 8u, 0u));
    EXPECT_EQ(source.GetStartCbit(), 0b1000u);

    peer.hang_up();
    EXPECT_TRUE(eventually([&] { return console.ends == 1 && console.State() == kNotConnected; }));
    console.Close();
    EXPECT_FALSE(source.Start(1, 0, 0, kStrmForward, -1) || source.State());
}

TEST_F(StandAlone, PlaysNoFasterThanItsPicturesAreTaken) {
    MdSrcProxyMq source(peer.address().c_str());
    attach(source, kMediaQuery);
    ASSERT_TRUE(source.Start(0b101000, kMoment, kMoment + 40, kStrmForward, -1));
    EXPECT_EQ(asked(3948), bytes_of(1 | 101 << 16, 0u, 0u, 60u, 0x15u, 0u, kMqMoment, 0u, 0u, 0u,
                                    0x28u, PacketBytes(28, 0)));
    say(3948, picture(80, 3, 1, 10));  // still belongs to an earlier search
    say(3948, database(101));
    EXPECT_EQ(asked_of_database(), 103);
    say(3948, picture(80, 3, kMqMoment, 4'000'000));
    catch_up();
    EXPECT_EQ(int{take(source).second->state}, kStrmBlock);
    EXPECT_EQ(asked_of_database(), 103);
    say(3948, picture(80, 5, kMqMoment + 40, 10));
    EXPECT_EQ(int{take(source).second->state}, kStrmLast);
    EXPECT_EQ(asked_of_database(), 103);
    say(3948, picture(80, 0, 0, 0));
    EXPECT_EQ(int64_t{take(source).second->time}, 0);
    EXPECT_EQ(asked_of_database(), 102);
}

TEST_F(StandAlone, SurvivesAHostileRecorder) {
    MdSrcProxyMq live(peer.address().c_str()), played(peer.address().c_str());
    attach(live, kMediaLive);
    attach(played, kMediaQuery);
    live.Start(0xFFFF, 0, 0, kStrmForward, -1);
    const std::pair<uint32_t, PacketBytes> answers[] = {
        {10007, PacketBytes(16)},
        {10010, block(15, 3103)},
        {10010, block(10, 788)},
        {10010, block(0, 296)},
        {10014, bytes_of(0u, 0u, 4098u, 0u, 0u, 1u)},
        {10001, picture(84, 1, 5, 9)},
        {3948, picture(80, 1, 5, 9)},
        {3948, database(1)},
        {3948, database(101)},
        {3948, database(201)},
        {3948, database(401, 0, 384)},
        {3948, timeline({{0, 0}, {5, 1}})}};
    std::mt19937 random(fuzz_rounds(0));
    console.SetCbFunc(kSessionResponse, nullptr);
    for (long round = fuzz_rounds(100); round; --round) {
        console.GetSvrInfo();
        console.GetRecDay(1, kMoment, kMoment);
        played.Start(1, kMoment, kMoment, kStrmForward, -1);
        say(3948, database(101));
        for (int i = 0; i < 20; ++i) {
            auto [command, body] = answers[random() % std::size(answers)];
            for (int hits = random() % 4; hits; --hits) {
                body[random() % std::min<size_t>(body.size(), 120)] =
                    random() % 2 ? 0xFF : random();
            }
            if (random() % 4 == 0) body.resize(random() % body.size());
            say(command, body);
        }
        peer.write(bytes_of(0x20000000u, 16u, 0u, 77u));
        for (mq::MQ_PK_HDR header{}; header.command != 77; peer.read(header.body_length)) {
            header = read_body<mq::MQ_PK_HDR>(peer.read(16)).value();
        }
        live.EmptyStream();
    }
    peer.write(bytes_of(0x10000000u, 16u, kLargestAnswer + 1, 10001u));
    EXPECT_TRUE(eventually([&] { return console.ends == 1; }));
}

TEST(SearchInfo, ComesBackFromItsBuffer) {
    CDBSearchInfo search, read;
    search.SetSearchStartTime({5});
    search.SetSearchFrameID({6});
    search.SetDirection(1);
    search.SetDirection(0);
    EXPECT_FALSE(search.AddEvent(255, 0) || search.AddEvent(0, 255));
    search.AddEvent(7, 33);
    PacketBytes bytes(70);
    int32_t length = 59;
    EXPECT_FALSE(search.FillBuffer(bytes.data(), length));
    ASSERT_TRUE(CDBSearchInfo(&search).FillBuffer(bytes.data(), length = 70));
    EXPECT_EQ(bytes, bytes_of(0x22u, 0u, int64_t{5}, int64_t{6}, 7u, 0u, 2u, PacketBytes(34, 0)));
    ASSERT_TRUE(read.FromBuffer(bytes.data(), 70));
    EXPECT_TRUE(read.GetBufferSize() == 60 && read.GetEvents(7)->GetSelect(33));
    bytes[24] = 255;
    EXPECT_TRUE(read.FromBuffer(bytes.data(), 70) && read.GetBufferSize() == 24);
    EXPECT_FALSE(read.FromBuffer(bytes.data(), 23));
}

}  // namespace
}  // namespace zntest
