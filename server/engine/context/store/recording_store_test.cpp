#include "server/engine/context/store/recording_store.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/disks/drives.h"
#include "platform/testing/eventually.h"
#include "platform/testing/test_aid.h"
#include "platform/text/utf.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/store/db_info.h"
#include "server/engine/context/store/drive_scan.h"
#include "store/blockdb/core/space_watch.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/timeline/timeline_slot.h"
#include "store/recdb/playback/reader.h"
#include "store/recdb/recording/writer.h"

namespace zn {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Key;

constexpr utime kNoon = kUnixEpoch + 20'000 * kDay + 12 * kHour;

class RecordingStoreTest : public testing::Test {
 protected:
    RecordingStoreTest() {
        ForgetStore();
        fs_del_dir(u"recorded");
        for (char16_t letter : {u'D', u'E', u'F'}) Plug(letter);
        Restart();
    }
    ~RecordingStoreTest() override {
        context_.reset();
        for (char16_t letter : {u'D', u'E', u'F'}) platform::detach_drive(letter);
    }

    // Forgets which store is ours, as if this were another recorder.
    static void ForgetStore() {
        for (const char16_t* file : {u"dbinfo.xml", u"dbinfo.bak"}) fs_del_file(file);
    }
    void Plug(char16_t letter, uint64_t limit = uint64_t{2} << 30) {
        const std::string folder = folder_.path() + '/' + char(letter);
        std::filesystem::create_directory(folder);
        platform::set_drive(
            {letter, platform::DriveKind::kFixed, false, false, u"", folder, limit});
    }
    void Restart() {
        context_ = nullptr;
        context_ = std::make_unique<DvrSvrCtx>();
        context_->log().events().SetDir(u"C:\\Log");
        context_->log().AddListener([this](LogLevel, LogType, const std::u16string& text) {
            logged_.push_back(platform::to_utf8(text));
        });
    }
    RecordingStore& store() { return context_->store(); }

    uint32_t Prepare(const std::vector<DB_ALLOC_ITEM>& drives) {
        return store().PrepareDb(drives, 2);
    }

    // All drives in reverse order. Those with these letters are in use.
    static std::vector<DB_ALLOC_ITEM> Using(std::string_view letters) {
        std::vector<DB_ALLOC_ITEM> drives = scan_drives();
        std::ranges::reverse(drives);
        for (auto& drive : drives) drive.in_use = letters.find(drive.letter) != letters.npos;
        return drives;
    }

    void Record(utime time, uint32_t type = kRecContinuous) {
        ZNBEngine* const engine = store().engine();
        ZNBWrite* writer;
        ASSERT_EQ(engine->CreateWriter({}, &writer, 0), 0u);
        const std::vector<uint8_t> data(1 << 20);
        for (utime at : {time, time + kSecond}) {
            const tagZNBFRAME frame{.time = at,
                                    .kind = kFrameKey,
                                    .data = data.data(),
                                    .length = 1 << 20,
                                    .type = type};
            ASSERT_EQ(writer->WriteFrame(&frame) & ~kStoreOverwritten, 0u);
        }
        engine->CloseWriter(writer);
    }
    bool Plays(utime time) {
        ZNBEngine* const engine = store().engine();
        ZNBReader* reader;
        if (engine->CreateReader({}, &reader)) return false;
        tagZNBFRAME frame;
        return reader->ReadVideo(&frame, time, 1, 0) == kStoreOk && frame.time == time;
    }

