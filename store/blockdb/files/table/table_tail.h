// Finds out from the records themselves what a table file holds. After a crash its header is up to
// a minute old, and the end of its index may be missing.
#pragma once

#include <vector>

#include "common/files/file_io.h"
#include "store/blockdb/formats.h"

namespace zn {

struct TableTail {
    TableFileHeader header;  // of the records that are there; a count of 0 without any
    // False when the disk has lost some records, or cannot read them now. Such a file is read as
    // far as it goes, and nothing more is recorded into it.
    bool whole = true;
    int64_t last_offset = -1;           // of the last record
    int64_t last_number = 0;            // its number; larger than the header's when the end was cut
                                        // away
    std::vector<IndexEntry> entries{};  // only entries whose records are there
    size_t entries_kept = 0;  // how many come from the index; find_tail has added the others
};

// The search starts at the last entry that has a record, so it costs little when the index is
// whole.
TableTail find_tail(FileIO& table, const TableFileHeader& header, std::vector<IndexEntry> entries);

TableFileDesc describe(const TableFileHeader& header);
IndexEntry make_entry(const RecordHead& record, int64_t offset, int64_t first_number);

}  // namespace zn
