// A recording database for tests, on drives of its own. Its frames can be told apart.
#pragma once

#include <gtest/gtest.h>

#include <optional>

#include "store/blockdb/testing/test_recorder.h"
#include "store/recdb/playback/reader.h"
#include "store/recdb/queries/timeline_queries.h"
#include "store/recdb/recording/writer.h"
#include "store/recdb/recording_database.h"

namespace zntest {

constexpr utime kNoon = kStart + 12 * kHour;         // no test runs over midnight by accident
constexpr VIDDATFMT kSmallPictures{0x1112, 0x1008};  // 352 x 240
constexpr ZNGUID kCodec{1, 2, 3, {4}};

// A database with the storage "ZNB" on each drive.
class TestDatabase {
 public:
    explicit TestDatabase(const std::vector<uint64_t>& limits = {3000 * kMiB})
        : TestDatabase(static_cast<Existing>(limits.size())) {
        drives_.emplace(limits);
        auto create = std::make_unique<tagZNBCreate>();
        create->channels = 32;
        guid_gen(&create->block.database_id);
        create->block.count = SetStorages(create->block.storages);
        EXPECT_EQ(CreateZNB(create.get(), 100), kStoreOk);
        Open();
    }
    // For a database that another process has made on `drives` drives. Open() opens it.
    enum class Existing : int {};
    explicit TestDatabase(Existing drives) : items_(static_cast<size_t>(drives)) {
        for (size_t i = 0; i < items_.size(); i++) {
            items_[i].count = static_cast<uint32_t>(items_.size());
            items_[i].letter = u'D' + i;
            items_[i].in_use = 1;
            std::u16string(u"ZNB").copy(items_[i].folder, 3);
        }
    }
    ~TestDatabase() { Close(); }

    void Open(uint32_t flags = 259) {
        open.flags = flags;
        open.count = SetStorages(open.storages);
        EXPECT_EQ(OpenZNB(&open, &engine, 100, 0, 0), kStoreOk);
        // Waits until the drives' threads have loaded the timelines. Before that, new recordings
        // don't appear in the timeline files.
        for (int i = 0; i < engine->GetStorageCount(); i++) wait_for_drive(storage_at(engine, i));
    }
    void Close() {
        CloseZNB(engine);
        engine = nullptr;
    }
    ZNBWrite* Writer(uint32_t channel, int mode = 0) const {
        ZNBWrite* writer;
        EXPECT_EQ(engine->CreateWriter({.channel = channel}, &writer, mode), kStoreOk);
        return writer;
    }
    ZNBReader* Reader(uint32_t channel) const {
        ZNBReader* reader;
        EXPECT_EQ(engine->CreateReader({.channel = channel}, &reader), kStoreOk);
        reader->SetStorages(open);
        return reader;
    }
    std::u16string folder(int drive = 0) const { return open.storages[drive].path; }
    const DB_ALLOC_ITEM* drives() const { return items_.data(); }

    // A channel's spans on all drives.
    std::vector<tagEXTTLItem> Timeline(uint32_t channel) const {
        uint32_t count = 0;
        tagEXTTLItem* items = nullptr;
        GetTimelineInfo(channel, drives(), 1, INT64_MAX, count, &items);
        const std::vector<tagEXTTLItem> all(items, items + count);
        ZNBDELETEA(items);
        return all;
    }

    ZNBEngine* engine = nullptr;
    tagZNBOpen open{};

 private:
    uint32_t SetStorages(StorageEntry* entries) const {
        for (size_t i = 0; i < items_.size(); i++) {
            set_path(entries[i], std::u16string(1, static_cast<char16_t>(u'D' + i)) + u":\\ZNB",
                     1 << 30);
        }
        return static_cast<uint32_t>(items_.size());
    }

    std::optional<TestDrives> drives_;
    std::vector<DB_ALLOC_ITEM> items_;
};

// A picture whose content is its time.
struct TestFrame : tagZNBFRAME {
    explicit TestFrame(utime when, uint32_t why = kRecContinuous, FrameKind what = kFrameKey)
        : content(make_frame(0, when, 100)) {
        time = when;
        kind = what;
        type = why;
        video = kSmallPictures;
        codec = kCodec;
        data = audio_data = content.data();
        length = audio_length = static_cast<uint32_t>(content.size());
    }
    std::vector<uint8_t> content;
};

}  // namespace zntest