    zntest::TempFolder folder_;
    std::vector<std::string> logged_;
    std::unique_ptr<DvrSvrCtx> context_;
};

TEST_F(RecordingStoreTest, NeedsADrive) {
    EXPECT_EQ(Prepare(Using("")), RecordingStore::kNotCreated);
    EXPECT_THAT(logged_, Contains(" db open failed.(Error Code: 0x00001000)"));
    EXPECT_FALSE(store().engine());
    EXPECT_EQ(allotment_of(uint64_t{10} << 30), 9'349'103'616);
}

TEST_F(RecordingStoreTest, ADriveThatIsMissingAtTheStartIsPlayedWhenItIsBack) {
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Record(kNoon);
    ASSERT_TRUE(store().DBReallocation(Using("DE")));
    Restart();
    platform::detach_drive(u'D');
    auto drives = scan_drives();
    drives.push_back(absent_drive('D', 1));
    ASSERT_EQ(Prepare(drives), 0u);
    EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('D'), Key('E')));
    EXPECT_FALSE(Plays(kNoon));
    const auto missing = [&](utime from) { return store().FindMissing(0, from, kNoon + kDay); };
    EXPECT_THAT(missing(0), ElementsAre(RecordedSpan{kNoon, kNoon + kSecond, kRecContinuous, 'D'}));
    EXPECT_THAT(missing(kNoon + kSecond), IsEmpty());

    Plug(u'D');
    // Tries failed drives, as the store does by itself every ten seconds.
    store().engine()->SaveSchema();
    EXPECT_TRUE(Plays(kNoon));
    EXPECT_THAT(missing(0), IsEmpty());
}

// FindMissing also lists recordings that were deleted for their age. Otherwise a backup that finds
// them in the timeline would fail, because it cannot read them.
TEST_F(RecordingStoreTest,
       RecordingsThatWentForTheirAgeAreMissingAlsoWhereTheTimelineStillHasThem) {
    const utime event = kNoon - kMinute;
    for (const utime time : {event, kNoon, kNoon + kMinute}) {
        ASSERT_EQ(Prepare(Using("D")), 0u);
        Record(time, time == event ? kRecMotion : kRecContinuous);
        Restart();
    }
    {
        BDBTimelineSlot timeline(u"D:\\ZNB", 0);
        ASSERT_TRUE(timeline.Load());
        for (utime later = kNoon + kHour; timeline.Count() < 1500; later += 10)
            timeline.Add({.start = later, .end = later, .in_use = 1, .kind = kRecMotion});
        ASSERT_TRUE(timeline.Save());
    }
    ASSERT_EQ(Prepare(Using("D")), 0u);
    const utime now = kNoon + 2 * kMinute;
    store().engine()->SetRetention(1, kMinute, 0, 0);
    EXPECT_EQ(store().engine()->ApplyRetention(&now), 0u);
    EXPECT_FALSE(Plays(kNoon));
    EXPECT_EQ(store().FirstRecorded(), kNoon + kMinute);
    EXPECT_THAT(store().FindMissing(0, event, kNoon + kDay),
                ElementsAre(RecordedSpan{event, event + kSecond, kRecMotion, 'D'},
                            RecordedSpan{kNoon, kNoon + kSecond, kRecContinuous, 'D'}));
}

// A disk may be mounted late, or be broken: then another one takes its place.
TEST_F(RecordingStoreTest, WithoutAnyDriveItIsOpenAndRecordsWhenOneComes) {
    for (const bool comes_back : {true, false}) {
        ASSERT_EQ(Prepare(Using("D")), 0u);
        Record(kNoon);
        const ZNGUID id = ReadDatabaseId();
        Restart();
        const std::filesystem::path disk = folder_.path() + "/D", away = folder_.path() + "/away";
        std::filesystem::rename(disk, away);
        platform::detach_drive(u'D');
        const DB_ALLOC_ITEM absent[] = {absent_drive('D', 1)};
        ASSERT_EQ(Prepare({absent, absent + 1}), 0u);
        EXPECT_FALSE(store().UpdateFullState());
        EXPECT_FALSE(Plays(kNoon));
        ZNBWrite* camera;
        ASSERT_EQ(store().engine()->CreateWriter({}, &camera, 0), 0u);
        const uint8_t data[100] = {};
        const tagZNBFRAME frame{
            .time = kNoon + kHour, .kind = kFrameKey, .data = data, .length = 100, .type = 1};
        EXPECT_NE(camera->WriteFrame(&frame), 0u);

        if (comes_back) std::filesystem::rename(away, disk);
        Plug(u'D');
        EXPECT_TRUE(zntest::eventually([&] {
            // Tries failed drives, as the store does by itself every ten seconds.
            store().engine()->SaveSchema();
            return camera->WriteFrame(&frame) == 0;
        }));
        EXPECT_EQ(Plays(kNoon), comes_back);
        store().engine()->CloseWriter(camera);
        Record(kNoon + 2 * kHour);
        Restart();
        ASSERT_EQ(Prepare(scan_drives()), 0u);
        EXPECT_EQ(Plays(kNoon), comes_back);
        EXPECT_TRUE(Plays(kNoon + 2 * kHour));
        EXPECT_EQ(ReadDatabaseId(), id);
        EXPECT_FALSE(fs_is_exist(u"D:\\ZNB_Free"));
        Restart();
    }
}

