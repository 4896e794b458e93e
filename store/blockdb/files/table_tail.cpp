#include "store/blockdb/files/table_tail.h"

#include <algorithm>

#include "store/blockdb/files/record_walk.h"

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

TableTail find_tail(FileIO& table, const TableFileHeader& header, std::vector<IndexEntry> entries) {
    TableTail tail{.header = header};
    const int64_t end = table.GetFileSize64() - kRecordsStart;
    RecordHead first, record;
    if (!read_record_head(table, 0, end, &first)) {
        tail.header.record_count = tail.header.used = 0;
        tail.header.first_number = tail.header.last_number = 0;
        tail.header.first_time = tail.header.last_time = 0;
        return tail;
    }
    while (!entries.empty() && !(read_record_head(table, entries.back().offset, end, &record) &&
                                 record.time == entries.back().time)) {
        entries.pop_back();
    }
    tail.entries_kept = entries.size();

    int64_t offset = entries.empty() ? 0 : entries.back().offset;
    RecordHead last = first;
    while (read_record_head(table, offset, end, &record)) {
        if (entries.empty() || offset - entries.back().offset > kTableFileStep) {
            int64_t first_number = entries.empty() ? 0 : first.number;
            entries.push_back(make_entry(record, offset, first_number));
        }
        last = record;
        tail.last_offset = offset;
        offset += record.length();
    }
    tail.entries = std::move(entries);

    // A header that knows the same end stays as it is: its times may have been cut on purpose.
    if (header.record_count == 0 || header.used != offset) {
        tail.header.used = static_cast<uint32_t>(offset);
        tail.header.first_number = first.number;
        tail.header.last_number = last.number;
        if (header.record_count == 0) tail.header.first_time = first.time;
        tail.header.last_time = last.time;
        tail.header.record_count = static_cast<uint32_t>(last.number - first.number + 1);
    }
    return tail;
}

}  // namespace zn
