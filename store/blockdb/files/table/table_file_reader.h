// Finds and reads the records of one table file, in both directions.
//
// The reader stands on the record that it read last. After a seek it stands between two records.
// Reading forward gives the next record, reading backward the one before. Records that are added
// later are seen after Renew. The index saves time, and leads past lost records. Without an index,
// reading forward ends at the first lost record.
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
    // The reader ignores records after the last one of `desc`: they were cut away, or the writer
    // has not published them yet.
    uint32_t Open(const std::u16string& path, const TableFileDesc& desc);

    // Takes the new descriptor of the same file, which holds more now. The reader stays where it
    // is.
    void Renew(const TableFileDesc& desc);

    void SeekForward(utime time);   // before the first record at or after the time
    void SeekBackward(utime time);  // after the last record at or before it
    // Goes before the record with this number. False when there is none: the reader then stands
    // before the next one.
    bool SeekNumber(int64_t number);
    // Goes to the next or previous indexed record, which ReadForward then reads. False when there
    // is none.
    bool StepForward();
    bool StepBackward();

    // Return 0, or kStoreAtEnd or kStoreAtStart when there is no further record in that direction,
    // or kStoreShortRead for a record that cannot be read whole. The next read passes over that
    // record. The buffer keeps what it held unless the result is 0.
    uint32_t ReadForward(BDBRecordBuffer& record);
    uint32_t ReadBackward(BDBRecordBuffer& record);

    // The time range of the records that seeking and reading have skipped since the last call,
    // because they could not be read.
    Stretch TakeUnread() { return std::exchange(unread_, {}); }

    // Bytes and records from the first at or after `from` to the last at or before `to`.
    int64_t Measure(utime from, utime to, uint32_t* count);

    // The times of the records from `from` on, as spans without a gap longer than `gap`.
    struct Run {
        utime start, end;
    };
    std::vector<Run> Runs(utime from, utime gap);

    const std::u16string& path() const { return path_; }

 private:
    void StandAt(int64_t offset) { before_ = after_ = offset; }
    bool HeadAt(int64_t offset, RecordHead* head);
    // Whether the entry leads to its record, whose head is then in `head`.
    bool EntryHolds(const IndexEntry& entry, RecordHead* head);
    // Reads the head of the record at `offset`. When the disk has lost that record, it moves
    // `offset` to the next indexed record that can be read.
    bool NextAt(int64_t* offset, RecordHead* head);
    int64_t NumberOf(const IndexEntry& entry) const;
    // The first record from `offset` on for which `reached` holds, or the end of the records.
    template <class Reached>
    int64_t Walk(int64_t offset, Reached reached);
    // Goes before the first record for which `reached` is true, or after the last record.
    // `is_before` tells whether an index entry lies before that place.
    template <class IsBefore, class Reached>
    void Seek(IsBefore is_before, Reached reached);
    // The offset of the record that ends at `offset`; -1 for none.
    int64_t Previous(int64_t offset);
    uint32_t Read(int64_t offset, const RecordHead& head, BDBRecordBuffer& record);

    std::u16string path_;
    TableFileDesc desc_;
    FileIO file_;
    int64_t end_ = 0;  // where the file ends; all offsets count from the first record
    std::vector<IndexEntry> entries_;
    std::vector<uint8_t> bytes_;

    // Where the record that was read last begins and ends. After a seek, both are the place between
    // two records.
    int64_t before_ = 0;
    int64_t after_ = 0;

    // The last record that was found. When the records after it are lost, the unread time range
    // begins just after its time.
    RecordHead seen_;
    Stretch unread_;
};

}  // namespace zn
