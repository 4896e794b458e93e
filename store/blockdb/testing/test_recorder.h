// A small recorder for tests and benchmarks: drives, a database on them, and cameras that record as
// the recording database does. Every frame tells whose it is, so that readers can check it.
#pragma once

#include <cstring>
#include <string>
#include <vector>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/disks/drives.h"
#include "platform/testing/test_aid.h"
#include "store/blockdb/core/storage.h"
#include "store/blockdb/engine.h"
#include "store/blockdb/formats.h"
#include "store/blockdb/table_reader.h"
#include "store/blockdb/table_writer.h"

namespace zntest {

using namespace zn;

constexpr utime kStart = kUnixEpoch + 20'000 * kDay;  // the first frame of most tests
constexpr uint64_t kMiB = 1 << 20;

// The drives D:, E: and so on, each with its limit in bytes.
class TestDrives {
 public:
    explicit TestDrives(const std::vector<uint64_t>& limits) {
        for (uint64_t limit : limits) Attach(static_cast<char16_t>(u'D' + count_++), limit);
    }
    ~TestDrives() {
        for (int i = 0; i < count_; i++) platform::detach_drive(static_cast<char16_t>(u'D' + i));
    }

    void Attach(char16_t letter, uint64_t limit) const {
        const std::string folder = folder_.path() + "/" + static_cast<char>(letter);
        std::ignore = system(("mkdir -p '" + folder + "'").c_str());
        platform::set_drive({.letter = letter,
                             .kind = platform::DriveKind::kFixed,
                             .usb = false,
                             .formattable = false,
                             .label = u"",
                             .folder = folder,
                             .limit = limit});
    }
    std::string folder() const { return folder_.path(); }
    int count() const { return count_; }

 private:
    TempFolder folder_;
    int count_ = 0;
};

inline void set_path(StorageEntry& entry, const std::u16string& path, int64_t size) {
    entry = {};
    path.copy(entry.path, std::size(entry.path) - 1);
    entry.size = size;
}

// A database with the storage "ZNB" on each drive.
class TestStore {
 public:
    explicit TestStore(int drives) : drives_(drives) {}
    ~TestStore() { Close(); }

    // Makes the storages, with the recording database's tables. Storages of a second call belong to
    // the same database.
    uint32_t Create() {
        auto create = std::make_unique<tagBDBCreate>();
        if (database_id_ == ZNGUID{}) guid_gen(&database_id_);
        create->database_id = database_id_;
        create->count = drives_;
        for (int i = 0; i < drives_; i++) set_path(create->storages[i], Path(i), 1 << 30);
        if (uint32_t result = CreateBDBEngine(create.get())) return result;
        if (uint32_t result = Open()) return result;
        for (const char16_t* table : {u"_FRAME", u"_EVENT", u"_PREALARM", u"_AUDIO"}) {
            if (uint32_t result = engine->CreateTable(table, 32, 0)) return result;
        }
        return engine->SaveSchema();
    }
    uint32_t Open(uint32_t flags = kOpenRecording) {
        auto open = std::make_unique<tagBDBOpen>();
        open->flags = flags;
        open->count = drives_;
        for (int i = 0; i < drives_; i++) set_path(open->storages[i], Path(i), 1 << 30);
        return OpenBDBEngine(open.get(), &engine, 100, 0);
    }
    void Close() {
        if (engine) CloseBDBEngine(engine);
        engine = nullptr;
    }
    static std::u16string Path(int drive) {
        return std::u16string(1, static_cast<char16_t>(u'D' + drive)) + u":\\ZNB";
    }

    BDBEngine* engine = nullptr;

 private:
    const int drives_;
    ZNGUID database_id_{};
};

inline BDBStorage& storage_at(const BDBEngine* engine, int position) {
    return *reinterpret_cast<BDBStorage*>(engine->GetStorageId(position));
}

// Waits until the drive's own thread has nothing left to do, however slow the machine is.
inline void wait_for_drive(BDBStorage& storage) {
    while (!storage.WaitForSteps()) continue;
}

// The first bytes of a frame. The rest of it repeats the seed.
struct FrameHead {
    uint32_t channel = 0;
    uint32_t size = 0;
    int64_t seed = 0;
};

inline std::vector<uint8_t> make_frame(uint32_t channel, utime time, uint32_t size) {
    const FrameHead head{channel, size, time % kDay * 31 + channel};
    std::vector<uint8_t> frame(std::max<size_t>(size, sizeof(head)));
    memcpy(frame.data(), &head, sizeof(head));
    for (size_t i = sizeof(head); i + 8 <= frame.size(); i += 8) {
        memcpy(&frame[i], &head.seed, sizeof(head.seed));
    }
    return frame;
}

// A camera's continuous recording, with its spans on the timeline.
class TestCamera {
 public:
    TestCamera(BDBEngine* engine, uint32_t channel, const char16_t* table = u"_FRAME")
        : engine(engine), channel(channel) {
        engine->OpenTableWriter(table, channel, kMinute, &writer);
    }
    ~TestCamera() { Stop(); }
    void Stop() {
        if (!writer) return;
        StoreSpan();
        engine->CloseTableWriter(writer);
        writer = nullptr;
    }

    uint32_t Record(utime time, uint32_t size, bool key = true) {
        return Record(time, make_frame(channel, time, size), key);
    }
    uint32_t Record(utime time, const std::vector<uint8_t>& frame, bool key = true) {
        if (!writer->IsOtherDrive()) writer->AdvanceStorage();
        if (writer->IsOtherDrive()) {
            StoreSpan();
            span_ = {};
            writer->OpenNewFile();
        }
        if (span_.in_use && time / kMinute != span_.end / kMinute) StoreSpan();
        overwritten |= writer->RunOverwrite() == kStoreOverwritten;

        int64_t number = 0;
        writer->BeginRecord(static_cast<uint32_t>(frame.size()) + 1000);
        writer->SetRecordNumber(nullptr);
        writer->GetRecordNumber(&number);
        writer->SetRecordTime(time);
        if (key) writer->SetKeyRecord(number);
        writer->WriteField(0, 1, &number, sizeof(number));
        writer->WriteField(1, 1, frame.data(), static_cast<uint32_t>(frame.size()));
        const ZNGUID storage = writer->GetCommitPlace().storage;
        const uint32_t result = writer->CommitRecord();
        if (result != kStoreOk && result != kStoreNewFile) return result;
        if (storage != ZNGUID{} && writer->GetCommitPlace().storage != storage) {
            StoreSpan();  // recording has moved to another drive
            span_ = {};
        }
        if (!span_.in_use) {
            span_ = {.start = time, .channel = channel, .in_use = 1, .kind = kRecContinuous};
        }
        span_.end = time;
        return result;
    }

    BDBEngine* const engine;
    const uint32_t channel;
    BDBTableWriter* writer = nullptr;
    bool overwritten = false;

 private:
    void StoreSpan() {
        if (!span_.in_use) return;
        writer->UpdateDescriptor();  // as the recorder does
        writer->WriteTimeline({&span_, 1});
    }

    tagEXTTLItem span_;
};

// Whether the record that was read last is this camera's and whole.
inline bool is_frame_whole(const BDBTableReader& reader, uint32_t channel) {
    const uint8_t* data;
    uint32_t length;
    utime time;
    if (reader.GetReadField(1, &data, &length) || reader.GetReadTime(&time)) return false;
    const std::vector<uint8_t> expected = make_frame(channel, time, length);
    return expected.size() == length && memcmp(expected.data(), data, length) == 0;
}

}  // namespace zntest
