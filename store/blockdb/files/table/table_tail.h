// Finds out from the records themselves what a table file holds. After a crash its header is up to
// a minute old, and the end of its index may be missing.
#pragma once

#include <vector>

#include "common/files/file_io.h"
#include "store/blockdb/formats.h"

namespace zn {

struct TableTail {
    // The file's header, corrected where the records show that it is wrong. Its record_count is 0
    // when there are no records.
    TableFileHeader header;
    // False when the disk has lost some records, or cannot read them now. Such a file is read as
    // far as it goes, and nothing more is recorded into it.
    bool whole = true;
    int64_t last_offset = -1;  // of the last record
    // The number of the last record in the file. It is larger than header.last_number when the end
    // of the recording was cut off, because a cut changes only the header, and the records stay.
    int64_t last_number = 0;
    // The index's entries up to the last one whose record is there, then those that find_tail() has
    // added.
    std::vector<IndexEntry> entries{};
    size_t entries_kept = 0;  // how many of them come from the index
};

// The search starts at the last entry that has a record, so it costs little when the index is
// whole.
TableTail find_tail(FileIO& table, const TableFileHeader& header, std::vector<IndexEntry> entries);

TableFileDesc describe(const TableFileHeader& header);
IndexEntry make_entry(const RecordHead& record, int64_t offset, int64_t first_number);

}  // namespace zn
