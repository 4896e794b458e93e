#include "server/engine/recording/conversion/converter.h"

#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "server/engine/context/store/drive_scan.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/table_file_writer.h"
#include "store/blockdb/timeline/timeline_file.h"
#include "store/recdb/test_database.h"

namespace zn {
namespace {

using zntest::kNoon;

tagEXTTLItem span(int start, int end, uint32_t kind) {
    return {.start = kNoon + start, .end = kNoon + end, .in_use = 1, .kind = kind};
}

// Camera 0 has an alarm, motion with the pictures before it, and another alarm.
class OldStoreTest : public testing::Test {
 protected:
    enum OldTable { kAlarm = 2, kMotion = 3, kPrealarm = 5 };

    OldStoreTest() {
        database.Close();
        SchemaImage image = read_schema(folder)->image;
        image.head.version = kOldSchemaVersion;
        image.tables.clear();
        image.partitions.clear();
        for (const char16_t* name :
             {u"_FRAME", u"_ALARM", u"_MOTION", u"_EVENT", u"_PREALARM", u"_AUDIO"}) {
            image.tables.push_back(
                {static_cast<uint32_t>(image.tables.size() + 1), name, {u"head", u"data"}});
        }
        for (uint32_t i = 0; i < 6 * kPartitionsPerTable; i++)
            image.partitions.push_back({partition_at(i), true, {}});
        write_schema(folder, image);
        ensure_timeline(folder, 0);
        Write(kAlarm, 1, 0);
        Write(kPrealarm, 1, 100);
        Write(kMotion, 1, 200);
        Write(kAlarm, 2, 300);
        BDBTimelineWriter().Write(folder, 0,
                                  {span(0, 2, kRecAlarm), span(100, 102, kRecMotion | kRecPrealarm),
                                   span(200, 202, kRecMotion), span(300, 302, kRecAlarm)});
    }

    // A key frame and two others, a ms apart.
    void Write(uint32_t table, uint32_t id, int start) {
        std::shared_ptr<BDBTableFileWriter> file;
        ASSERT_EQ(BDBTableFileWriter::Create(table_path(folder, {table, 0}, id), {table, 0}, id, {},
                                             &file),
                  kStoreOk);
        for (int i = 0; i < 3; i++) {
            const FrameHead head{.kind = i ? kFrameDependent : kFrameKey, .key_number = id * 3};
            const uint8_t picture[sizeof(PictureStart) + 4] = {};
            BDBRecordBuffer record;
            record.Prepare(100);
            record.SetField(0, &head, sizeof head);
            record.SetField(1, picture, sizeof picture);
            record.head().number = id * 3 + i;
            record.head().time = kNoon + start + i;
            ASSERT_EQ(file->Append(record, i == 0), kStoreOk);
        }
        file->Finish();
    }

    int Convert() {
        EXPECT_EQ(OpenZNB(&database.open, &database.engine, 100, 0, 0), kStoreOldVersion);
        const int result = ZnbVerConverter(*database.engine).StartConverter();
        database.Close();
        return result;
    }

    void ExpectAllPlays() {
        ASSERT_EQ(OpenZNB(&database.open, &database.engine, 100, 0, 1), kStoreOk);
        ZNBReader& reader = *database.Reader(0);
        std::vector<utime> times;
        tagZNBFRAME frame, sound;
        for (uint32_t end = reader.ReadVideo(&frame, kNoon, 1, 0); !end;
             end = reader.ReadNextVideo(&frame, &sound, 1, 0)) {
            times.push_back(frame.time - kNoon);
        }
        EXPECT_THAT(times,
                    testing::ElementsAre(0, 1, 2, 100, 101, 102, 200, 201, 202, 300, 301, 302));
        ASSERT_EQ(reader.ReadVideo(&frame, kNoon + 202, 1, 0), kStoreOk);
        ASSERT_EQ(reader.ReadKeyFrameOf(&frame), kStoreOk);
        EXPECT_EQ(frame.time, kNoon + 200);
        database.Close();
        EXPECT_FALSE(fs_is_exist(merged_mark(folder).c_str()));
    }

    zntest::TestDatabase database;
    const std::u16string folder = database.folder();
};

TEST_F(OldStoreTest, AllPlaysAfterTheConversion) {
    EXPECT_EQ(Convert(), 1);
    ExpectAllPlays();
}

TEST_F(OldStoreTest, AConversionThatWasInterruptedGoesOnLater) {
    // Each obstacle interrupts the merging: the first keeps a new file from being made, the second
    // an old one from being deleted.
    for (const char16_t* obstacle : {u"\\01\\T02000000.tbl", u"\\01\\04000009.tbl"}) {
        ASSERT_TRUE(fs_mak_dir((folder + obstacle).c_str()));
        EXPECT_EQ(Convert(), 0);
        fs_del_dir((folder + obstacle).c_str());
        SchemaImage image = read_schema(folder)->image;
        image.open = true;  // as a killed recorder leaves it
        write_schema(folder, image);
    }
    EXPECT_EQ(Convert(), 1);
    ExpectAllPlays();
}

TEST(TimelineOrder, SpansOutOfOrderAreSortedAndTheOldFileIsKept) {
    zntest::TestDatabase database;
    database.Close();
    const std::u16string folder = database.folder(), copy = folder + u"\\01\\backup_TimeInfo.tlx";
    const std::vector sorted = {span(0, 9, 1), span(0, 5, 0x201), span(20, 29, 2)};
    ensure_timeline(folder, 0);
    BDBTimelineWriter().Write(folder, 0, sorted);
    const DB_ALLOC_ITEM drives[] = {absent_drive(folder[0], 0)};
    repair_unsorted_timelines(drives);
    EXPECT_FALSE(fs_is_exist(copy.c_str()));

    BDBTimelineWriter().Write(folder, 0, {sorted[2], sorted[1], span(0, 3, 1), {}, sorted[0]});
    repair_unsorted_timelines(drives);
    EXPECT_EQ(database.Timeline(0), sorted);
    EXPECT_TRUE(fs_is_exist(copy.c_str()));
}

}  // namespace
}  // namespace zn
