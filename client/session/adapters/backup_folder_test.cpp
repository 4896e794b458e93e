#include "client/media/backup/native/native_reader.h"
#include "client/media/sources/backup_folder_source.h"
#include "client/session/test_peer.h"
#include "store/recdb/test_database.h"

namespace zntest {
namespace {

constexpr char16_t kKey[] = u"1.2.3.4:1000001";

// Cameras 0 and 1 have a picture each second for 8 seconds, every fourth a key frame; camera 1 has
// sound too. Camera 4 has large pictures, a day later.
class BackupFolder : public testing::Test {
 protected:
    void SetUp() override {
        for (const uint32_t camera : {0, 1, 4}) record(camera);
        database.Close();
        console.SetZnbPath(database.folder().c_str());
        ASSERT_FALSE(source.Connect({}, 0));
        ASSERT_TRUE(ConnectDvrSvr(&console, kKey));
        source.SetAttr(kMediaBackupDatabase | kMediaQuery);
        ASSERT_TRUE(source.Connect({}, 0));
    }

    void record(uint32_t camera) {
        ZNBWrite* writer = database.Writer(camera, 1);
        const PacketBytes large(1'000'000);
        for (int second = 0; second < 8; ++second) {
            TestFrame frame(at(second) + (camera == 4 ? kDay : 0), kRecContinuous,
                            second % 4 ? kFrameDependent : kFrameKey);
            if (camera == 4) frame.data = large.data(), frame.length = large.size();
            ASSERT_EQ(writer->WriteFrame(&frame), kStoreOk);
            frame.type = kRecAudio;
            if (camera == 1) writer->WriteAudio(&frame);
        }
    }
    static utime at(int second) { return kNoon + second * kSecond; }

    // The blocks up to the one that ends a request, each as "camera:second", with "a" before sound
    // and "!" after the last one.
    std::string delivered(MdSrc& from) {
        std::string blocks;
        const auto is_done = [&] {
            int count = 0;
            from.WaitStream(count);
            int32_t camera;
            STREAMHDR* header;
            for (int i = 0; from.GetStream(i, camera, header); ++i) {
                blocks += (header->kind == kStrmAudio ? "a" : "") + std::to_string(camera) + ":";
                blocks +=
                    header->time ? std::to_string((header->time - kNoon) % kDay / kSecond) : "end";
                blocks += header->state == kStrmLast ? "!" : " ";
                if (header->state == kStrmLast) return true;
            }
            return false;
        };
        EXPECT_TRUE(eventually(is_done));
        return blocks;
    }
    std::string after(int accepted) { return accepted ? delivered(source) : "refused"; }

