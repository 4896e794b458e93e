// Reads the records of one table and channel in both directions, across files and storages. Made by
// BDBEngine::OpenTableReader; one thread uses it at a time.
//
// A reader sees what was committed when it opened the file, up to the writer's last descriptor.
#pragma once

#include <memory>
#include <string>

#include "store/blockdb/formats.h"
#include "store/blockdb/record_buffer.h"
#include "store/blockdb/results.h"

namespace zn {

class BDBDatabase;
class BDBPartitionFiles;
class BDBTableFileReader;

enum ReadKind : uint32_t { kReadForward = 4, kReadBackward = 8, kMoveCursor = 0x200 };

class BDBTableReader {
 public:
    // --- The record that was read last. It stays when a later read fails.
    uint32_t GetReadField(uint32_t field, const uint8_t** data, uint32_t* length) const;
    uint32_t GetReadTime(utime* time) const;
    uint32_t GetReadNumber(int64_t* number) const;
    uint32_t GetReadWord() const;
    uint32_t AllocReadBuffer();
    uint32_t ReleaseReadBuffer();

    // --- Going to a record, and reading it
    // Forward: the first one at or after the time; backward: the last one at or before it.
    uint32_t SeekTime(utime time, uint32_t kind);
    // The record of that number; `time` is near it. With `nearest`, another one when it is gone.
    uint32_t SeekNumber(int64_t number, utime time, int nearest);

    // --- From there on
    // The next record; kStoreNotFound when there is none in any file. With kMoveCursor, the next
    // indexed one.
    uint32_t ReadNext(int forward, uint32_t flags);
    // The next indexed record: from key frame to key frame. kStoreAtEnd, kStoreAtStart.
    uint32_t StepRecord(uint32_t kind);
    uint32_t MoveCursor(int forward);

    // --- What there is
    int HasRecordAt(utime time, uint32_t* storage_id) const;
    int GetListCount() const;          // storages that hold the table
    int GetFileCount(int list) const;  // table files there
    // Bytes and records between two times.
    int64_t ScanSize(utime from, utime to, uint32_t* count);

    uint32_t CloseReadFile();
    const char16_t* GetReadPath(uint32_t* storage_id) const;  // null without an open file
    // Files tell themselves how their index is laid out: nothing to set.
    void SetOldSchema(int) {}
    void ResetReader();

 private:
    friend class BDBEngine;
};

}  // namespace zn
