#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "store/recdb/queries/drive_queries.h"
#include "store/recdb/test_database.h"

namespace zntest {
namespace {

using testing::ElementsAre;

class Queries : public testing::Test {
 protected:
    void record(uint32_t channel, std::initializer_list<std::pair<utime, utime>> spans) {
        ZNBWrite* writer = database_.Writer(channel);
        for (const auto& [start, end] : spans) {
            const TestFrame first(start), last(end);
            writer->WriteFrame(&first);
            writer->WriteFrame(&last);
            writer->EndSpans();
        }
        writer->SyncTables();
    }

    TestDatabase database_;
    const DB_ALLOC_ITEM* drives_ = database_.drives();
};

TEST_F(Queries, TimelineOfARange) {
    constexpr utime kStep = kHour;  // spans of half an hour, every hour
    record(0, {{kNoon, kNoon + kStep / 2},
               {kNoon + kStep, kNoon + 3 * kStep / 2},
               {kNoon + 2 * kStep, kNoon + 5 * kStep / 2},
               {kNoon + 3 * kStep, kNoon + 7 * kStep / 2},
               {kNoon + 4 * kStep, kNoon + 9 * kStep / 2},
               {kNoon + 5 * kStep, kNoon + 11 * kStep / 2},
               {kNoon + 6 * kStep, kNoon + 13 * kStep / 2}});
    const struct {
        double from, to;  // in hours
        std::vector<int> spans;
    } cases[] = {
        {3.1, 3.2, {1, 2, 3, 4, 5}},
        {2.1, 4.1, {0, 1, 2, 3, 4, 5, 6}},
        // A range in the gap between spans 3 and 4 gives these, and two more on each side.
        {3.6, 3.9, {1, 2, 3, 4, 5, 6}},
        {-9, -8, {0, 1, 2}},
        {8, 9, {4, 5, 6}},
    };
    for (const auto& [from, to, spans] : cases) {
        uint32_t count = 0;
        tagEXTTLItem* items = nullptr;
        EXPECT_EQ(
            GetTimelineInfo(0, database_.folder().c_str(), kNoon + static_cast<utime>(from * kStep),
                            kNoon + static_cast<utime>(to * kStep), count, &items),
            kStoreOk);
        std::vector<int> found;
        for (uint32_t i = 0; i < count; i++) {
            found.push_back(static_cast<int>((items[i].start - kNoon) / kStep));
        }
        EXPECT_EQ(found, spans) << from << " " << to;
        ZNBDELETEA(items);
    }
    uint32_t count;
    tagEXTTLItem* items;
    const char16_t* folder = database_.folder().c_str();
    EXPECT_EQ(GetTimelineInfo(0, folder, 1, 1, count, &items), kStoreBadArgument);
    EXPECT_EQ(GetTimelineInfo(0, drives_, 1, 1, count, &items), kStoreOk);
    EXPECT_EQ(items, nullptr);
    EXPECT_EQ(GetTimelineInfo(1, u"D:\\none", 1, 2, count, &items), kStoreCannotOpen);
}

TEST_F(Queries, DaysAndPeriods) {
    constexpr TIME_ZONE_INFORMATION kUtc{};
    SYSTEMTIME date{};
    date.wYear = 2024;
    date.wMonth = 2;
    date.wDay = 1;
    utime february;
    stmtoutime(&date, &kUtc, &february, 0);
    const utime fifth = february + 4 * kDay;
    record(0, {{fifth - 10 * kMinute, fifth + 10 * kMinute}});  // over midnight
    record(9, {{february + 28 * kDay, february + 28 * kDay + kMinute}});

    EXPECT_EQ(GetRecDay(drives_, february, february + 29 * kDay, &kUtc),
              1u << 3 | 1u << 4 | 1u << 28);
    EXPECT_EQ(GetRecDay(drives_, february, february, &kUtc), 0);
    uint32_t days = 1;
    IsRecDay(9, u"D:\\ZNB", february, february + 29 * kDay, days, &kUtc);
    EXPECT_EQ(days, 1u | 1u << 28);
    // Neither day has the whole span.
    EXPECT_EQ(IsRecDay(0, drives_, fifth - kDay, fifth - 1), 0);
    EXPECT_EQ(IsRecDay(0, drives_, fifth, fifth + kDay - 1), 0);
    EXPECT_EQ(IsRecDay(0, drives_, fifth - kDay, fifth + kDay - 1), 1);

    utime first, last, now;
    GetRecordedPeriod(drives_, first, last);
    EXPECT_EQ(first, fifth - 10 * kMinute);
    EXPECT_EQ(last, february + 28 * kDay + kMinute);
    getcurutime(&now);
    GetRecordedPeriod(u"D:\\none", first, last);
    EXPECT_GE(first, now);
    EXPECT_EQ(last, 0);

    EXPECT_EQ(IsDbDataExist(drives_, 1, fifth, fifth + kDay), 1);
    EXPECT_EQ(IsDbDataExist(drives_, 2, fifth, fifth + kDay), 0);
    EXPECT_EQ(IsDbDataExist(drives_, 1, fifth + kDay, fifth + 2 * kDay), 0);
}

TEST_F(Queries, SizeOfABackup) {
    ZNBWrite* writer = database_.Writer(3);
    for (int i = 0; i < 1000; i++) {
        const TestFrame frame(kNoon + i * 100);
        writer->WriteFrame(&frame);
        if (i % 10 == 0) writer->WriteAudio(&frame);
    }
    writer->SyncTables();
    uint32_t width, height, count;
    const uint64_t tenth = GetBackupSize(database_.engine, &database_.open, 1 << 3, kNoon + 30'000,
                                         kNoon + 39'999, width, height, count);
    EXPECT_EQ(count, 100);
    EXPECT_EQ(width, 352);
    EXPECT_EQ(height, 240);
    EXPECT_EQ(tenth, 100 * (48 + 16 + 20 + 100) + 10 * (48 + 40 + 100));
    EXPECT_EQ(GetBackupSize(database_.engine, &database_.open, 1 << 3, kNoon, kNoon + 99'900, width,
                            height, count, kRecMotion),
              0);
    EXPECT_EQ(GetBackupSize(database_.engine, &database_.open, 0, 1, 2, width, height, count), 0);
    EXPECT_EQ(count, 0);
}

TEST_F(Queries, SizeOfEventsWithTheSecondsBeforeThem) {
    ZNBWrite* writer = database_.Writer(3);
    writer->SetPreRecordTime(10'000);
    writer->SetSourcePreTime(kRecMotion, 0, 2);
    utime time = kNoon;
    for (int event = 0; event < 3; event++) {
        for (int i = 0; i < 150; i++, time += 100) {
            const TestFrame frame(time, kRecPrealarm);
            writer->WritePrealarm(&frame);
        }
        for (int i = 0; i < 10; i++, time += 100) {
            TestFrame frame(time, kRecMotion);
            frame.sources = 1;
            writer->WriteFrame(&frame);
        }
        writer->EndSpans();
    }
    writer->SyncTables();
    uint32_t width, height, count;
    GetBackupSize(database_.engine, &database_.open, 1 << 3, kNoon, time, width, height, count);
    EXPECT_EQ(count, 3 * (21 + 10));
}

TEST(DriveQueries, WhatADriveIsUsedFor) {
    const TestDrives drives({2000 * kMiB});
    const auto ask = [](char16_t drive) {
        uint64_t total, usable, free;
        const uint32_t use = GetZNBDriveInfoW(drive, total, usable, free);
        return std::tuple(use, total, usable, free != 0);
    };
    const uint64_t total = 2000 * kMiB, usable = total - 1'184'890'880;
    EXPECT_EQ(ask(u'D'), std::tuple(0x40000001, total, 0, true));
    fs_mak_dir(u"D:\\ZNB");
    EXPECT_EQ(ask(u'd'), std::tuple(0x40000003, total, 0, true));
    EXPECT_TRUE(fs_is_dir(u"D:\\ZNB_Free"));
    fs_mak_dir(u"D:\\ZNB");
    EXPECT_EQ(ask(u'D'), std::tuple(0x40000003, total, 0, true));
    EXPECT_TRUE(fs_is_dir(u"D:\\ZNB_Free(1)"));

    fs_mak_dir(u"D:\\ZNB_Release");
    fs_replace_file(u"D:\\ZNB_Release\\dbschema.dat", "", 0);
    EXPECT_EQ(ask(u'D'), std::tuple(0x40000002, total, usable, false));
    // A backup is enough to get the schema from.
    fs_mak_dir(u"D:\\ZNB");
    fs_replace_file(u"D:\\ZNB\\dbschemabak.bak", "", 0);
    EXPECT_EQ(ask(u'D'), std::tuple(0x40000000, total, usable, false));
    // Recordings without a schema are enough, too: while a storage is copied to the drive, its
    // schema may come last.
    fs_del_file(u"D:\\ZNB\\dbschemabak.bak");
    fs_mak_dir(u"D:\\ZNB\\07");
    fs_create_file(u"D:\\ZNB\\07\\01060001.tbl", "", 0);
    EXPECT_EQ(ask(u'D'), std::tuple(0x40000000, total, usable, false));

    EXPECT_EQ(ask(u'1'), std::tuple(128, 0, 0, false));
    EXPECT_EQ(ask(u'X'), std::tuple(1, 0, 0, false));
}

}  // namespace
}  // namespace zntest