    TestDatabase database;
    Console console{kSessionBackupFolder};
    MdSrcProxyZnb source{kKey};
};

TEST_F(BackupFolder, AnswersAsARecorder) {
    EXPECT_EQ(console.GetPort(), 1'000'001u);
    ASSERT_EQ(LoginDvrSvr(&console, kBackupFolderId, u""), kResultOk);
    EXPECT_TRUE(console.next().as<PKB_LOGIN_RSP>().rights == Bitmask256(1));
    EXPECT_TRUE(console.IsLogined() && console.receiver != std::this_thread::get_id());

    PKB_SVR_INFO_RSP info;
    ASSERT_TRUE(console.GetSyncSvrInfo(&info));
    std::u16string names;
    for (const auto& camera : info.cameras) names += camera.name + u",";
    EXPECT_EQ(names, u"Camera 1,Camera 2,,,Camera 5,,,,");

    console.GetRecPeriod();
    EXPECT_EQ(console.next().body, bytes_of(at(0), at(7) + kDay));
    PKB_TIMELINE_RSP timeline;
    ASSERT_TRUE(console.GetSyncTmln(0b101, at(0), at(9), &timeline));
    EXPECT_EQ(write_body(timeline),
              write_body(PKB_TIMELINE_RSP{{{0, {{at(0), at(7), {{1, 0}}}}}}}));
    console.GetTmln(0b100, at(0), at(9));
    EXPECT_EQ(console.next().body, bytes_of(0u));

    // A day begins at the time of day that is asked for, here 12:00:03, and not at midnight. All
    // recordings run from 12:00:00 to 12:00:07, so each lies in two of these days: those of cameras
    // 0 and 1 in the second and third, that of camera 4, made a day later, in the third and fourth.
    // All cameras count, although only camera 0 is asked for.
    PKB_REC_DAY_RSP month;
    ASSERT_TRUE(console.GetSyncRecDay(1, at(3) - 2 * kDay, 0, &month));
    EXPECT_EQ(PacketBytes(month.days, month.days + 5), PacketBytes({0, 1, 1, 1, 0}));
    EXPECT_FALSE(console.StopSyncVip());
}

TEST_F(BackupFolder, BelongsToTheSessionThatOpenedIt) {
    {
        Console second(kSessionBackupFolder);
        second.SetZnbPath(u"D:\\");
        EXPECT_FALSE(ConnectDvrSvr(&second, u"1.2.3.4:1000002") || second.GetSvrInfo());
        second.SetZnbPath(database.folder().c_str());
        EXPECT_FALSE(ConnectDvrSvr(&second, kKey));
    }
    EXPECT_TRUE(ConnectDvrSvr(&console, kKey) && source.Connect({}, 0));
    console.Close();
    EXPECT_FALSE(console.State() || console.IsConnected() || console.GetSvrInfo());
    EXPECT_FALSE(source.Start(1, at(0), at(1), kStrmForward, -1) || source.State());
}

TEST_F(BackupFolder, PlaysCamerasInTheOrderOfTime) {
    EXPECT_EQ(after(source.Start(3, at(5), at(6), kStrmForward, -1)), "0:4 1:4 0:5 1:5 0:6!");
    EXPECT_EQ(after(source.Start(1, at(6), at(60), kStrmForward, -1)), "0:4 0:5 0:6 0:7 0:end!");
    EXPECT_EQ(after(source.Start(3, at(6), at(5), kStrmBackward, -1)), "0:6 1:6 0:5 1:5 0:4 1:4!");
    EXPECT_EQ(after(source.Start(2, at(1), 0, kStrmBackward, -1)), "1:1 1:0 1:end!");
    EXPECT_EQ(after(source.Start(2, at(1), 0, kStrmForward, -1)), "1:end!");
    EXPECT_EQ(after(source.Start(4, at(1), at(2), kStrmForward, -1)), "2:end!");
    source.StartAudio(2);
    EXPECT_EQ(after(source.Start(2, at(0), at(2), kStrmForward, -1)), "1:0 a1:1 1:1 a1:2 1:2!");
    EXPECT_EQ(after(source.Start(2, at(2), at(1), kStrmBackward, -1)), "1:2 1:1 1:0!");
    source.StopAudio(2);
    EXPECT_EQ(after(source.Start(2, at(0), at(2), kStrmForward, -1)), "1:0 1:1 1:2!");
}

TEST_F(BackupFolder, StepsAndGoesToATime) {
    EXPECT_EQ(after(source.Step(3, at(1), 0, kStrmForward, 1, -1)), "0:0 0:1!");
    EXPECT_EQ(after(source.Step(3, at(1), 0, kStrmForward, 0, 0)), "1:1!");
    EXPECT_EQ(after(source.Step(3, at(1), 0, kStrmForward, 0, 1)), "0:2!");
    for (int again = 0; again < 2; ++again)
        EXPECT_EQ(after(source.Step(1, at(6), 0, kStrmBackward, 0, -1)), "0:6 0:5 0:4!");
    // The last camera's next picture is the last of all, and not the next one.
    EXPECT_EQ(after(source.Step(0x13, at(2), at(0) + kDay, kStrmForward, 0, -1)), "0:2!");
    EXPECT_EQ(after(source.Step(1, at(60), 0, kStrmForward, 0, -1)), "0:end!");
    EXPECT_EQ(after(source.GoTo(3, at(4) + 1, 0, 1, 0)), "0:4 0:5!");
    EXPECT_EQ(after(source.GoTo(3, at(5), at(5), 0, 1)), "1:5!");
    EXPECT_EQ(after(source.GoTo(3, at(5) + 1, 0, 1, 1)), "0:end!");
}

TEST_F(BackupFolder, ReadsAheadOnlySoFarAndForEachSourceAlone) {
    ASSERT_TRUE(source.Start(0x10, at(0) + kDay, at(7) + kDay, kStrmForward, -1));
    MdSrcProxyZnb search(kKey);
    ASSERT_TRUE(search.Connect({}, 0) && search.GoTo(0x10, at(5) + kDay, 0, 1, 0));
    EXPECT_EQ(delivered(search), "4:4 4:5!");
    EXPECT_EQ(delivered(source), "4:0 4:1 4:2 4:3 4:4 4:5 4:6 4:7!");

    // A source takes a new request, and can be destroyed, while its queue is full.
    source.Start(0x10, at(0) + kDay, at(7) + kDay, kStrmForward, -1);
    int count = 0;
    EXPECT_TRUE(eventually([&] { return source.WaitStream(count); }) && count <= 3);
    EXPECT_EQ(after(source.GoTo(1, at(0), 0, 0, 0)), "0:0!");
    search.Start(0x10, at(0) + kDay, at(7) + kDay, kStrmForward, -1);
}

TEST_F(BackupFolder, CopiesAPictureOnlyWhereItFits) {
    MdBakZnbr reader;
    ASSERT_TRUE(reader.InitZnbRead(0b101, database.folder().c_str()));
    EXPECT_EQ(reader.GetCambit(), 1u);
    PacketBytes block(sizeof(STREAMHDR) + 100);
    auto* header = reinterpret_cast<STREAMHDR*>(block.data());
    for (const int capacity : {99, 100}) {
        header->capacity = capacity;
        EXPECT_EQ(reader.GetFrameByTime(0, at(2), 1, header, nullptr, 0), capacity == 100);
    }
    EXPECT_EQ(PacketBytes(block.begin() + sizeof *header, block.end()), TestFrame(at(2)).content);
}

}  // namespace
}  // namespace zntest
