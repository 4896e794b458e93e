// Finds and reads the records of one table file, in both directions.
//
// It stands on the record that it read last, or after a seek between two: reading forward gives the
// one behind, reading backward the one before. Records that were added after it was opened are not
// seen. The index only makes it fast: without one it finds the same.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "common/files/file_io.h"
#include "store/blockdb/files/stretch.h"
#include "store/blockdb/formats.h"
#include "store/blockdb/record_buffer.h"

namespace zn {

class BDBTableFileReader {
 public:
    // `desc` says which records count: the last ones may be cut away, or newer than the header.
    uint32_t Open(const std::u16string& path, const TableFileDesc& desc);

    // The same file, which holds more now; the reader stays where it is.
    void Renew(const TableFileDesc& desc);

    void SeekForward(utime time);   // before the first record at or after the time
    void SeekBackward(utime time);  // behind the last one at or before it
    // Before the record of this number. False when there is none: before the next one then.
    bool SeekNumber(int64_t number);
    // To the next or previous indexed record, for ReadForward to read; false when there is none.
    bool StepForward();
    bool StepBackward();

    // 0; kStoreAtEnd or kStoreAtStart; kStoreShortRead for a record that cannot be read whole,
    // which the next read passes over. The buffer keeps what it held unless the result is 0.
    uint32_t ReadForward(BDBRecordBuffer& record);
    uint32_t ReadBackward(BDBRecordBuffer& record);

    // When the records were made that seeking and reading forward have passed over since the last
    // call, because they could not be read.
    Stretch TakeUnread() { return std::exchange(unread_, {}); }

    // Bytes and records from the first at or after `from` to the last at or before `to`.
    int64_t Measure(utime from, utime to, uint32_t* count);

    // When records were made from a time on: spans without a gap longer than `gap`.
    struct Run {
        utime start, end;
    };
    std::vector<Run> Runs(utime from, utime gap);

    const std::u16string& path() const { return path_; }

 private:
    void StandAt(int64_t offset) { before_ = after_ = offset; }
    bool HeadAt(int64_t offset, RecordHead* head);
    // Whether the entry leads to its record, which it then gives.
    bool EntryHolds(const IndexEntry& entry, RecordHead* head);
    // The same, or where the disk has lost what was there, at the next indexed record that it has.
    bool NextAt(int64_t* offset, RecordHead* head);
    int64_t NumberOf(const IndexEntry& entry) const;
    // The first record from `offset` on for which `reached` holds, or the end of the records.
    template <class Reached>
    int64_t Walk(int64_t offset, Reached reached);
    // Stands before the first record for which `reached` holds, or behind the last one. `is_before`
    // says the same of index entries.
    template <class IsBefore, class Reached>
    void Seek(IsBefore is_before, Reached reached);
    // The offset of the record that ends at `offset`; -1 for none.
    int64_t Previous(int64_t offset);
    uint32_t Read(int64_t offset, const RecordHead& head, BDBRecordBuffer& record);

    std::u16string path_;
    TableFileDesc desc_;
    FileIO file_;
    int64_t end_ = 0;  // of the file, counted like all offsets from the first record
    std::vector<IndexEntry> entries_;
    std::vector<uint8_t> bytes_;

    // Where the record that it stands on begins and ends; the same place after a seek.
    int64_t before_ = 0;
    int64_t after_ = 0;

    RecordHead seen_;  // the last one that was found: what is lost behind it is later
    Stretch unread_;
};

}  // namespace zn