TEST_F(RecordingStoreTest, ADeadDriveCanBeGivenUp) {
    ASSERT_EQ(Prepare(Using("DE")), 0u);
    platform::detach_drive(u'D');
    std::vector<DB_ALLOC_ITEM> drives = store().DrivesToChoose();
    EXPECT_TRUE(store().DBReallocation(drives));
    EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('D'), Key('E')));
    std::ranges::find(drives, uint32_t{'D'}, &DB_ALLOC_ITEM::letter)->in_use = 0;
    EXPECT_TRUE(store().DBReallocation(drives));
    EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('E')));

    Plug(u'D');  // it was not dead
    drives = store().DrivesToChoose();
    const auto back = std::ranges::find(drives, uint32_t{'D'}, &DB_ALLOC_ITEM::letter);
    EXPECT_FALSE(back->in_use);
    EXPECT_GT(back->free, 0);
}

TEST_F(RecordingStoreTest, TheOnlyDriveThatIsDeadAtTheStartGivesWayToAnother) {
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Restart();
    std::filesystem::remove_all(folder_.path() + "/D/ZNB");
    Plug(u'D', 1 << 30);
    const DB_ALLOC_ITEM absent[] = {absent_drive('D', 1)};
    ASSERT_EQ(Prepare({absent, absent + 1}), 0u);
    EXPECT_THAT(logged_, Contains(HasSubstr("Drive D: has no room"))) << "the disk in its place";
    Restart();
    platform::detach_drive(u'D');
    ASSERT_EQ(Prepare({absent, absent + 1}), 0u);
    std::vector<DB_ALLOC_ITEM> drives = store().DrivesToChoose();
    for (DB_ALLOC_ITEM& drive : drives) drive.in_use = drive.letter == 'E';
    EXPECT_TRUE(store().DBReallocation(drives));
    EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('E')));
    Record(kNoon);
    Restart();
    ASSERT_EQ(Prepare(scan_drives()), 0u);
    EXPECT_TRUE(Plays(kNoon));
}

TEST_F(RecordingStoreTest, ADriveThatCanOnlyBeReadIsPlayedWhileAnotherOneRecords) {
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Record(kNoon);
    Restart();
    fs_del_file(u"D:\\ZNB\\writer.lock");
    // Stands for a read-only disk, because tests may run as root, who can write every file.
    ASSERT_TRUE(fs_mak_dir(u"D:\\ZNB\\writer.lock"));
    ASSERT_EQ(Prepare(Using("DE")), 0u);
    Record(kNoon + kHour);
    EXPECT_TRUE(Plays(kNoon));
    fs_del_dir(u"D:\\ZNB\\writer.lock");
    Restart();
    ASSERT_EQ(Prepare(scan_drives()), 0u);
    EXPECT_TRUE(Plays(kNoon));
    EXPECT_TRUE(Plays(kNoon + kHour));
}

// A drive whose disk is not mounted. Either the drive is gone, or it shows the empty folder on
// which the disk should be mounted.
struct MissingDisk {
    bool is_id_noted, leaves_folder;
};
class MissingDiskTest : public RecordingStoreTest,
                        public testing::WithParamInterface<MissingDisk> {};

