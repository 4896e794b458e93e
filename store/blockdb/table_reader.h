// Reads the records of one table and channel in both directions, across files and storages. Made by
// BDBEngine::OpenTableReader; one thread uses it at a time.
//
// While a file is being recorded, the reader sees only the records that the writer has published:
// once per interval (see BDBEngine::OpenTableWriter), and with BDBTableWriter::UpdateDescriptor.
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

    // --- Going to a record, and reading it. kStoreNotFound when there is none.
    // Forward: the first one at or after the time; backward: the last one at or before it.
    uint32_t SeekTime(utime time, uint32_t kind);
    // The record with that number, which was made near `time`. With `nearest`, the next record when
    // that one is gone.
    uint32_t SeekNumber(int64_t number, utime time, int nearest);

    // --- Going on from there
    uint32_t ReadNext(int forward);  // kStoreNotFound after the last and before the first record
    // To the next or previous indexed record, mostly a key frame; kStoreAtEnd, kStoreAtStart.
    uint32_t StepRecord(uint32_t kind);

    // The time range of the records that were skipped since the last call, because they or their
    // file could not be read.
    Stretch TakeUnread() { return std::exchange(unread_, {}); }

    // --- What there is
    // The time range around `time` for which there are no files: they were deleted or are not
    // recorded yet. Empty when a file covers `time`. Also empty between two files whose record
    // numbers follow each other, because no file was deleted there.
    Stretch FindGap(utime time) const;
    int HasRecordAt(utime time, uint32_t* storage_id) const;
    // Bytes and records between two times.
    int64_t ScanSize(utime from, utime to, uint32_t* count);
    // The same without a look at the disk, for files whose records follow each other evenly.
    int64_t EstimateSize(utime from, utime to, uint32_t* count) const;

    uint32_t CloseReadFile();
    const char16_t* GetReadPath(uint32_t* storage_id) const;  // null without an open file

    // ---- Only for programs outside the suite
    uint32_t ReleaseReadBuffer();
    int GetListCount() const;          // storages that have the table
    int GetFileCount(int list) const;  // table files there
    void ResetReader();
    // StepRecord without reading the record, which ReadNext(1) then does. Stays inside the file.
    uint32_t MoveCursor(int forward);

 private:
    using File = BDBPartitionFiles::File;

    std::unique_ptr<BDBTableFileReader> OpenFile(const File& file) const;
    std::unique_ptr<BDBTableFileReader> OpenOrPassOver(const File& file);
    bool Enter(std::optional<File> file, bool forward);
    // Looks whether the open file has got new records. False when it has none.
    bool Refresh();
    // Reads from the open file, or from its neighbours when it has no more records.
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
