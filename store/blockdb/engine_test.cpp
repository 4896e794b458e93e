#include "store/blockdb/engine.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>

#include <filesystem>
#include <fstream>
#include <future>
#include <random>
#include <thread>

#include "common/files/fs.h"
#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/testing/eventually.h"
#include "platform/windows/test_window.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/core/space_watch.h"
#include "store/blockdb/database.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/storage_lock.h"
#include "store/blockdb/testing/test_recorder.h"

namespace zntest {
namespace {

class Engine : public testing::Test {
 protected:
    void Create(const std::vector<uint64_t>& limits) {
        drives_ = std::make_unique<TestDrives>(limits);
        store_ = std::make_unique<TestStore>(drives_->count());
        ASSERT_EQ(store_->Create(), kStoreOk);
    }
    ~Engine() override { store_.reset(); }

    BDBEngine* engine() const { return store_->engine; }
    // One frame a second, each a key frame.
    static void Record(TestCamera& camera, int first, int last, uint32_t size = 100) {
        for (int i = first; i <= last; i++) {
            const uint32_t result = camera.Record(kStart + i * kSecond, size);
            ASSERT_TRUE(result == kStoreOk || result == kStoreNewFile) << std::hex << result;
        }
    }
    // Plays a table from its first frame. Returns how many seconds after kStart each frame lies.
    std::vector<int> Play(uint32_t channel, const char16_t* table = u"_FRAME") const {
        std::vector<int> seconds;
        BDBTableReader* reader;
        EXPECT_EQ(engine()->OpenTableReader(table, channel, &reader), kStoreOk);
        for (uint32_t found = reader->SeekTime(1, kReadForward); found == kStoreOk;) {
            utime time;
            reader->GetReadTime(&time);
            seconds.push_back(static_cast<int>((time - kStart) / kSecond));
            found = reader->ReadNext(1);
        }
        engine()->CloseTableReader(reader);
        return seconds;
    }
    static std::vector<int> Seconds(int first, int last) {
        std::vector<int> seconds;
        for (int i = first; i <= last; i++) seconds.push_back(i);
        return seconds;
    }
    BDBStorage& StorageAt(int position) const { return storage_at(engine(), position); }
    // Opens the store anew on a drive that is nearly full.
    void ReopenFull() {
        store_->Close();
        limit_ = 4000 * kMiB - platform::drive_space(u'D')->free + kSpaceHighMark - kMiB;
        drives_->Attach(u'D', limit_);
        ASSERT_EQ(store_->Open(), kStoreOk);
    }
    // Changes the drive's limit so that exactly `bytes` are free.
    void SetFree(uint64_t bytes) {
        wait_for_drive(StorageAt(0));
        StorageAt(0).RefreshSpace();
        limit_ += bytes - StorageAt(0).free_space();
        drives_->Attach(u'D', limit_);
        StorageAt(0).RefreshSpace();
        ASSERT_EQ(StorageAt(0).free_space(), bytes);
    }
    static constexpr uint64_t kEnough = kSpaceLowMark + kOverwriteStep;

    std::vector<tagEXTTLItem> Spans(int drive, uint32_t channel) const {
        std::vector<tagEXTTLItem> items;
        read_timeline(store_->Path(drive), channel, &items);
        return items;
    }