TEST_P(MissingDiskTest, AnotherDriveGoesOnWithItsDatabase) {
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Record(kNoon);
    Restart();
    // The previous version did not note which database it was.
    if (!GetParam().is_id_noted) WriteDbInfo(Using("D"), 2, {});
    const std::filesystem::path disk = folder_.path() + "/D", away = folder_.path() + "/away";
    std::filesystem::rename(disk, away);
    std::vector<DB_ALLOC_ITEM> drives;
    if (GetParam().leaves_folder) {
        Plug(u'D');
        drives = Using("DE");
    } else {
        platform::detach_drive(u'D');
        drives = Using("E");
        drives.push_back(absent_drive('D', 1));
    }
    ASSERT_EQ(Prepare(drives), 0u);
    Record(kNoon + kHour);

    std::filesystem::remove_all(disk);
    std::filesystem::rename(away, disk);
    Plug(u'D');
    EXPECT_TRUE(zntest::eventually([&] {
        // Tries failed drives, as the store does by itself every ten seconds.
        store().engine()->SaveSchema();
        return Plays(kNoon);
    }));
    for (int restarts = 0; restarts < 2; restarts++) {
        EXPECT_TRUE(Plays(kNoon));
        EXPECT_TRUE(Plays(kNoon + kHour));
        Restart();
        ASSERT_EQ(Prepare(scan_drives()), 0u);
    }
}

INSTANTIATE_TEST_SUITE_P(, MissingDiskTest,
                         testing::Values(MissingDisk{true, false}, MissingDisk{false, false},
                                         MissingDisk{true, true}, MissingDisk{false, true}));

TEST_F(RecordingStoreTest, AStoreThatAnOlderVersionBeganWithoutADiskIsOneDatabaseWithThatDisk) {
    // The drives to which the older version recorded while the disk of D: was away. With "DE", it
    // also recorded to the empty folder that was left in that disk's place.
    for (const char* others : {"E", "DE"}) {
        for (char16_t letter : {u'D', u'E'})
            fs_del_dir(platform::format(u"%c:\\ZNB", letter).c_str());
        const auto begin = [&](const char* letters, utime time) {
            fs_del_file(u"dbinfo.xml");
            Restart();
            ASSERT_EQ(Prepare(Using(letters)), 0u);
            Record(time);
            Restart();
        };
        const std::filesystem::path disk = folder_.path() + "/D", away = folder_.path() + "/away";
        begin("D", kNoon);
        std::filesystem::rename(disk, away);
        Plug(u'D');
        begin(others, kNoon + kHour);
        WriteDbInfo(Using(others), 2, {});
        if (others[0] == 'E') std::filesystem::remove_all(disk);

        // This version starts without the disk first.
        ASSERT_EQ(Prepare(scan_drives()), 0u);
        EXPECT_TRUE(Plays(kNoon + kHour));
        Restart();
        std::filesystem::remove_all(disk);
        std::filesystem::rename(away, disk);
        Plug(u'D');
        ASSERT_EQ(Prepare(scan_drives()), 0u);
        EXPECT_TRUE(Plays(kNoon)) << others;
        EXPECT_EQ(Plays(kNoon + kHour), others[0] == 'E') << others;
        EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('D'), Key('E')));
        Restart();
    }
}

TEST_F(RecordingStoreTest, TheDiskOfAnotherRecorderDoesNotPushOursAside) {
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Record(kNoon - kHour);
    ForgetStore();  // the other recorder has its own list of drives
    Restart();
    platform::detach_drive(u'D');
    ASSERT_EQ(Prepare(Using("E")), 0u);
    Record(kNoon);
    Restart();
    Plug(u'D');
    ASSERT_EQ(Prepare(scan_drives()), 0u);
    EXPECT_TRUE(Plays(kNoon));
    EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('E')));
    EXPECT_THAT(logged_, Contains(HasSubstr("drive D: are another recorder's")));
    EXPECT_FALSE(Plays(kNoon - kHour));

    // Somebody may want to have the other recorder's recordings here.
    for (int restarts = 0; restarts < 2; restarts++) {
        Restart();
        ASSERT_EQ(Prepare(scan_drives()), 0u);
        EXPECT_TRUE(store().DBReallocation(Using("DE")));
        EXPECT_TRUE(Plays(kNoon - kHour));
        EXPECT_TRUE(Plays(kNoon));
    }
}

