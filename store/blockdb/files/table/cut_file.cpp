#include "store/blockdb/files/table/cut_file.h"

#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/files/table/table_file_reader.h"
#include "store/blockdb/files/table/table_file_writer.h"
#include "store/blockdb/results.h"

namespace zn {

static std::optional<TableFileDesc> write_edges(const std::u16string& path,
                                                const TableFileDesc& desc) {
    FileIO file;
    TableFileHeader header;
    if (!file.Open((path + u".tbl").c_str(), kFileRead | kFileWrite | kShareAll) ||
        read_table_header(file, &header) != kStoreOk || header.file_id != desc.file_id) {
        return {};
    }
    header.first_time = desc.first_time;
    header.last_time = desc.last_time;
    header.last_number = desc.last_number;
    header.record_count = desc.record_count;
    if (file.WriteAt(sizeof(StoreFileHead), &header, sizeof(header)) != sizeof(header)) return {};
    return desc;
}

std::optional<TableFileDesc> cut_file_before(const std::u16string& path, TableFileDesc desc,
                                             utime time) {
    desc.first_time = time;
    return write_edges(path, desc);
}

std::optional<TableFileDesc> cut_file_after(const std::u16string& path, TableFileDesc desc,
                                            utime time) {
    BDBTableFileReader reader;
    BDBRecordBuffer last;
    // `desc` may already end at `time`, while its `last_number` still counts the records after
    // that. With that end, the reader would report these records as unreadable.
    desc.last_time = kLatestTime;
    if (reader.Open(path, desc) != kStoreOk) return {};
    reader.SeekBackward(time);
    const bool found = reader.ReadBackward(last) == kStoreOk;
    desc.last_time = time;
    // When something could not be read, only the time changes. That is enough, and records that a
    // failing drive did not give just now must not be lost.
    if (found && reader.TakeUnread().empty()) {
        desc.record_count -= static_cast<uint32_t>(desc.last_number - last.head().number);
        desc.last_number = last.head().number;
    }
    return write_edges(path, desc);
}

}  // namespace zn
