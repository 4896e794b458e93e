#include "store/recdb/recording_database.h"

#include <gtest/gtest.h>

#include <cstring>

#include "common/files/fs.h"
#include "store/recdb/test_database.h"

namespace zntest {
namespace {

TEST(RecordingDatabase, IsKnownByItsType) {
    TestDatabase database;
    constexpr uint8_t kType[] = {0x74, 0xAD, 0x0A, 0x19, 0x89, 0xFE, 0x32, 0x4C,
                                 0x97, 0xF8, 0xAE, 0x29, 0x02, 0x47, 0xCA, 0x02};
    ZNGUID type;
    database.engine->GetTypeId(&type);
    EXPECT_EQ(memcmp(&type, kType, sizeof(kType)), 0);
}

TEST(RecordingDatabase, RefusesRequestsOfAnotherSize) {
    TestDatabase database;
    ZNBReader* reader = nullptr;
    ZNBWrite* writer = nullptr;
    EXPECT_EQ(database.engine->CreateReader({.size = 23}, &reader), kStoreBadArgument);
    EXPECT_EQ(database.engine->CreateWriter({.size = 23}, &writer, 0), kStoreBadArgument);
    EXPECT_EQ(database.engine->CreateWriter({.channel = 32}, &writer, 0), kStoreNotFound);
    EXPECT_EQ(reader, nullptr);
    EXPECT_EQ(writer, nullptr);
}

TEST(RecordingDatabase, GetsItsSchemaBackFromTheBackup) {
    TestDatabase database({3000 * kMiB, 3000 * kMiB});
    database.Close();
    const std::u16string lost = database.folder(1) + u"\\dbschema.dat";
    fs_del_file(lost.c_str());
    EXPECT_EQ(RestoreDBSchemaData(&database.open), kStoreOk);
    EXPECT_TRUE(fs_is_exist(lost.c_str()));
    fs_del_file((database.folder(1) + u"\\dbschema.bak").c_str());
    EXPECT_EQ(RestoreDBSchemaData(&database.open), kStoreNoFile);
    database.Open();
}

TEST(RecordingDatabase, GivesADriveBackWhileItIsOpen) {
    TestDatabase database({3000 * kMiB, 3000 * kMiB});
    auto gone = std::make_unique<tagZNBCreate>();
    gone->block.count = 1;
    gone->block.storages[0] = database.open.storages[1];
    EXPECT_EQ(RemoveZNB(gone.get(), database.engine), kStoreOk);
    EXPECT_EQ(GetDBAllocStgCnt(database.engine), 1);
    const TestFrame frame(kNoon);
    EXPECT_EQ(database.Writer(0)->WriteFrame(&frame), kStoreOk);
    EXPECT_EQ(RemoveZNB(gone.get(), database.engine), kStoreNotFound) << "it has left already";
    EXPECT_EQ(RemoveZNB(nullptr, database.engine), kStoreBadArgument);
}

TEST(RecordingDatabase, TakesAnotherDriveWhileItIsOpen) {
    TestDatabase database({3000 * kMiB, 3000 * kMiB});
    database.Close();
    tagZNBOpen& open = database.open;
    const StorageEntry second = open.storages[1];
    open.count = 1;
    EXPECT_EQ(OpenZNB(&open, &database.engine, 100, 0, 0), kStoreOk);
    ZNBEngine* const engine = database.engine;
    ZNBWrite* writer = database.Writer(0);
    open.storages[0] = second;
    EXPECT_EQ(OpenZNB(&open, &database.engine, 100, 0, 0), kStoreOk);
    EXPECT_EQ(database.engine, engine);
    EXPECT_EQ(GetDBAllocStgCnt(engine), 2);
    const TestFrame frame(kNoon);
    EXPECT_EQ(writer->WriteFrame(&frame), kStoreOk);

    open.flags = 0;
    EXPECT_EQ(OpenZNB(&open, &database.engine, 100, 0, 0), kStoreMissing);
    EXPECT_EQ(database.engine, nullptr);
}

// A backup: made by copying, then opened only for reading.
TEST(RecordingDatabase, CopiesRecordings) {
    TestDatabase database;
    ZNBWrite* copy = database.Writer(7, 1);
    const TestFrame pictures[] = {TestFrame(kNoon, kRecContinuous),
                                  TestFrame(kNoon + 1000, kRecPrealarm | kRecMotion),
                                  TestFrame(kNoon + 2000, kRecMotion)};
    for (const TestFrame& picture : pictures) EXPECT_EQ(copy->WriteFrame(&picture), kStoreOk);
    const TestFrame unknown(kNoon + 3000, 0);
    EXPECT_EQ(copy->WriteFrame(&unknown), kStoreMissing);
    database.engine->CloseWriter(copy);
    database.Close();

    database.Open(258);
    EXPECT_EQ(GetLayoutCountByZNBInterface(database.engine), 1 << 7);
    ZNBReader* reader = database.Reader(7);
    tagZNBFRAME frame;
    EXPECT_EQ(reader->ReadVideo(&frame, kNoon, 1, 0), kStoreOk);
    for (const uint32_t kind : {kRecContinuous, kRecPrealarm, kRecMotion}) {
        EXPECT_EQ(frame.type, kind);
        reader->ReadVideo(&frame, frame.time + 1, 1, 0);
    }
}

}  // namespace
}  // namespace zntest