    std::unique_ptr<TestDrives> drives_;
    std::unique_ptr<TestStore> store_;
    uint64_t limit_ = 0;
};

TEST_F(Engine, SaysWhatIsMissing) {
    BDBEngine* none = nullptr;
    auto open = std::make_unique<tagBDBOpen>();
    auto create = std::make_unique<tagBDBCreate>();
    EXPECT_EQ(OpenBDBEngine(open.get(), nullptr, 100, 0), kStoreMissing);
    EXPECT_EQ(AddBDBEngine(open.get(), nullptr, 100), kStoreNoEngine);
    EXPECT_EQ(AddBDBEngine(open.get(), &none, 100), kStoreMissing);
    EXPECT_EQ(CreateBDBEngine(create.get()), kStoreNotFound);

    Create({4000 * kMiB});
    BDBTableWriter* writer;
    BDBTableReader* reader;
    EXPECT_EQ(engine()->CloseTableWriter(nullptr), kStoreBadArgument);
    EXPECT_EQ(engine()->CloseTableReader(nullptr), kStoreMissing);
    EXPECT_EQ(engine()->OpenTableWriter(nullptr, 0, 0, &writer), kStoreBadArgument);
    EXPECT_EQ(engine()->OpenTableWriter(u"_NONE", 0, 0, &writer), kStoreNotFound);
    EXPECT_EQ(engine()->OpenTableWriter(u"_FRAME", 32, 0, &writer), kStoreNotFound);
    EXPECT_EQ(engine()->OpenTableReader(u"_FRAME", 32, &reader), kStoreNotFound);
    EXPECT_EQ(engine()->CreateTable(u"_FRAME", 32, 0), kStoreRefused);
    EXPECT_EQ(engine()->AddTableField(u"_FRAME", u"_F_HEADER", 0), kStoreOk);
    EXPECT_EQ(engine()->AddTableField(u"_FRAME", u"_F_HEADER", 0), kStoreRefused);
}

TEST_F(Engine, TakesFieldsInOrderAndRecordsThatFit) {
    Create({4000 * kMiB});
    TestCamera camera(engine(), 0);
    BDBTableWriter& writer = *camera.writer;
    EXPECT_EQ(writer.SetCommitMode(1), 60000);
    EXPECT_EQ(writer.SetCommitMode(0), 5000);
    writer.BeginRecord(100);
    EXPECT_EQ(writer.WriteField(1, 1, "a", 1), kStoreOutOfOrder);
    EXPECT_EQ(writer.WriteField(0, 1, "a", 1), kStoreOk);
    EXPECT_EQ(writer.WriteField(0, 1, "b", 1), kStoreOk);
    EXPECT_EQ(writer.WriteField(1, 1, nullptr, 17 << 20), kStoreBadArgument);
    writer.SetRecordNumber(nullptr);
    writer.SetRecordTime(kStart);
    EXPECT_EQ(writer.CommitRecord(), kStoreBadArgument);
    EXPECT_EQ(Play(0), Seconds(0, -1));
}

// A file of 64 MiB is full, one byte less is not.
TEST_F(Engine, ContinuesTheNewestFileWhileItHasRoom) {
    Create({4000 * kMiB});
    for (int missing : {1, 0}) {
        SCOPED_TRACE(missing);
        TestCamera camera(engine(), missing);
        constexpr uint32_t kHead = 48 + 8;  // of a test camera's record
        const uint32_t first = camera.writer->GetFileId();
        uint32_t left = kTableFileCapacity - missing - camera.writer->GetFileEnd();
        for (int i = 0; left; i++) {
            const uint32_t size = std::min(left, 16u << 20) - 1 - kHead + (left <= 16 << 20);
            camera.Record(kStart + i, std::vector<uint8_t>(size));
            left = kTableFileCapacity - missing - camera.writer->GetFileEnd();
        }
        camera.Stop();
        wait_for_drive(StorageAt(0));  // only a trimmed file can be continued
        TestCamera next(engine(), missing);
        EXPECT_EQ(next.writer->GetFileId(), missing ? first : first + 1);
    }
}

TEST_F(Engine, ShowsReadersWhatIsBeingRecorded) {
    Create({4000 * kMiB});
    TestCamera camera(engine(), 0);
    Record(camera, 1, 10);
    camera.writer->UpdateDescriptor();
    BDBTableReader* reader;
    engine()->OpenTableReader(u"_FRAME", 0, &reader);
    ASSERT_EQ(reader->SeekTime(kStart + 10 * kSecond, kReadForward), kStoreOk);
    EXPECT_EQ(reader->ReadNext(1), kStoreNotFound);
    EXPECT_EQ(reader->StepRecord(kReadForward), kStoreAtEnd);
    Record(camera, 11, 12);
    EXPECT_EQ(reader->ReadNext(1), kStoreNotFound);
    camera.writer->UpdateDescriptor();
    EXPECT_EQ(reader->ReadNext(1), kStoreOk);
    EXPECT_EQ(reader->StepRecord(kReadForward), kStoreOk);
    utime time;
    reader->GetReadTime(&time);
    EXPECT_EQ(time, kStart + 12 * kSecond);

    EXPECT_EQ(reader->HasRecordAt(kStart + 5 * kSecond, nullptr), 1);
    EXPECT_EQ(reader->HasRecordAt(kStart, nullptr), 0);
    uint32_t count;
    reader->ScanSize(kStart + 3 * kSecond, kStart + 7 * kSecond, &count);
    EXPECT_EQ(count, 5u);
    EXPECT_EQ(reader->SeekNumber(7, kStart, 0), kStoreOk);
    EXPECT_EQ(reader->SeekNumber(77, kStart, 0), kStoreNotFound);
    EXPECT_EQ(reader->SeekNumber(77, kStart, 1), kStoreOk);
    engine()->CloseTableReader(reader);
}

// --- Drives -------------------------------------------------------------------------------------

TEST(SpaceWatch, IsFullUntilThereIsPlentyAgain) {
    SpaceWatch watch(1'610'612'736);
    EXPECT_TRUE(watch.HasRoom(1'184'890'881));
    EXPECT_FALSE(watch.HasRoom(1'184'890'880));
    EXPECT_FALSE(watch.HasRoom(1'604'321'280));
    EXPECT_TRUE(watch.HasRoom(1'604'321'281));
    EXPECT_FALSE(SpaceWatch(1'500'000'000).HasRoom(1'500'000'000));
}

TEST_F(Engine, GoesOnOnAnotherDriveWhenOneVanishes) {
    Create({4000 * kMiB, 4000 * kMiB});
    TestCamera camera(engine(), 0), other(engine(), 1);
    Record(camera, 1, 10);
    Record(other, 1, 10);
    EXPECT_EQ(engine()->GetCurStoragePath(), store_->Path(0));

    platform::detach_drive(u'D');
    Record(camera, 11, 20);
    Record(other, 11, 20);
    EXPECT_EQ(engine()->GetCurStoragePath(), store_->Path(1));
    camera.writer->UpdateDescriptor();
    EXPECT_EQ(Play(0), Seconds(11, 20));

    // The drive comes back with all that was on it, and no second is lost.
    drives_->Attach(u'D', 4000 * kMiB);
    while (StorageAt(1).has_failed() && !StorageAt(1).TryDrive()) {  // its own thread tries, too
        std::this_thread::yield();
    }
    EXPECT_EQ(Play(0), Seconds(1, 20));
    Record(camera, 21, 30);
    camera.Stop();
    other.Stop();
    EXPECT_EQ(Play(0), Seconds(1, 30));
}

// A slow drive may take long to flush or to delete, but it works.
TEST_F(Engine, GoesOnOnAnotherDriveWhoseThreadIsBusy) {
    Create({4000 * kMiB, 4000 * kMiB});
    TestCamera camera(engine(), 0);
    Record(camera, 1, 10);
    std::promise<void> busy;
    BDBStorage& other = StorageAt(1);
    other.PostJob([done = busy.get_future().share()] { done.wait(); });
    ASSERT_TRUE(eventually([&] { return !other.Answers(); }));
    platform::detach_drive(u'D');
    Record(camera, 11, 20);
    EXPECT_EQ(engine()->GetCurStoragePath(), store_->Path(1));
    busy.set_value();
}

// After a start, the drive's thread looks through its folders for minutes.
TEST_F(Engine, WaitsForADrivesJobsAndNotForItsLongSteps) {
    Create({4000 * kMiB});
    std::atomic<bool> has_begun = false, done = false;
    StorageAt(0).PostSteps([&] {
        has_begun = true;
        return done.load();
    });
    ASSERT_TRUE(eventually([&] { return has_begun.load(); }));
    EXPECT_TRUE(StorageAt(0).WaitForJobs());
    done = true;
    wait_for_drive(StorageAt(0));
}

// A camera that has recorded its last picture for today keeps its file open.
TEST_F(Engine, UsesADriveAgainWhileACameraHoldsAnOldFileThere) {
    Create({4000 * kMiB});
    TestCamera camera(engine(), 0);
    Record(camera, 1, 10);
    const std::filesystem::path drive = drives_->folder() + "/D";
    BDBStorage& storage = StorageAt(0);
    storage.PostJob([&] {
        std::filesystem::rename(drive / "ZNB", drive / "away");
        EXPECT_FALSE(storage.RefreshSpace());
        Record(camera, 11, 11);
    });
    EXPECT_TRUE(eventually([] { return StorageLock(u"D:\\away").held(); }));
    storage.PostJob([&] {
        std::filesystem::rename(drive / "away", drive / "ZNB");
        EXPECT_TRUE(storage.TryDrive());
        EXPECT_TRUE(storage.FlushFiles());
    });
    wait_for_drive(storage);
    camera.Stop();
    EXPECT_EQ(Play(0), Seconds(1, 11));
}

// A camera that records nothing still holds its empty file on that drive.
TEST_F(Engine, AddsADriveAgainThatWasGivenUpWhileItWasAway) {
    Create({4000 * kMiB, 4000 * kMiB});
    const TestCamera idle(engine(), 0);
    BDBStorage& before = StorageAt(0);
    const auto given_up = std::make_unique<tagBDBCreate>();
    given_up->count = 1;
    set_path(given_up->storages[0], before.path(), 0);
    platform::detach_drive(u'D');
    EXPECT_EQ(RemoveBDBEngine(given_up.get(), engine()), kStoreCannotOpen);
    drives_->Attach(u'D', 4000 * kMiB);
    before.PostJob([&] { EXPECT_FALSE(before.TryDrive()); });
    wait_for_drive(before);
    EXPECT_EQ(store_->Open(), kStoreOk);
    EXPECT_EQ(engine()->GetStorageState(store_->Path(0)), StorageState::kWorks);
}

// The files of a table must not overlap in time, even when full drives take turns.
TEST_F(Engine, ContinuesNoFileWhenAnotherDriveHasNewerPictures) {
    constexpr uint64_t kRoom = 4000 * kMiB;
    Create({kRoom, kRoom});
    for (int second = 1; second <= 4; second++) {
        store_->Close();
        drives_->Attach(u'D', second % 2 ? kRoom : kSpaceLowMark);
        ASSERT_EQ(store_->Open(), kStoreOk);
        TestCamera camera(engine(), 0);
        EXPECT_EQ(engine()->GetCurStoragePath(), store_->Path(second % 2 ? 0 : 1));
        Record(camera, second, second);
    }
    EXPECT_EQ(Play(0), Seconds(1, 4));
    store_->Close();

    // Nor may a span that is restored after a crash cover a time that the other drive has recorded.
    for (const int drive : {0, 1}) {
        for (const char16_t* name : {u"\\01\\TimeInfo.tlx", u"\\01\\TimeInfo.bak"}) {
            EXPECT_TRUE(fs_del_file((store_->Path(drive) + name).c_str()));
        }
        EXPECT_TRUE(mark_schema_open(store_->Path(drive), {}));
    }
    ASSERT_EQ(store_->Open(), kStoreOk);
    for (const int drive : {0, 1}) {
        wait_for_drive(StorageAt(drive));
        EXPECT_EQ(Spans(drive, 0).size(), 2u);
    }
}

TEST_F(Engine, OpensWithoutADriveThatIsGone) {
    Create({4000 * kMiB, 4000 * kMiB});
    store_->Close();
    platform::detach_drive(u'D');
    ASSERT_EQ(store_->Open(), kStoreOk);
    EXPECT_EQ(engine()->GetStorageCount(), 1);
    TestCamera camera(engine(), 0);
    Record(camera, 1, 10);
    camera.writer->UpdateDescriptor();
    EXPECT_EQ(Play(0), Seconds(1, 10));

    // The missing drive is used again as soon as it is back.
    drives_->Attach(u'D', 4000 * kMiB);
    engine()->SaveSchema();
    EXPECT_EQ(engine()->GetStorageCount(), 2);
    platform::detach_drive(u'E');
    StorageAt(0).RefreshSpace();
    Record(camera, 11, 20);
    EXPECT_EQ(engine()->GetCurStoragePath(), store_->Path(0));
    camera.Stop();
    EXPECT_EQ(Play(0), Seconds(11, 20));
    ASSERT_EQ(engine()->GetSpansAway(0).size(), 1u);
    EXPECT_EQ(engine()->GetSpansAway(0)[0].start, kStart + kSecond);
}

// The tables of a storage of the previous version have other numbers until it is converted.
TEST_F(Engine, LeavesALateStorageOfThePreviousVersionToTheNextStart) {
    Create({4000 * kMiB, 4000 * kMiB});
    store_->Close();
    SchemaImage image = read_schema(u"D:\\ZNB")->image;
    image.head.version = kOldSchemaVersion;
    ASSERT_TRUE(write_schema(u"D:\\ZNB", image));
    platform::detach_drive(u'D');
    ASSERT_EQ(store_->Open(), kStoreOk);
    drives_->Attach(u'D', 4000 * kMiB);
    engine()->SaveSchema();
    EXPECT_EQ(engine()->GetStorageCount(), 1);
    EXPECT_EQ(TestStore(1).Create(), kStoreOldVersion);
    store_->Close();
    EXPECT_EQ(store_->Open(), kStoreOldVersion);
}

TEST_F(Engine, OpensALateStorageThatHasNoMark) {
    Create({4000 * kMiB, 4000 * kMiB});
    store_->Close();
    platform::detach_drive(u'D');
    ASSERT_EQ(store_->Open(), kStoreOk);
    constexpr StateRecord kLeftByAnEarlierVersion;
    std::fstream(drives_->folder() + "/D/ZNB/dbschema.dat", std::ios::in | std::ios::out)
        .seekp(sizeof(StoreFileHead))
        .write(reinterpret_cast<const char*>(&kLeftByAnEarlierVersion), sizeof(StateRecord));
    drives_->Attach(u'D', 4000 * kMiB);
    EXPECT_TRUE(eventually([&] { return engine()->GetStorageCount() == 2; }));
}

// Each event opens a new writer. While another drive is away, this writer must still continue the
// last event's file: a dead drive may stay in the list for months, and there would be a file for
// each event.
TEST_F(Engine, ContinuesTheSameFileWhileAnotherDriveIsAway) {
    Create({4000 * kMiB, 4000 * kMiB});
    store_->Close();
    platform::detach_drive(u'E');
    ASSERT_EQ(store_->Open(), kStoreOk);
    std::vector<int> files;
    for (int event = 1; event <= 3; event++) {
        TestCamera camera(engine(), 0);
        Record(camera, event, event);
        camera.Stop();
        wait_for_drive(StorageAt(0));  // its thread cuts the file to its length
        files.push_back(StorageAt(0).FindFileList({kFrameTable, 0})->count());
    }
    EXPECT_EQ(files, std::vector(3, files[0]));
    EXPECT_EQ(Play(0), Seconds(1, 3));
}

TEST_F(Engine, BeginsANewFileWhenADriveThatIsAwayHasNewerPictures) {
    constexpr uint64_t kRoom = 4000 * kMiB;
    const auto record = [](TestStore& store, int first, int last) {
        ASSERT_EQ(store.Open(), kStoreOk);
        TestCamera camera(store.engine, 0);
        Record(camera, first, last);
        camera.Stop();
        store.Close();
    };
    for (const bool is_given_up : {false, true}) {
        SCOPED_TRACE(is_given_up);
        store_.reset();
        drives_.reset();
        Create({kRoom, kSpaceLowMark});
        store_->Close();
        record(*store_, 1, 2);
        drives_->Attach(u'D', kSpaceLowMark);
        drives_->Attach(u'E', kRoom);
        record(*store_, 3, 4);
        drives_->Attach(u'D', kRoom);
        TestStore rest(is_given_up ? 1 : 2);
        if (!is_given_up) platform::detach_drive(u'E');
        record(rest, 5, 6);
        drives_->Attach(u'E', kRoom);
        ASSERT_EQ(store_->Open(), kStoreOk);
        EXPECT_EQ(Play(0), Seconds(1, 6));
    }
}

// The recorder starts without its disk and records into a new storage at the same path. Then the
// disk is mounted over that path, just before a timeline is written, and later it is pulled out
// again.
TEST_F(Engine, KeepsTheListsOfTwoStoragesAtOnePathApart) {
    namespace fs = std::filesystem;
    Create({4000 * kMiB});
    const fs::path drive = drives_->folder() + "/D";
    const fs::path place = drive / "ZNB", away = drive / "away", covered = drive / "covered";
    {
        TestCamera camera(engine(), 0);
        Record(camera, 1, 20);
    }
    store_->Close();
    fs::rename(place, away);
    ASSERT_EQ(store_->Create(), kStoreOk);
    const auto plays = [&](int first, int last) {
        return eventually([&] {
            return Play(0) == Seconds(first, last) && Spans(0, 0).size() == 1 &&
                   Spans(0, 0)[0].start == kStart + first * kSecond;
        });
    };
    {
        TestCamera camera(engine(), 0);
        Record(camera, 100, 110);
        fs::rename(place, covered);
        fs::rename(away, place);
    }
    EXPECT_TRUE(plays(1, 20));

    fs::rename(place, away);
    ASSERT_TRUE(eventually([&] {
        engine()->IsStorageReady();  // asks for the storage's room, as before each picture
        return StorageLock(u"D:\\away").held();
    }));
    fs::rename(covered, place);
    EXPECT_TRUE(plays(100, 110));
    store_->Close();
    ASSERT_EQ(store_->Open(), kStoreOk);
    EXPECT_TRUE(plays(100, 110));
}

// A disk dies, and another one is put in. Only this process sees the mounts, and they end with it.
const Part disk_user("records on disks", [](Channel& parent) -> int {
    const std::string folder = part_arguments()[0];
    const auto mount_disk = [&] {
        return mount("none", folder.c_str(), "tmpfs", 0, "size=4000M") == 0;
    };
    const bool mounted = unshare(CLONE_NEWNS) == 0 &&
                         mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                         mount_disk();
    parent.say(mounted ? "mounted" : "may not mount");
    if (!mounted) return 0;
    platform::set_drive({u'D', platform::DriveKind::kFixed, false, false, u"", folder, 0});
    TestStore store(1);
    EXPECT_EQ(store.Create(), kStoreOk);
    TestCamera camera(store.engine, 0);
    int second = 0;
    const auto records = [&] {
        return (camera.Record(kStart + ++second * kSecond, 100) & ~kStoreNewFile) == kStoreOk;
    };
    EXPECT_TRUE(records());

    EXPECT_EQ(umount2(folder.c_str(), MNT_DETACH), 0);
    EXPECT_TRUE(eventually([&] { return !records(); }));
    EXPECT_TRUE(std::filesystem::is_empty(folder)) << "the bare folder is no disk";
    EXPECT_TRUE(mount_disk());
    EXPECT_TRUE(eventually(records));
    EXPECT_TRUE(fs_is_dir(u"D:\\ZNB\\01"));
    camera.Stop();
    store.Close();
    platform::detach_drive(u'D');
    return testing::Test::HasFailure();
});

TEST(NewDisk, IsRecordedToInThePlaceOfADeadOne) {
    const TempFolder folder;
    Process user("records on disks", {folder.path()});
    if (user.hear() != "mounted") GTEST_SKIP() << "needs the right to mount a disk";
    EXPECT_EQ(user.wait(), 0);
}

TEST_F(Engine, MakesRoomOnADriveThatSomebodyElseFilled) {
    Create({4000 * kMiB});
    TestCamera camera(engine(), 0);
    for (int i = 0; i < 5; i++) {
        camera.writer->OpenNewFile();
        Record(camera, i * 10, i * 10 + 9, 100'000);
    }
    wait_for_drive(StorageAt(0));  // its thread trims the other files
    // Not a byte is free now. Only the last file has a little room left, because files take their
    // space in steps.
    const uint64_t used = 4000 * kMiB - platform::drive_space(u'D')->free;
    drives_->Attach(u'D', used);
    StorageAt(0).RefreshSpace();
    Record(camera, 50, 199, 100'000);
    EXPECT_TRUE(camera.overwritten);
    EXPECT_EQ(engine()->IsStorageReady(), 1);
}

// If the store did not notice the deleted files, a full drive would stay full, and each new file
// would push out the previous one.
TEST_F(Engine, GetsTheRoomOfFilesThatAreDeletedByHand) {
    Create({4000 * kMiB});
    const std::string folder = drives_->folder() + "/D/ZNB";
    {
        TestCamera camera(engine(), 0);
        for (int i = 0; i < 2; i++) {
            camera.writer->OpenNewFile();
            Record(camera, i * 100, i * 100 + 49, 1'000'000);
        }
    }
    wait_for_drive(StorageAt(0));
    const uint64_t free = platform::drive_space(u'D')->free;
    const auto list = StorageAt(0).FindFileList({kFrameTable, 0});
    const uint32_t first = list->FirstNotHeld()->file_id;
    ASSERT_TRUE(std::filesystem::remove(
        platform::native_path(table_path(store_->Path(0), list->key(), first) + u".tbl")));
    StorageAt(0).Delete(list, first);
    EXPECT_NEAR(platform::drive_space(u'D')->free, free + 50'000'000, kMiB);

    // The same for files that are deleted while the recorder does not run, on a drive that also
    // holds many other files.
    store_->Close();
    for (int i = 0; i < 1100; i++) std::ofstream(drives_->folder() + "/D/" + std::to_string(i));
    std::filesystem::remove_all(folder + "/01");
    const auto is_empty = [] { return platform::drive_space(u'D')->free > 3999 * kMiB; };
    ASSERT_EQ(store_->Open(), kStoreOk);
    EXPECT_TRUE(eventually(is_empty));

    // A file that was copied there counts once, even when the drive was away for a moment.
    const std::string copy = drives_->folder() + "/D/copy";
    ASSERT_TRUE(
        platform::File::open(u"D:\\copy", platform::kFileWrite | platform::kFileCreateAlways)
            ->resize(100 * kMiB));
    platform::detach_drive(u'D');
    ASSERT_FALSE(StorageAt(0).RefreshSpace());
    std::filesystem::resize_file(copy, 150 * kMiB);
    drives_->Attach(u'D', 4000 * kMiB);
    EXPECT_TRUE(
        eventually([] { return (platform::drive_space(u'D')->free + kMiB / 2) / kMiB == 3850; }));
    std::filesystem::remove(copy);

    store_->Close();
    std::filesystem::remove_all(folder);
    ASSERT_EQ(store_->Create(), kStoreOk);
    EXPECT_TRUE(eventually(is_empty));
}

// The limit is smaller than the space that must stay free. Deleting all recordings would not free
// that much, so the store must not try.
TEST_F(Engine, KeepsRecordingsWhenTheLimitIsBelowWhatMustStayFree) {
    Create({4000 * kMiB});
    StorageAt(0).AddUnlisted(2000 * kMiB);  // as if they had been recorded
    drives_->Attach(u'D', 1200 * kMiB);
    StorageAt(0).RefreshSpace();
    EXPECT_FALSE(StorageAt(0).IsTooSmall());
    drives_->Attach(u'D', 500 * kMiB);
    StorageAt(0).RefreshSpace();
    EXPECT_TRUE(StorageAt(0).IsTooSmall());
}

// To add up the lengths of a million files takes minutes, in which nothing would be recorded.
TEST_F(Engine, KnowsHowFullADriveIsWithoutALookAtEachFile) {
    Create({4000 * kMiB});
    {
        TestCamera camera(engine(), 0);
        Record(camera, 1, 100, 1'000'000);
        int64_t used, events;
        engine()->GetUsedSize(used, events);
        EXPECT_NEAR(used, 100'000'000, kMiB);
    }
    store_->Close();
    const uint64_t free = platform::drive_space(u'D')->free;
    // Only a look at each file would find the last one, which is large.
    const std::string folder = drives_->folder() + "/D/ZNB/01/unlisted";
    for (int i = 0; i <= 1000; i++) std::ofstream(folder + std::to_string(i));
    std::filesystem::resize_file(folder + "1000", 2000 * kMiB);
    platform::detach_drive(u'D');
    ASSERT_FALSE(platform::drive_space(u'D'));
    drives_->Attach(u'D', 4000 * kMiB);
    ASSERT_EQ(store_->Open(), kStoreOk);
    EXPECT_NEAR(StorageAt(0).free_space(), free, kMiB);
}

// Two cameras record, the oldest files go, schemas are saved, and three viewers jump about.
TEST_F(Engine, IsPlayedWhileItRecordsAndOverwrites) {
    Create({4000 * kMiB});
    std::vector<std::unique_ptr<TestCamera>> cameras;
    for (uint32_t i = 0; i < 2; i++) {
        cameras.push_back(std::make_unique<TestCamera>(engine(), i));
        Record(*cameras[i], 1, 300, 20'000);
        cameras[i]->Stop();
    }
    ReopenFull();
    for (uint32_t i = 0; i < 2; i++) cameras[i] = std::make_unique<TestCamera>(engine(), i);
    SetFree(kEnough - kMiB);

    std::atomic<int> recording = 2;
    std::vector<std::thread> threads;
    for (auto& camera : cameras) {
        threads.emplace_back([&] {
            for (int first = 301; first < 2000; first += 50) {
                Record(*camera, first, first + 49, 20'000);
                camera->writer->OpenNewFile();
            }
            recording--;
        });
    }
    threads.emplace_back([&] {
        while (recording) engine()->SaveSchema();
    });
    std::atomic<int> played = 0;
    for (int viewer = 0; viewer < 3; viewer++) {
        threads.emplace_back([&, viewer] {
            std::mt19937 random(viewer);
            BDBTableReader* reader;
            engine()->OpenTableReader(u"_FRAME", viewer % 2, &reader);
            while (recording) {
                const bool forward = random() % 2;
                int64_t number = 0, next = 0;
                // There may be nothing to find: not recorded yet, or overwritten already.
                if (reader->SeekTime(kStart + random() % 2000 * kSecond,
                                     forward ? kReadForward : kReadBackward)) {
                    continue;
                }
                for (int i = 0; i < 60; i++, played++) {
                    EXPECT_TRUE(is_frame_whole(*reader, viewer % 2));
                    reader->GetReadNumber(&number);
                    if (reader->ReadNext(forward) != kStoreOk) break;
                    reader->GetReadNumber(&next);
                    EXPECT_TRUE(forward ? next > number : next == number - 1) << number << next;
                }
            }
            engine()->CloseTableReader(reader);
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_TRUE(cameras[0]->overwritten || cameras[1]->overwritten);
    EXPECT_GT(played, 100);
}

// --- What is deleted ----------------------------------------------------------------------------

TEST_F(Engine, OverwritesTheOldestFileAndSaysSo) {
    Create({4000 * kMiB});
    for (uint32_t channel : {1, 0}) {
        TestCamera camera(engine(), channel);
        Record(camera, 10 - channel, 20);
        camera.writer->OpenNewFile();
        Record(camera, 21, 30);
    }
    ReopenFull();
    int channel;
    utime first, last;
    engine()->GetCoreState(&channel, &first, &last);
    EXPECT_EQ(channel, -1);

    std::vector<std::pair<Param, Param>> told;
    const uint32_t message = platform::register_message(u"ZN_STOP_FRAME_MSG");
    platform::TestWindow window([&](uint32_t number, Param wParam, Param lParam) -> Param {
        if (number == message) told.emplace_back(wParam, lParam);
        return 0;
    });

    BDBTableWriter* writer;
    engine()->OpenTableWriter(u"_FRAME", 5, 0, &writer);
    SetFree(kEnough);
    EXPECT_EQ(writer->RunOverwrite(), kStoreOk);
    SetFree(kSpaceLowMark);
    engine()->SetRetentionWord(1);
    EXPECT_EQ(writer->RunOverwrite(), kStoreAllFull);
    engine()->SetRetentionWord(0);
    EXPECT_EQ(writer->RunOverwrite(), kStoreOverwritten);

    engine()->GetCoreState(&channel, &first, &last);
    EXPECT_EQ(last, kStart + 20 * kSecond);
    EXPECT_TRUE(engine()->TakeOverwrittenEvents().empty());
    EXPECT_EQ(Play(channel), Seconds(21, 30));
    EXPECT_EQ(Play(1 - channel).size(), channel == 0 ? 22u : 21u);
    wait_for_drive(StorageAt(0));
    EXPECT_EQ(Spans(0, channel).front().start, kStart + 21 * kSecond);
    for (platform::MSG next; told.empty() && platform::get_message(next);) {
        platform::dispatch_message(next);
    }
    EXPECT_EQ(told.front(), std::pair(Param{0}, Param{1}));
    engine()->CloseTableWriter(writer);
}

// Deleting a file takes as long as writing many pictures, so the drive's own thread does it.
TEST_F(Engine, OverwritesWithoutWaitingForTheDriveAndNoMoreThanItMust) {
    Create({4000 * kMiB});
    {
        TestCamera camera(engine(), 0);
        for (int first : {1, 11, 21}) {
            camera.writer->OpenNewFile();
            Record(camera, first, first + 9);
        }
    }
    ReopenFull();
    TestCamera writer(engine(), 5);
    SetFree(kSpaceLowMark);
    std::promise<void> busy;
    StorageAt(0).PostJob([done = busy.get_future().share()] { done.wait(); });

    const std::u16string oldest = table_path(store_->Path(0), {kFrameTable, 0}, 1) + u".tbl";
    EXPECT_EQ(writer.writer->RunOverwrite(), kStoreOverwritten);
    EXPECT_EQ(writer.writer->RunOverwrite(), kStoreOk);
    EXPECT_EQ(Play(0), Seconds(11, 30));
    EXPECT_TRUE(fs_is_exist(oldest.c_str()));
    busy.set_value();
    writer.Stop();
    store_->Close();
    EXPECT_FALSE(fs_is_exist(oldest.c_str()));
}

// A file that is being recorded is never deleted, so sixteen large ones would need all the room.
TEST_F(Engine, EachCameraKeepsHalfOfWhatASmallDriveCanHold) {
    constexpr uint64_t kRoom = 400 * kMiB;
    constexpr int kCameras = 16, kFrame = 128 * 1024, kPossible = kRoom / kCameras / kFrame;
    Create({kSpaceLowMark + kRoom});
    std::vector<std::unique_ptr<TestCamera>> cameras;
    for (int i = 0; i < kCameras; i++) {
        cameras.push_back(std::make_unique<TestCamera>(engine(), i));
    }
    for (int second = 1; second <= 3 * kPossible; second++) {
        for (auto& camera : cameras) Record(*camera, second, second, kFrame);
        if (second < kPossible || second % 10) continue;
        wait_for_drive(StorageAt(0));
        EXPECT_GE(platform::drive_space(u'D')->free, kSpaceLowMark);
        for (auto& camera : cameras) {
            utime oldest = 0;
            camera->writer->GetLastKeyInfo(&oldest);
            EXPECT_GT(second - (oldest - kStart) / kSecond, kPossible / 2);
        }
    }
}

// Overwriting frees kOverwriteStep at once on a large drive. Here that would delete all recordings.
TEST_F(Engine, KeepsMinutesOfEachCameraOnDrivesWithLittleRoom) {
    constexpr uint64_t kRoom = 60 * kMiB;
    constexpr int kCameras = 16, kFrame = 128 * 1024, kPossible = 2 * kRoom / kCameras / kFrame;
    Create({kSpaceLowMark + kRoom, kSpaceLowMark + kRoom});
    std::vector<std::unique_ptr<TestCamera>> cameras;
    for (int i = 0; i < kCameras; i++) {
        cameras.push_back(std::make_unique<TestCamera>(engine(), i));
    }
    for (int second = 1; second <= 4 * kPossible; second++) {
        for (auto& camera : cameras) Record(*camera, second, second, kFrame);
        for (int drive : {0, 1}) wait_for_drive(StorageAt(drive));
        if (second < kPossible) continue;
        for (auto& camera : cameras) EXPECT_GT(Play(camera->channel).size(), kPossible / 4u);
    }
}

TEST_F(Engine, KeepsRecordingsForAPeriod) {
    Create({4000 * kMiB});
    utime now = kStart + 15 * kHour + 42 * kSecond;
    EXPECT_EQ(engine()->ApplyRetention(&now), 1u);
    TestCamera camera(engine(), 0), idle(engine(), 1);
    Record(idle, 1, 10);
    Record(camera, 1, 100);
    camera.writer->OpenNewFile();
    Record(camera, 101, 300);
    engine()->SetRetention(1, 10 * kHour, 2, 1);

    // The cut is made at a whole minute: 3 minutes after kStart, not 3 minutes and 42 seconds.
    now = kStart + 10 * kHour + 3 * kMinute + 42 * kSecond;
    EXPECT_EQ(camera.writer->GetRetentionCut(0, now), kStart + 3 * kMinute);
    EXPECT_EQ(engine()->ApplyRetention(&now), kStoreOk);
    EXPECT_EQ(Play(1), Seconds(0, -1));  // deleted, though `idle` had the file open
    camera.Stop();
    EXPECT_EQ(Spans(0, 0).front().start, kStart + 3 * kMinute);
    engine()->ApplyRetention(&now);
    EXPECT_EQ(Play(0), Seconds(180, 300));
}

// Deleting months takes minutes: time enough for the owner to notice a mistake. Recordings that are
// still there must stay on the timeline.
TEST_F(Engine, StopsDeletingWhenTheKeepPeriodBecomesLonger) {
    Create({4000 * kMiB});
    TestCamera camera(engine(), 0);
    Record(camera, 1, 10);
    camera.writer->OpenNewFile();
    Record(camera, 11, 20);
    camera.Stop();
    std::promise<void> before, begun, after;
    StorageAt(0).PostJob([&] { before.get_future().wait(); });
    const utime now = kStart + 2 * kDay;
    engine()->SetRetention(1, kHour, 1, 1);
    TestCamera other(engine(), 0);
    EXPECT_GT(other.writer->GetRetentionCut(0, now), 0);
    StorageAt(0).PostJob([&] {
        begun.set_value();
        after.get_future().wait();
    });
    before.set_value();
    begun.get_future().wait();
    engine()->SetRetention(1, 3 * kDay, 2, 3);
    after.set_value();
    EXPECT_EQ(engine()->ApplyRetention(&now), kStoreOk);
    EXPECT_EQ(Play(0), Seconds(1, 20));
    const auto spans = Spans(0, 0);
    ASSERT_FALSE(spans.empty());
    EXPECT_EQ(spans.front().start, kStart + kSecond);
}

TEST_F(Engine, DeletesLaterRecordingsWhenTheClockIsSetBack) {
    Create({4000 * kMiB});
    utime time = 0;
    EXPECT_EQ(engine()->CutTimelinesAfter(&time), kStoreBadArgument);
    TestCamera camera(engine(), 0), later(engine(), 1);
    Record(camera, 1, 100);
    Record(later, 90, 100);
    time = kStart + 50 * kSecond + 1;
    EXPECT_EQ(engine()->CutTimelinesAfter(&time), kStoreOk);
    EXPECT_EQ(Play(0), Seconds(1, 50));
    EXPECT_EQ(Play(1), Seconds(0, -1));
    EXPECT_EQ(Spans(0, 0).back().end, time);
    // New recordings do not get mixed up with those that were cut.
    Record(camera, 51, 70);
    camera.Stop();
    EXPECT_EQ(Play(0), Seconds(1, 70));
}

// The lists are saved every ten minutes, so after a power cut they may name files that were
// deleted.
TEST_F(Engine, KeepsNewRecordingsWhenThePowerFailsAfterTheClockWasSetBack) {
    Create({4000 * kMiB});
    TestCamera camera(engine(), 0);
    Record(camera, 1, 3);
    camera.writer->OpenNewFile();
    Record(camera, 4, 7);
    for (int file = 2; file < 5; file++) {
        camera.writer->OpenNewFile();
        Record(camera, file * 10, file * 10 + 5);
    }
    engine()->SaveSchema();
    const utime time = kStart + 5 * kSecond;
    EXPECT_EQ(engine()->CutTimelinesAfter(&time), kStoreOk);
    for (int second = 6; second <= 12; second++) {
        camera.writer->OpenNewFile();
        Record(camera, second, second);
    }
    camera.writer->UpdateDescriptor();
    wait_for_drive(StorageAt(0));
    const std::filesystem::path disk = drives_->folder() + "/D", then = drives_->folder() + "/then";
    copy(disk, then, std::filesystem::copy_options::recursive);
    camera.Stop();
    store_->Close();
    remove_all(disk);
    rename(then, disk);
    ASSERT_EQ(store_->Open(), kStoreOk);
    engine()->WaitForTimelines();
    EXPECT_EQ(Spans(0, 0).back().end, kStart + 12 * kSecond);
    wait_for_drive(StorageAt(0));
    EXPECT_EQ(Play(0), Seconds(1, 12));
}

// A crash is not the only reason for unsaved lists: somebody may remove the drive while recordings
// are deleted, and add it again.
TEST_F(Engine, ShowsNoDeletedRecordingsAfterACrashBeforeTheListsAreSaved) {
    Create({4000 * kMiB});
    TestCamera camera(engine(), 0);
    for (int file = 0; file < 10; file++) {
        Record(camera, file * 10, file * 10 + 9);
        camera.writer->OpenNewFile();
    }
    camera.Stop();
    engine()->SaveSchema();
    const std::filesystem::path store = drives_->folder() + "/D/ZNB";
    copy_file(store / "dbschema.dat", store / "before.dat");
    const utime time = kStart + 5 * kSecond;
    EXPECT_EQ(engine()->CutTimelinesAfter(&time), kStoreOk);
    store_->Close();
    rename(store / "before.dat", store / "dbschema.dat");
    ASSERT_EQ(store_->Open(), kStoreOk);
    EXPECT_LT(Spans(0, 0).back().end, kStart + 10 * kSecond);
}

// If the drive kept its old pictures, they would be played along with the new ones of the same
// time.
TEST_F(Engine, DeletesLaterRecordingsOnADriveThatWasAwayWhenItIsBack) {
    Create({4000 * kMiB, 4000 * kMiB});
    TestCamera before(engine(), 0);
    Record(before, 1, 10);
    before.Stop();
    BDBStorage& away = StorageAt(0);
    platform::detach_drive(u'D');
    EXPECT_FALSE(away.RefreshSpace());
    const utime time = kStart + 5 * kSecond;
    EXPECT_EQ(engine()->CutTimelinesAfter(&time), kStoreOk);
    TestCamera camera(engine(), 0);
    Record(camera, 6, 7);
    camera.writer->UpdateDescriptor();
    EXPECT_EQ(Play(0), Seconds(6, 7));

    {
        // The lock imitates a long deletion on the drive that is back. Meanwhile the camera must
        // not record there, because its new pictures would be deleted, too.
        const CsGuard guard(away.cut_lock);
        drives_->Attach(u'D', 4000 * kMiB);
        EXPECT_TRUE(eventually([&] { return !away.has_failed(); }));
        Record(camera, 8, 9);
        camera.Stop();
    }
    wait_for_drive(away);
    EXPECT_EQ(Spans(0, 0).back().end, time);
    EXPECT_EQ(Play(0), Seconds(1, 9));
}

TEST_F(Engine, KeepsLaterRecordingsOnADriveThatAnotherRecorderHasUsed) {
    for (const bool since_the_start : {false, true}) {
        SCOPED_TRACE(since_the_start);
        store_.reset();
        drives_.reset();
        Create({4000 * kMiB, 4000 * kMiB});
        TestCamera before(engine(), 0);
        Record(before, 1, 10);
        before.Stop();
        if (since_the_start) store_->Close();
        platform::detach_drive(u'D');
        if (since_the_start) {
            ASSERT_EQ(store_->Open(), kStoreOk);
        }
        EXPECT_EQ(StorageAt(0).RefreshSpace(), since_the_start);
        const utime time = kStart + 5 * kSecond;
        EXPECT_EQ(engine()->CutTimelinesAfter(&time), kStoreOk);

        platform::set_drive({.letter = u'K',
                             .kind = platform::DriveKind::kFixed,
                             .usb = false,
                             .formattable = false,
                             .label = u"",
                             .folder = drives_->folder() + "/D",
                             .limit = 0});
        auto open = std::make_unique<tagBDBOpen>();
        open->flags = kOpenRecording;
        open->count = 1;
        set_path(open->storages[0], u"K:\\ZNB", 1 << 30);
        BDBEngine* other = nullptr;
        ASSERT_TRUE(eventually([&] { return !OpenBDBEngine(open.get(), &other, kAnyKind, 0); }));
        TestCamera elsewhere(other, 0);
        Record(elsewhere, 11, 12);
        elsewhere.Stop();
        CloseBDBEngine(other);
        platform::detach_drive(u'K');
        drives_->Attach(u'D', 4000 * kMiB);
        EXPECT_TRUE(eventually([&] {
            engine()->SaveSchema();
            return engine()->GetStorageState(store_->Path(0)) == StorageState::kWorks;
        }));
        EXPECT_EQ(Play(0), Seconds(1, 12));
    }
}

// A camera that seldom records holds its file open for days. A file that begins with an old event
// may also hold yesterday's.
TEST_F(Engine, OverwritesNeitherOpenFilesNorThoseWithNewEvents) {
    Create({4000 * kMiB});
    TestCamera camera(engine(), 0), closed(engine(), 2, u"_EVENT");
    Record(closed, 2, 2);
    for (int i = 1; i <= 5; i++) {
        camera.writer->OpenNewFile();
        Record(camera, i * 10, i * 10 + 9);
    }
    Record(closed, 35, 35);
    closed.Stop();
    camera.Stop();
    ReopenFull();

    TestCamera seldom(engine(), 1, u"_AUDIO"), writer(engine(), 5);
    engine()->SetRetentionWord(1);
    Record(seldom, 1, 1);
    engine()->SetRetentionWord(0);
    for (int first : {20, 30}) {
        SetFree(kSpaceLowMark);
        EXPECT_EQ(writer.writer->RunOverwrite(), kStoreOverwritten);
        EXPECT_EQ(Play(0), Seconds(first, 59));
    }
    EXPECT_EQ(Play(1, u"_AUDIO"), Seconds(1, 1));
    EXPECT_EQ(Play(2, u"_EVENT"), (std::vector{2, 35}));
}

}  // namespace
}  // namespace zntest
