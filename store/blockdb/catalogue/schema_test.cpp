#include "store/blockdb/catalogue/schema_file.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/testing/eventually.h"
#include "store/blockdb/catalogue/identity.h"
#include "store/blockdb/testing/test_recorder.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zntest {
namespace {

namespace fs = std::filesystem;

std::vector<uint8_t> without_digest(std::vector<uint8_t> schema) {
    std::fill_n(&schema[76], 16, 0);
    return schema;
}

class Schema : public testing::Test {
 protected:
    Schema() { EXPECT_EQ(store_.Create(), kStoreOk); }

    std::string Path(const char* name) const { return drives_.folder() + "/D/ZNB/" + name; }
    std::vector<uint8_t> Read(const char* name) const {
        std::ifstream file(Path(name), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    // Replaces the file in one step, because an open store deletes a file that it finds empty.
    void Write(const char* name, const std::vector<uint8_t>& bytes) const {
        std::ofstream(Path("new"), std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        fs::rename(Path("new"), Path(name));
    }
    void Record(utime start, int frames) {
        TestCamera camera(store_.engine, 0);
        for (int i = 0; i < frames; i++) camera.Record(start + i * 1000, 100);
    }
    // Waits until the drive's own thread has deleted the file.
    bool Goes(const char* name) const {
        return eventually([&] { return !fs::exists(Path(name)); });
    }
    int CountFrames() {
        BDBTableReader* reader;
        int count = 0;
        if (store_.engine->OpenTableReader(u"_FRAME", 0, &reader) != kStoreOk) return -1;
        for (uint32_t found = reader->SeekTime(1, kReadForward); found == kStoreOk; count++) {
            found = reader->ReadNext(1);
        }
        store_.engine->CloseTableReader(reader);
        return count;
    }

    TestDrives drives_{{4000 * kMiB}};
    TestStore store_{1};
};

TEST_F(Schema, OfANewStorageHasTheDocumentedLayout) {
    const SchemaImage image = empty_schema({}, 7, 1 << 30, 100);
    const std::vector<uint8_t> bytes = build_schema(image);
    ASSERT_EQ(bytes.size(), 376u);
    EXPECT_EQ(
        std::vector(bytes.begin(), bytes.begin() + 12),
        (std::vector<uint8_t>{0x93, 0xA4, 0x20, 0x83, 0x29, 0xC0, 0x20, 0x39, 2, 0, 0x10, 0}));
    EXPECT_EQ(std::vector(bytes.end() - 4, bytes.end()), (std::vector<uint8_t>{2, 0, 0x10, 0}));
    EXPECT_EQ(bytes[140], 56);  // the size of the identity record
    EXPECT_EQ(bytes[196], 32);  // the size of the storage record
    EXPECT_EQ(bytes[200], 7);
    EXPECT_EQ(build_schema(schema_for_found_files({}, 1, 1 << 30)).size(), 7672u);
}

// Without a digest, some damage goes unnoticed, but nothing is read beyond the file's end.
TEST_F(Schema, ThatIsDamagedAnywhereIsRefused) {
    Record(kStart, 3);
    store_.Close();
    const std::vector<uint8_t> good = Read("dbschema.dat");
    ASSERT_TRUE(parse_schema(good));
    int refused = 0;
    for (size_t place = 0; place < good.size(); place++) {
        std::vector<uint8_t> bad = good;
        bad[place] ^= 0xFF;
        EXPECT_FALSE(parse_schema(bad)) << place;
        refused += !parse_schema(without_digest(bad));
    }
    EXPECT_GT(refused, 1000);
    EXPECT_TRUE(parse_schema(without_digest(good)));
    for (size_t size = 0; size < good.size(); size++) {
        EXPECT_FALSE(parse_schema(std::span(good).first(size)));
    }
}

TEST_F(Schema, IsReplacedFromItsBackupOrFromTheTableFiles) {
    Record(kStart, 50);
    store_.Close();
    std::vector<uint8_t> torn = Read("dbschema.dat");
    torn.back() = 7;
    Write("dbschema.dat", torn);
    ASSERT_EQ(store_.Open(), kStoreOk);
    EXPECT_EQ(CountFrames(), 50);
    store_.Close();
    EXPECT_TRUE(parse_schema(Read("dbschema.dat")));

    for (const char* name : {"dbschema.dat", "dbschema.bak"}) fs::remove(Path(name));
    // A reader makes no new schema file...
    ASSERT_EQ(store_.Open(kOpenCatalogue), kStoreOk);
    EXPECT_EQ(CountFrames(), 50);
    EXPECT_FALSE(fs::exists(Path("dbschema.dat")));
    store_.Close();
    // ...and recording goes on.
    ASSERT_EQ(store_.Open(), kStoreOk);
    Record(kStart + kHour, 10);
    EXPECT_EQ(CountFrames(), 60);
}

TEST_F(Schema, FindsFilesThatItDoesNotListAndForgetsThoseThatAreGone) {
    Record(kStart, 10);
    store_.engine->SaveSchema();
    const std::vector<uint8_t> old = Read("dbschema.dat");  // marked as open, as after a crash
    Record(kStart + kHour, 10);
    {
        TestCamera camera(store_.engine, 0);
        camera.writer->OpenNewFile();
        camera.Record(kStart + 2 * kHour, 100);
    }
    store_.Close();
    Write("dbschema.dat", old);
    ASSERT_EQ(store_.Open(), kStoreOk);
    EXPECT_EQ(CountFrames(), 21);
    store_.Close();

    fs::remove(Path("01/01000001.tbl"));
    ASSERT_EQ(store_.Open(), kStoreOk);
    EXPECT_EQ(CountFrames(), 1);
}

// Somebody may still rescue a file that cannot be read, and the records after the damage are
// played. The empty file is deleted.
TEST_F(Schema, LeavesFilesThatItCannotRead) {
    Record(kStart, 10);
    store_.engine->SaveSchema();
    const std::vector<uint8_t> old = Read("dbschema.dat");
    store_.Close();
    Write("dbschema.dat", old);
    std::vector<uint8_t> damaged = Read("01/01000001.tbl");
    const std::vector<uint8_t> good = damaged;
    damaged[237] ^= 0xFF;  // in the first record
    Write("01/01000001.tbl", damaged);
    Write("01/01000002.tbl", std::vector(good.begin(), good.begin() + 100));
    Write("01/01000003.tbl", {});
    ASSERT_EQ(store_.Open(), kStoreOk);
    EXPECT_EQ(CountFrames(), 9);
    Record(kStart + kHour, 5);
    EXPECT_EQ(CountFrames(), 14);
    EXPECT_EQ(Read("01/01000001.tbl").size(), damaged.size());
    EXPECT_EQ(Read("01/01000002.tbl").size(), 100u);
}

TEST_F(Schema, DeletesWhatAnEarlierVersionHasDiscarded) {
    Record(kStart, 10);
    store_.Close();
    fs::rename(Path("01/01000001.tbl"), Path("01/01000001.del"));
    ASSERT_EQ(store_.Open(), kStoreOk);
    EXPECT_EQ(CountFrames(), 0);
    // The drive's own thread deletes the file, and recording does not wait for it.
    EXPECT_TRUE(Goes("01/01000001.del"));
}

// The store may be closed before the check after a crash is finished. The next open then repeats
// it.
TEST_F(Schema, IsCheckedAgainWhenTheCheckAfterACrashWasInterrupted) {
    constexpr uint32_t kLastLookedAt = kTimelineChannels - 1;
    {
        TestCamera camera(store_.engine, kLastLookedAt);
        for (int hour = 0; hour < 4; hour++) {
            camera.Record(kStart + hour * kHour, 100);
            camera.writer->OpenNewFile();
        }
    }
    store_.engine->SaveSchema();
    const std::vector<uint8_t> open = Read("dbschema.dat");
    store_.Close();
    Write("dbschema.dat", open);
    fs::remove(Path("16/010f0001.tbl"));
    fs::create_directory(Path("01"));
    for (int i = 1000; i < 3000; i++) Write(("01/0100" + std::to_string(i) + ".del").c_str(), {});
    ASSERT_EQ(store_.Open(), kStoreOk);
    store_.Close();
    ASSERT_EQ(store_.Open(), kStoreOk);
    wait_for_drive(storage_at(store_.engine, 0));
    std::vector<tagEXTTLItem> spans;
    read_timeline(store_.Path(0), kLastLookedAt, &spans);
    ASSERT_EQ(spans.size(), 1u);
    EXPECT_EQ(spans[0].start, kStart + kHour);
}

// A recorder asks for exact names only, so it renames files whose names are in capitals.
TEST_F(Schema, RecordsToAStorageWithNamesInCapitals) {
    Record(kStart, 10);
    store_.Close();
    fs::rename(Path("01/01000001.tbl"), Path("01/01000001.TBL"));
    fs::rename(Path("01/01000001.tix"), Path("01/01000001.TIX"));
    ASSERT_EQ(store_.Open(), kStoreOk);
    EXPECT_EQ(CountFrames(), 10);
    Record(kStart + kHour, 10);
    EXPECT_EQ(CountFrames(), 20);
    EXPECT_TRUE(Goes("01/01000001.TIX"));
    store_.engine->SetRetention(1, kHour, 1, 1);
    const utime now = kStart + 3 * kHour;
    store_.engine->ApplyRetention(&now);
    EXPECT_EQ(CountFrames(), 0);
    // Only the timeline and its backup are left.
    EXPECT_EQ(std::distance(fs::directory_iterator(Path("01")), {}), 2);
}

// A drive may fail to read a file when the store is opened, and read it a moment later.
TEST_F(Schema, KeepsTheRecordsOfAFileThatHoldsMoreThanListed) {
    Record(kStart, 3);
    store_.engine->SaveSchema();
    const std::vector<uint8_t> old = Read("dbschema.dat");
    Record(kStart + kMinute, 7);
    store_.Close();
    Write("dbschema.dat", old);
    const std::vector<uint8_t> good = Read("01/01000001.tbl");
    Write("01/01000001.tbl", std::vector<uint8_t>(100));
    ASSERT_EQ(store_.Open(), kStoreOk);
    Write("01/01000001.tbl", good);
    Record(kStart + kHour, 2);
    store_.Close();
    ASSERT_EQ(store_.Open(), kStoreOk);
    wait_for_drive(storage_at(store_.engine, 0));
    EXPECT_EQ(CountFrames(), 12);
}

// A schema of the previous version has no end mark, and keeps its version.
TEST_F(Schema, OfThePreviousVersionIsOpenedAndReported) {
    Record(kStart, 10);
    store_.Close();
    std::vector<uint8_t> old = without_digest(Read("dbschema.dat"));
    old[8] = 1;
    for (int i = 0; i < 4; i++) old.pop_back();
    Write("dbschema.dat", old);
    ASSERT_EQ(store_.Open(), kStoreOldVersion);
    EXPECT_EQ(CountFrames(), 10);
    store_.Close();
    EXPECT_EQ(Read("dbschema.dat")[8], 1);
}

TEST_F(Schema, OfAnotherDatabaseIsMovedAside) {
    store_.Close();
    fs::create_directory(drives_.folder() + "/D/ZNB_Free");
    auto open = std::make_unique<tagBDBOpen>();
    open->flags = kOpenRecording;
    open->count = 1;
    set_path(open->storages[0], store_.Path(0), 0);
    BDBEngine* engine = nullptr;
    // A database of kind 2, opened as one of kind 1.
    auto create = std::make_unique<tagBDBCreate>();
    create->database_id = GetGuid(2);
    create->count = 1;
    create->storages[0] = open->storages[0];
    ASSERT_EQ(CreateBDBEngine(create.get()), kStoreOk);
    EXPECT_EQ(OpenBDBEngine(open.get(), &engine, 1, 0), kStoreNotFound);
    EXPECT_EQ(engine, nullptr);
    EXPECT_EQ(open->storages[0].path[0], 0);
    EXPECT_TRUE(fs::exists(drives_.folder() + "/D/ZNB_Free(1)/dbschema.dat"));
}

TEST_F(Schema, IsNotWrittenToAnotherDiskThatWasPutInMeanwhile) {
    store_.Close();
    const std::vector<uint8_t> before = Read("dbschema.dat");
    const std::u16string path = store_.Path(0);
    EXPECT_FALSE(write_schema(path, read_schema(path)->image, [] { return false; }));
    EXPECT_EQ(Read("dbschema.dat"), before);
}

TEST_F(Schema, IsNotWrittenByThoseWhoOnlyRead) {
    Record(kStart, 10);
    store_.Close();
    std::vector<uint8_t> crashed = Read("dbschema.dat");
    crashed[72] = 1;
    Write("dbschema.dat", crashed);
    std::map<std::string, fs::file_time_type> before;
    for (const auto& entry : fs::recursive_directory_iterator(drives_.folder())) {
        before[entry.path()] = entry.last_write_time();
    }
    ASSERT_EQ(store_.Open(kOpenCatalogue), kStoreOk);
    EXPECT_EQ(CountFrames(), 10);
    EXPECT_EQ(store_.engine->SaveSchema(), kStoreMissing);
    store_.Close();
    size_t files = 0;
    for (const auto& entry : fs::recursive_directory_iterator(drives_.folder())) {
        files++;
        EXPECT_EQ(before[entry.path()], entry.last_write_time()) << entry.path();
    }
    EXPECT_EQ(files, before.size());
}

TEST(Identity, KnowsKindsByTheirTags) {
    uint8_t tag[8] = {};
    EXPECT_EQ(GetGuid(1, tag), 1);
    EXPECT_EQ(std::vector(tag, tag + 8),
              (std::vector<uint8_t>{0x98, 0x66, 0x80, 0xA0, 0xA1, 0x63, 0x27, 0x6B}));
    uint8_t untouched[8] = {9, 9, 9, 9, 9, 9, 9, 9};
    EXPECT_EQ(GetGuid(7, untouched), 1);
    EXPECT_EQ(untouched[0], 9);
    EXPECT_EQ(GetGuid(7), ZNGUID{});
    EXPECT_EQ(GetGuid(1, nullptr), 0);

    IdentityRecord mine, other, plain;
    mine.database_id = GetGuid(1);
    other.database_id = GetGuid(2);
    plain.database_id = {1, 2, 3, {4}};
    EXPECT_TRUE(BDBIdentity().Accept(mine, 1));
    EXPECT_FALSE(BDBIdentity().Accept(other, 1));
    EXPECT_TRUE(BDBIdentity().Accept(other, kAnyKind));
    BDBIdentity first;
    EXPECT_TRUE(first.Accept(plain, 1));  // made before there were tags: it gets one
    EXPECT_EQ(kind_of(first.record().database_id), 1u);
    EXPECT_FALSE(first.Accept(mine, 1));  // the same kind, another database
}

}  // namespace
}  // namespace zntest