// The system mounts our disk and another recorder's disk in each other's place.
TEST_F(RecordingStoreTest, OurRecordingsAreFoundOnAnotherDriveAlsoWhereAStrangerTookTheirPlace) {
    ASSERT_EQ(Prepare(Using("E")), 0u);
    Record(kNoon - kHour);
    ForgetStore();
    Restart();
    platform::detach_drive(u'E');
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Record(kNoon);
    Plug(u'E');
    for (int starts = 0; starts < 2; starts++) {
        Restart();
        const std::string d = folder_.path() + "/D", e = folder_.path() + "/E";
        std::filesystem::rename(d, d + "2");
        std::filesystem::rename(e, d);
        std::filesystem::rename(d + "2", e);
        ASSERT_EQ(Prepare(scan_drives()), 0u);
        EXPECT_TRUE(Plays(kNoon)) << starts;
    }
}

TEST_F(RecordingStoreTest, TheDiskOfAnotherRecorderStaysAsItIsWhileOursIsAway) {
    ASSERT_EQ(Prepare(Using("E")), 0u);
    Record(kNoon - kHour);
    ForgetStore();
    Restart();
    platform::detach_drive(u'E');
    ASSERT_EQ(Prepare(Using("D")), 0u);
    const ZNGUID id = ReadDatabaseId();
    Restart();
    platform::detach_drive(u'D');
    Plug(u'E');
    std::vector<DB_ALLOC_ITEM> drives = scan_drives();
    drives.push_back(absent_drive('D', 1));
    ASSERT_EQ(Prepare(drives), 0u);
    EXPECT_FALSE(Plays(kNoon - kHour));
    EXPECT_EQ(ReadDatabaseId(), id);
    EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('D')));

    drives = store().DrivesToChoose();
    const auto other = std::ranges::find(drives, uint32_t{'E'}, &DB_ALLOC_ITEM::letter);
    EXPECT_FALSE(other->in_use);
    EXPECT_GT(other->free, 0);
    other->in_use = 1;
    EXPECT_TRUE(store().DBReallocation(drives));
    EXPECT_TRUE(Plays(kNoon - kHour));
}

// The log advises to delete "dbinfo.xml", the list of drives, to begin anew without a lost drive.
TEST_F(RecordingStoreTest, AnotherRecordersDiskStaysOutAlsoWithoutTheListOfDrives) {
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Record(kNoon - kHour);
    ForgetStore();
    Restart();
    ASSERT_EQ(Prepare(Using("E")), 0u);
    Record(kNoon);
    Restart();
    fs_del_file(u"dbinfo.xml");
    ASSERT_EQ(Prepare(scan_drives()), 0u);
    EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('E')));
    EXPECT_TRUE(Plays(kNoon));
}

TEST_F(RecordingStoreTest, WhereNoOtherDriveIsThereTheRecordingsOfAnotherRecorderMakeWay) {
    ASSERT_EQ(Prepare(Using("E")), 0u);
    ForgetStore();
    Restart();
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Restart();
    std::vector<DB_ALLOC_ITEM> drives = scan_drives();
    platform::detach_drive(u'D');
    for (DB_ALLOC_ITEM& drive : drives) drive.in_use |= drive.letter == 'E';
    ASSERT_EQ(Prepare(drives), 0u);
    Record(kNoon);
    EXPECT_TRUE(fs_is_dir(u"E:\\ZNB_Free"));
    EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('D'), Key('E')));
}

