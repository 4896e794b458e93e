// Reads the records of one table and channel in both directions, across files and storages. Made by
// BDBEngine::OpenTableReader; one thread uses it at a time.
//
// What is being recorded is seen up to its writer's last descriptor
// (BDBTableWriter::UpdateDescriptor).
#pragma once

#include <memory>

#include "store/blockdb/catalogue/storage_catalogue.h"
#include "store/blockdb/files/file_list.h"
#include "store/blockdb/files/table/table_file_reader.h"
#include "store/blockdb/record_buffer.h"
#include "store/blockdb/results.h"

namespace zn {

enum ReadKind : uint32_t { kReadForward = 4, kReadBackward = 8 };

class BDBTableReader {
 public:
    BDBTableReader(const BDBPartitionFiles& partition, const BDBStorageCatalog& storages)
        : partition_(partition), storages_(storages) {}

    // --- The record that was read last. It stays when a later read finds none.
    uint32_t GetReadField(uint32_t field, const uint8_t** data, uint32_t* length) const;
    uint32_t GetReadTime(utime* time) const;
    uint32_t GetReadNumber(int64_t* number) const;
    uint32_t GetReadWord() const;
    uint32_t ReleaseReadBuffer();

    // --- Going to a record, and reading it. kStoreNotFound when there is none.
    // Forward: the first one at or after the time; backward: the last one at or before it.
    uint32_t SeekTime(utime time, uint32_t kind);
    // The record of that number; `time` is near it. With `nearest`, the next one when it is gone.
    uint32_t SeekNumber(int64_t number, utime time, int nearest);

    // --- Going on from there
    uint32_t ReadNext(int forward);  // kStoreNotFound after the last and before the first record
    uint32_t StepRecord(uint32_t kind);  // from key frame to key frame; kStoreAtEnd, kStoreAtStart
    // To the next or previous key frame, which ReadNext(1) then reads. Stays inside the file.
    uint32_t MoveCursor(int forward);

    // When the records were made that it has passed over since the last call, on its way forward,
    // because they or their file could not be read.
    Stretch TakeUnread() { return std::exchange(unread_, {}); }

    // --- What there is
    // The time around this one whose files are gone, or have not come yet. None where a file holds
    // it, and between two files of which one goes on with the next record.
    Stretch FindGap(utime time) const;
    int HasRecordAt(utime time, uint32_t* storage_id) const;
    int GetListCount() const;          // storages that have the table
    int GetFileCount(int list) const;  // table files there
    // Bytes and records between two times.
    int64_t ScanSize(utime from, utime to, uint32_t* count);
    // The same without a look at the disk, for files whose records follow each other evenly.
    int64_t EstimateSize(utime from, utime to, uint32_t* count) const;

    uint32_t CloseReadFile();
    const char16_t* GetReadPath(uint32_t* storage_id) const;  // null without an open file
    void ResetReader();

 private:
    using File = BDBPartitionFiles::File;

    std::unique_ptr<BDBTableFileReader> OpenFile(const File& file) const;
    std::unique_ptr<BDBTableFileReader> OpenOrPassOver(const File& file);
    bool Enter(std::optional<File> file, bool forward);
    // Takes notice of what was recorded into the open file since. False when there is nothing new.
    bool Refresh();
    // Reads from the open file, or where its records are over from its neighbours.
    template <class Read>
    uint32_t ReadFrom(bool forward, Read read);

    const BDBPartitionFiles& partition_;
    const BDBStorageCatalog& storages_;
    File place_{};  // of the open file
    std::unique_ptr<BDBTableFileReader> file_;
    BDBRecordBuffer record_;
    Stretch unread_;
};

}  // namespace zn
