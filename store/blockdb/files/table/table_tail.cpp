#include "store/blockdb/files/table/table_tail.h"

#include <algorithm>

#include "common/time/utime.h"
#include "store/blockdb/files/file_list.h"
#include "store/blockdb/files/table/record_walk.h"

namespace zn {

IndexEntry make_entry(const RecordHead& record, int64_t offset, int64_t first_number) {
    return {.number = static_cast<uint32_t>(record.number - first_number),
            .offset = static_cast<uint32_t>(offset),
            .time = record.time};
}

TableFileDesc describe(const TableFileHeader& header) {
    return {.file_id = header.file_id,
            .first_number = header.first_number,
            .last_number = header.last_number,
            .first_time = header.first_time,
            .last_time = std::max(utime{header.first_time}, utime{header.last_time}),
            .record_count = header.record_count,
            .file_size = kRecordsStart + header.used};
}

// Whether the header can be right for a file whose first record is `first`. When the beginning or
// end of a recording is deleted, only the header changes, and the records stay in the file. So the
// header's first time may be later than that of `first`, and its last time earlier than that of the
// last record.
static bool can_be_true(const TableFileHeader& header, const RecordHead& first, int64_t end) {
    return header.record_count > 0 && header.used <= end && header.first_number == first.number &&
           header.last_number >= first.number && header.first_time >= first.time &&
           header.last_time >= header.first_time;
}

// Whether the header does not reach beyond the last record. Its time may be a little later than
// that record's, because the times of copied recordings may go back.
static bool ends_with(const TableFileHeader& header, const RecordHead& last) {
    return header.last_number <= last.number && header.last_time <= last.time + kMinute;
}

// The tail of a file whose first record is missing or damaged.
static TableTail tail_without_start(const TableFileHeader& header, int64_t end, RecordAt found) {
    TableTail tail{.header = header};
    tail.whole = found == RecordAt::kNone && header.record_count == 0;
    // When only the beginning is lost, the index still leads to the other records, so the header is
    // kept. But it must be plausible: wrong times would put the file in the wrong place among its
    // neighbours.
    const bool fits = header.record_count <= header.used / sizeof(RecordHead) && header.used <= end;
    const bool has_others = header.record_count && fits && is_valid(describe(header));
    if (!tail.whole && has_others) return tail;
    tail.header.record_count = tail.header.used = 0;
    tail.header.first_number = tail.header.last_number = 0;
    tail.header.first_time = tail.header.last_time = 0;
    return tail;
}

TableTail find_tail(FileIO& table, const TableFileHeader& header, std::vector<IndexEntry> entries) {
    TableTail tail{.header = header};
    const int64_t end = table.GetFileSize64() - kRecordsStart;
    RecordHead first, record;
    RecordAt found = read_record_head(table, 0, end, &first);
    if (found != RecordAt::kThere) return tail_without_start(header, end, found);
    while (!entries.empty() &&
           !(read_record_head(table, entries.back().offset, end, &record) == RecordAt::kThere &&
             record.time == entries.back().time)) {
        entries.pop_back();
    }
    tail.entries_kept = entries.size();

    int64_t offset = entries.empty() ? 0 : entries.back().offset;
    RecordHead last = first;
    while ((found = read_record_head(table, offset, end, &record)) == RecordAt::kThere) {
        if (entries.empty() || offset - entries.back().offset > kTableFileStep) {
            int64_t first_number = entries.empty() ? 0 : first.number;
            entries.push_back(make_entry(record, offset, first_number));
        }
        last = record;
        tail.last_offset = offset;
        tail.last_number = record.number;
        offset += record.length();
    }
    tail.entries = std::move(entries);
    const bool in_order = first.number <= last.number && first.time <= last.time + kMinute;
    if (!in_order) return tail_without_start(header, end, RecordAt::kUnreadable);

    const bool plausible = can_be_true(header, first, end);
    tail.whole = found == RecordAt::kNone && !(plausible && header.used > offset);
    // Keeps the header unless it is wrong or older than the last records. If `used` reaches beyond
    // the last record found, the header is right: the disk has lost the other records, or cannot
    // read them now.
    if (plausible && header.used >= offset && (!tail.whole || ends_with(header, last))) return tail;
    tail.header.used = static_cast<uint32_t>(offset);
    tail.header.first_number = first.number;
    tail.header.last_number = last.number;
    if (!plausible) tail.header.first_time = first.time;
    tail.header.last_time = last.time;
    tail.header.record_count = static_cast<uint32_t>(last.number - first.number + 1);
    return tail;
}

}  // namespace zn
