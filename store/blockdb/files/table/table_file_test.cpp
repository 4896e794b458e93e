#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/cut_file.h"
#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/files/table/table_file_reader.h"
#include "store/blockdb/files/table/table_file_writer.h"
#include "store/blockdb/files/table/table_tail.h"
#include "store/blockdb/results.h"

namespace zn {
namespace {

constexpr utime kStart = kUnixEpoch;
const std::u16string kPath = u"C:\\tables\\01000001";

BDBRecordBuffer make_record(int64_t number, uint32_t size = 1000) {
    BDBRecordBuffer record;
    record.Prepare(0);
    record.SetField(0, &number, sizeof(number));
    record.SetField(1, nullptr, size);
    record.head().number = number;
    record.head().time = kStart + number * 100;
    return record;
}

class TableFile : public testing::Test {
 protected:
    TableFile() { fs_mak_dir(u"C:\\tables"); }

    std::shared_ptr<BDBTableFileWriter> Create(uint32_t table) {
        std::shared_ptr<BDBTableFileWriter> file;
        EXPECT_EQ(BDBTableFileWriter::Create(kPath, {table, 0}, 1, {}, &file), kStoreOk);
        return file;
    }
    // Writes records with the numbers from `first` on. Every tenth is indexed.
    std::shared_ptr<BDBTableFileWriter> Record(int64_t first, int count) {
        auto file = Create(kFrameTable);
        for (int i = 0; i < count; i++) {
            BDBRecordBuffer record = make_record(first + i);
            EXPECT_EQ(file->Append(record, i % 10 == 0), kStoreOk);
        }
        return file;
    }
    static int64_t SizeOf(const char16_t* extension) {
        FileIO file;
        file.Open((kPath + extension).c_str(), kFileRead | 0x13000);
        return file.GetFileSize64();
    }
    template <class Value>
    static void Poke(const char16_t* extension, int64_t place, Value value) {
        FileIO file;
        file.Open((kPath + extension).c_str(), kFileRead | kFileWrite | 0x13000);
        file.WriteAt(place, &value, sizeof(value));
    }
    template <class Value>
    static Value Peek(const char16_t* extension, int64_t place) {
        FileIO file;
        Value value{};
        file.Open((kPath + extension).c_str(), kFileRead | 0x13000);
        file.ReadAt(place, &value, sizeof(value));
        return value;
    }
    static int64_t NumberOf(const BDBRecordBuffer& record) {
        return record.empty() ? 0 : int64_t{record.head().number};
    }
};

TEST_F(TableFile, LiesWhereItsNumbersSay) {
    EXPECT_EQ(table_path(u"D:\\ZNB", {1, 0}, 1), u"D:\\ZNB\\01\\01000001");
    EXPECT_EQ(table_path(u"D:\\ZNB", {4, 31}, 0x12345), u"D:\\ZNB\\32\\041f12345");
}

// Many files never get a record, and should take no room.
TEST_F(TableFile, TakesRoomToGrowWithItsFirstPicture) {
    for (uint32_t table : {kFrameTable, kEventTable, kPrealarmTable, kAudioTable}) {
        const auto file = Create(table);
        EXPECT_EQ(SizeOf(u".tbl"), 236) << table;
        EXPECT_EQ(SizeOf(u".tix"), 208) << table;
        BDBRecordBuffer record = make_record(1);
        EXPECT_EQ(file->Append(record, true), kStoreOk);
        const bool grows = table == kFrameTable || table == kEventTable;
        EXPECT_EQ(SizeOf(u".tbl"), file->end() + (grows ? 1 << 20 : 0)) << table;
    }
}

TEST_F(TableFile, IndexesKeyFramesAndTakesNoMoreThanItsCapacity) {
    auto file = Record(1000, 2);
    EXPECT_EQ(SizeOf(u".tix"), 208 + 16);
    EXPECT_EQ(Peek<uint32_t>(u".tix", 208), 1000u);  // the first one carries its full number

    BDBRecordBuffer large = make_record(1002, kLargestRecord - 56);
    for (int i = 0; i < 3; i++) ASSERT_EQ(file->Append(large, true), kStoreOk);
    EXPECT_EQ(Peek<uint32_t>(u".tix", 208 + 16), 2u);
    const uint32_t end = file->end();
    EXPECT_EQ(file->Append(large, true), kStoreNewFile);
    EXPECT_EQ(file->end(), end);
    EXPECT_EQ(SizeOf(u".tix"), 208 + 4 * 16);
}

TEST_F(TableFile, PrealarmEntriesCountTimeFromTheFirst) {
    auto file = Create(kPrealarmTable);
    BDBRecordBuffer record = make_record(1);
    file->Append(record, true);
    record.head().time += int64_t{1} << 33;
    file->Append(record, true);
    file->Finish();
    EXPECT_EQ(Peek<utime>(u".tix", 88), kStart + 100);
    EXPECT_EQ(Peek<uint32_t>(u".tix", 208 + 20), 0u);
    EXPECT_EQ(Peek<uint8_t>(u".tix", 208 + 24 + 19), 2);
    EXPECT_EQ(Peek<uint32_t>(u".tbl", 4), kPrealarmTableFile);

    // A pre-alarm file is nearly full from 81 % on, which are 54,358,128 bytes.
    for (int i = 0; i < 3; i++) {
        record = make_record(3 + i, kLargestRecord - 56);
        file->Append(record, true);
    }
    record = make_record(6, 53'000'000 - file->end() - 56);
    file->Append(record, true);
    EXPECT_EQ(file->end(), 53'000'000u);
    EXPECT_FALSE(file->is_nearly_full(0));
    record = make_record(7, 54'358'128 - file->end() - 56);
    file->Append(record, true);
    EXPECT_TRUE(file->is_nearly_full(0));
}

TEST_F(TableFile, RefusesHeadsThatItDoesNotKnow) {
    const struct {
        const char16_t* extension;
        int64_t place;
        uint32_t word, result;
    } cases[] = {
        {u".tbl", 0, 1, kStoreBadMagic},
        {u".tbl", 4, 0x349D9203, kStoreOk},
        {u".tbl", 4, 0x349D9204, kStoreBadKind},
        {u".tbl", 8, 0x00100000, kStoreOk},
        {u".tbl", 8, 0x00100003, kStoreOldVersion},
        {u".tbl", 64, 171, kStoreDamaged},
        {u".tix", 0, 1, kStoreBadMagic},
        {u".tix", 4, 0x3F9C9213, kStoreOk},
        {u".tix", 4, 0x3F9C9214, kStoreBadKind},
        {u".tix", 64, 140, kStoreDamaged},
    };
    for (const auto& c : cases) {
        Record(1, 1)->Finish();
        Poke(c.extension, c.place, c.word);
        FileIO table;
        TableFileHeader header;
        table.Open((kPath + u".tbl").c_str(), kFileRead | 0x13000);
        BDBIndexFile index;
        const uint32_t result =
            c.extension[2] == u'b' ? read_table_header(table, &header) : index.Open(kPath, false);
        EXPECT_EQ(result, c.result) << c.place << " " << std::hex << c.word;
    }
}

// Reads the file with its index, and without one.
TEST_F(TableFile, IsReadInBothDirections) {
    auto writer = Record(500, 100);
    writer->Finish();
    const TableFileDesc desc = describe(writer->header());
    for (bool indexed : {true, false}) {
        SCOPED_TRACE(indexed);
        if (!indexed) fs_del_file((kPath + u".tix").c_str());
        BDBTableFileReader file;
        BDBRecordBuffer record;
        ASSERT_EQ(file.Open(kPath, desc), kStoreOk);

        file.SeekForward(kStart + 550 * 100 - 50);
        ASSERT_EQ(file.ReadForward(record), kStoreOk);
        EXPECT_EQ(NumberOf(record), 550);
        file.ReadForward(record);
        EXPECT_EQ(NumberOf(record), 551);
        file.ReadBackward(record);
        EXPECT_EQ(NumberOf(record), 550);

        file.SeekBackward(kStart + 550 * 100 + 50);
        file.ReadBackward(record);
        EXPECT_EQ(NumberOf(record), 550);

        EXPECT_TRUE(file.SeekNumber(577));
        file.ReadForward(record);
        EXPECT_EQ(NumberOf(record), 577);
        EXPECT_FALSE(file.SeekNumber(600));
        EXPECT_EQ(file.ReadForward(record), kStoreAtEnd);
        EXPECT_EQ(NumberOf(record), 577);

        int count = 0;
        for (file.SeekBackward(INT64_MAX); file.ReadBackward(record) == kStoreOk;) count++;
        EXPECT_EQ(count, 100);
        EXPECT_EQ(file.ReadBackward(record), kStoreAtStart);
        for (file.SeekForward(0), count = 0; file.ReadForward(record) == kStoreOk;) count++;
        EXPECT_EQ(count, 100);

        uint32_t records;
        const int64_t bytes = file.Measure(kStart + 510 * 100, kStart + 519 * 100, &records);
        EXPECT_EQ(records, 10u);
        EXPECT_EQ(bytes, 10 * (48 + 8 + 1000));
    }
}

TEST_F(TableFile, StepsFromKeyFrameToKeyFrame) {
    auto writer = Record(1, 35);
    writer->Finish();
    BDBTableFileReader file;
    BDBRecordBuffer record;
    file.Open(kPath, describe(writer->header()));
    std::vector<int64_t> seen;
    while (file.StepForward() && file.ReadForward(record) == kStoreOk) {
        seen.push_back(NumberOf(record));
    }
    while (file.StepBackward() && file.ReadForward(record) == kStoreOk) {
        seen.push_back(NumberOf(record));
    }
    EXPECT_EQ(seen, (std::vector<int64_t>{1, 11, 21, 31, 21, 11, 1}));
}

// The writer crashes after 25 records, and has written the header only after the first one.
TEST_F(TableFile, GoesOnWhereTheRecordsOfACrashedWriterEnd) {
    auto writer = Create(kFrameTable);
    BDBRecordBuffer record = make_record(1);
    writer->Append(record, true);
    writer->WriteHeads();
    for (int i = 2; i <= 25; i++) {
        record = make_record(i);
        writer->Append(record, i % 10 == 1);
    }
    const uint32_t end = writer->end();
    writer.reset();
    // Half a record, whose first word was not written.
    Poke(u".tbl", end + 4, make_record(26).head().tag + 77);
    Poke(u".tbl", end + 100, uint64_t{0x1234567812345678});
    Poke(u".tbl", 68, uint64_t{0x200000007});  // the number and the table of another file

    ASSERT_EQ(BDBTableFileWriter::Open(kPath, &writer), kStoreOk);
    EXPECT_EQ(writer->end(), end);
    EXPECT_EQ(uint32_t{writer->header().file_id}, 1u);
    EXPECT_EQ(uint32_t{writer->header().key.table}, kFrameTable);
    EXPECT_EQ(int64_t{writer->header().last_number}, 25);
    EXPECT_EQ(utime{writer->header().last_time}, kStart + 2500);
    EXPECT_EQ(writer->header().record_count, 25u);
    EXPECT_EQ(Peek<uint64_t>(u".tbl", end + 100), 0u);
    EXPECT_EQ(Peek<uint32_t>(u".tbl", 112), 25u);  // the record count in the file

    record = make_record(26);
    writer->Append(record, true);
    EXPECT_EQ(int64_t{record.head().previous}, 24 * (48 + 8 + 1000));
}

TEST_F(TableFile, LosesItsIndexAndNoRecord) {
    Record(1, 50).reset();  // killed
    fs_del_file((kPath + u".tix").c_str());
    std::shared_ptr<BDBTableFileWriter> writer;
    ASSERT_EQ(BDBTableFileWriter::Open(kPath, &writer), kStoreOk);
    EXPECT_EQ(int64_t{writer->header().last_number}, 50);
}

// After a power cut some of the last pages have reached the disk and others have not.
TEST_F(TableFile, PassesOverPagesThatAreLost) {
    constexpr int kPage = 4096, kRecord = 48 + 8 + 1000;
    for (int seed = 0; seed < 50; seed++) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        auto writer = Record(1, 400);
        const int last_page = static_cast<int>(writer->end() / kPage);
        // The header may have reached the disk, and then knows of the records that are lost.
        if (seed % 2) writer->WriteHeads();
        writer.reset();
        int first_lost = last_page + 1;
        for (int i = 0; i < 5; i++) {
            const int page = last_page - static_cast<int>(random() % 30);
            first_lost = std::min(first_lost, page);
            Poke(u".tbl", int64_t{page} * kPage, std::array<uint8_t, kPage>{});
        }
        Poke(u".tix", 208 + 16 * (random() % 40), std::array<uint8_t, 64>{});

        // Recording goes on in the file unless its header knows of more records, which may still be
        // rescued.
        TableFileHeader header;
        BDBRecordBuffer record;
        int64_t last = 0;
        const uint32_t opened = BDBTableFileWriter::Open(kPath, &writer);
        EXPECT_EQ(opened, seed % 2 ? kStoreDamaged : kStoreOk);
        if (opened == kStoreOk) {
            last = writer->header().last_number + 1;
            record = make_record(last);
            EXPECT_EQ(writer->Append(record, true), kStoreOk);
            writer->Finish();
        }
        FileIO table;
        table.Open((kPath + u".tbl").c_str(), kFileRead | kShareAll);
        ASSERT_EQ(read_table_header(table, &header), kStoreOk);

        BDBTableFileReader file;
        ASSERT_EQ(file.Open(kPath, describe(header)), kStoreOk);
        std::vector<int64_t> forward, backward;
        while (file.ReadForward(record) == kStoreOk) forward.push_back(NumberOf(record));
        for (file.SeekBackward(INT64_MAX); file.ReadBackward(record) == kStoreOk;) {
            backward.insert(backward.begin(), NumberOf(record));
        }
        // Reading backward may reach some more records.
        EXPECT_TRUE(std::ranges::is_sorted(backward));
        EXPECT_TRUE(std::ranges::includes(backward, forward));
        if (last) {
            EXPECT_EQ(forward.back(), last);
        }
        const size_t whole = (int64_t{first_lost} * kPage - kRecordsStart) / kRecord;
        ASSERT_GE(forward.size(), whole);
        EXPECT_EQ(forward[whole - 1], static_cast<int64_t>(whole));
    }
}

// The damaged time is a day too late. A player that reads up to an earlier time would stop at that
// record, and miss those after it.
TEST_F(TableFile, PassesOverARecordWhoseTimeIsDamaged) {
    auto writer = Record(1, 100);
    writer->Finish();
    constexpr int kRecord = 48 + 8 + 1000;
    Poke(u".tbl", kRecordsStart + 44 * kRecord + offsetof(RecordHead, time), kStart + kDay);
    BDBTableFileReader file;
    ASSERT_EQ(file.Open(kPath, describe(writer->header())), kStoreOk);
    BDBRecordBuffer record;
    std::vector<int64_t> read;
    while (file.ReadForward(record) == kStoreOk) read.push_back(NumberOf(record));
    EXPECT_EQ(read.size(), 94u);
    EXPECT_EQ(read[44], 51) << "the next that is indexed";
}

TEST_F(TableFile, WithoutItsFirstRecordIsBelievedOnlyWhenItsHeaderIsPlausible) {
    auto writer = Record(1, 50);
    writer->Finish();
    Poke(u".tbl", kRecordsStart, RecordHead{});
    FileIO table;
    table.Open((kPath + u".tbl").c_str(), kFileRead | kShareAll);
    TableFileHeader header = writer->header();
    EXPECT_EQ(find_tail(table, header, {}).header.record_count, 50u);
    header.record_count = 722'176'000;
    EXPECT_EQ(find_tail(table, header, {}).header.record_count, 0u);
}

TEST_F(TableFile, IsNotContinuedWhereItsEndWasCut) {
    auto writer = Record(1, 50);
    writer->Finish();
    const auto cut = cut_file_after(kPath, describe(writer->header()), kStart + 2050);
    ASSERT_TRUE(cut);
    EXPECT_EQ(cut->last_number, 20);
    EXPECT_EQ(cut->record_count, 20u);
    EXPECT_EQ(BDBTableFileWriter::Open(kPath, &writer), kStoreNewFile);

    BDBTableFileReader file;
    BDBRecordBuffer record;
    file.Open(kPath, *cut);
    file.SeekBackward(INT64_MAX);
    file.ReadBackward(record);
    EXPECT_EQ(NumberOf(record), 20);
    EXPECT_EQ(file.ReadForward(record), kStoreAtEnd);
}

}  // namespace
}  // namespace zn