// Drive D: lacks its lists, "dbschema.dat" and its copy, as when the recorder starts while somebody
// is still copying the recordings to that drive.
TEST_F(RecordingStoreTest, ADriveThatHadLostItsListsPushesNoOtherAside) {
    ASSERT_EQ(Prepare(Using("E")), 0u);
    Record(kNoon);
    ASSERT_TRUE(store().DBReallocation(Using("DE")));
    ASSERT_TRUE(store().DBReallocation(Using("D")));
    Record(kNoon + kHour);
    ASSERT_TRUE(store().DBReallocation(Using("DE")));
    Restart();
    for (const char16_t* list : {u"D:\\ZNB\\dbschema.dat", u"D:\\ZNB\\dbschema.bak"})
        fs_del_file(list);
    platform::detach_drive(u'E');
    std::vector<DB_ALLOC_ITEM> drives = scan_drives();
    drives.push_back(absent_drive('E', 1));
    ASSERT_EQ(Prepare(drives), 0u);
    Restart();
    Plug(u'E');
    ASSERT_EQ(Prepare(scan_drives()), 0u);
    EXPECT_TRUE(Plays(kNoon));
    EXPECT_TRUE(Plays(kNoon + kHour));
}

TEST_F(RecordingStoreTest, DrivesAreReleasedByTheirLettersAndBringTheirRecordingsBack) {
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Record(kNoon);
    ASSERT_TRUE(store().DBReallocation(Using("F")));
    EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('F')));
    EXPECT_TRUE(fs_is_dir(u"D:\\ZNB_Release"));
    EXPECT_FALSE(Plays(kNoon));
    Record(kNoon + kHour);

    ASSERT_TRUE(store().DBReallocation(Using("DF")));
    Restart();
    ASSERT_EQ(Prepare(scan_drives()), 0u);
    EXPECT_TRUE(Plays(kNoon));
    EXPECT_TRUE(Plays(kNoon + kHour));
}

TEST_F(RecordingStoreTest, ItKeepsItsLastDriveWhenThereIsNoOtherWithRoom) {
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Record(kNoon);
    Plug(u'E', kSpaceLowMark);
    for (const char* wanted : {"", "E", "C"}) {
        EXPECT_FALSE(store().DBReallocation(Using(wanted))) << wanted;
        EXPECT_TRUE(Plays(kNoon)) << wanted;
    }
    EXPECT_THAT(ReadDbInfo(), ElementsAre(Key('D')));

    // The store records on D and E. Then other files fill E. Now the store refuses to go on with E
    // alone, but would go on with D alone.
    Plug(u'E');
    ASSERT_TRUE(store().DBReallocation(Using("DE")));
    Plug(u'E', kSpaceLowMark);
    ASSERT_TRUE(zntest::eventually([&] { return !store().engine()->TakesRecordings(u"E:\\ZNB"); }));
    EXPECT_FALSE(store().DBReallocation(Using("E")));
    EXPECT_TRUE(store().DBReallocation(Using("D")));
}

TEST_F(RecordingStoreTest, FiguresShowAFullStoreExactlyWhenItOverwrites) {
    ASSERT_EQ(Prepare(Using("D")), 0u);
    Record(kNoon);
    EXPECT_FALSE(store().UpdateFullState());
    EXPECT_NEAR(store().GetDBAllocedInfo()->total, (2048 - 1130) << 20, 8 << 20);

    Restart();
    Plug(u'D', kSpaceLowMark + (1 << 20));
    ASSERT_EQ(Prepare(scan_drives()), 0u);
    EXPECT_TRUE(store().UpdateFullState());
    EXPECT_FALSE(store().IsDbOverwrited());  // nothing has been deleted yet
    Record(kNoon + kHour);
    store().UpdateFullState();
    store().UpdateFullState();
    EXPECT_THAT(logged_, Contains("start DB overwrite.").Times(1));
    EXPECT_EQ(store().GetDBAllocedInfo()->used, store().GetDBAllocedInfo()->total);

    for (uint64_t used : {95, 96, 80, 95}) store().SendDbStgInfo({'D', 100, used, 0});
    EXPECT_THAT(logged_, Contains("HDD is almost full.").Times(2));
}

}  // namespace
}  // namespace zn
