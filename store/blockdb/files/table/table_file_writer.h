// A table file that is being recorded.
//
// One thread at a time appends; Flush may run at the same time. Append writes the first word of a
// record last, so that half a record is not taken for a whole one when the process has died.
#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <vector>

#include "store/blockdb/files/table/table_index.h"
#include "store/blockdb/record_buffer.h"

namespace zn {

class BDBTableFileWriter {
 public:
    struct Identity {
        ZNGUID type_id, database_id;
    };

    // Makes an empty file, in place of one of that name. `path` is without extension.
    static uint32_t Create(const std::u16string& path, TableKey key, uint32_t file_id,
                           const Identity& identity, std::shared_ptr<BDBTableFileWriter>* file);
    // Opens a file so that recording continues after its last valid record. kStoreNewFile when the
    // end of the recording was cut off (see cut_file.h): the records that were cut are still in the
    // file, and new ones would get mixed up with them. kStoreDamaged, and the file stays as it is,
    // when records are missing or cannot be read: they may still be rescued.
    static uint32_t Open(const std::u16string& path, std::shared_ptr<BDBTableFileWriter>* file);

    // kStoreNewFile when the record must go into a new file: this one is full or abandoned, or its
    // last record has a higher number. Then, and after a failure, the file does not hold the
    // record.
    uint32_t Append(BDBRecordBuffer& record, bool indexed);
    // Brings the heads of the table file and of its index up to date.
    bool WriteHeads();
    // Gives the unfilled space after the last record back to the drive. This waits while the disk
    // is busy.
    bool Trim();
    // Does both, as the last call before the file is left.
    bool Finish() { return WriteHeads() && Trim(); }
    bool BeginFlush();  // starts a flush without waiting; false when nothing has changed
    // Flushes new records, but the index only after WriteHeads. If a power cut takes index entries
    // before that, their records are still found: the search walks through the table file from the
    // last valid entry on.
    bool Flush();
    // Closes both files, even while another thread uses this object. Called when their drive fails
    // or is given up, and when somebody has deleted them. Later records belong in a new file.
    void Abandon();
    bool is_abandoned() const { return abandoned_; }

    const std::u16string& path() const { return path_; }
    const TableFileHeader& header() const { return header_; }
    int64_t last_offset() const { return last_offset_; }  // -1 without a record
    uint32_t end() const { return kRecordsStart + header_.used; }
    // Bytes that the file has taken on the drive and not filled yet.
    int64_t unfilled() const { return reserved_ > end() ? reserved_ - end() : 0; }
    bool is_nearly_full(uint32_t bytes) const;

 private:
    explicit BDBTableFileWriter(const std::u16string& path) : path_(path) {}
    bool grows() const;
    bool make_room(uint32_t length);

    const std::u16string path_;
    FileIO file_;
    BDBIndexFile index_;
    TableFileHeader header_;
    int64_t last_offset_ = -1;
    int64_t reserved_ = 0;
    std::atomic<bool> records_changed_ = true, heads_changed_ = true;  // since they were flushed
    std::atomic<bool> abandoned_ = false;
};

bool has_table_file(const std::u16string& path);
// Deletes a table file and its index, also while somebody reads them. True when they are gone.
bool delete_table_file(const std::u16string& path);
// Flushes table files that nobody has open, because their last records may still be in the system's
// memory only.
void flush_table_files(const std::vector<std::u16string>& paths);

// Checks the StoreFileHead of an open table file, and reads the header that follows it. Returns 0,
// kStoreBadMagic, kStoreBadKind, kStoreOldVersion or kStoreDamaged.
uint32_t read_table_header(FileIO& file, TableFileHeader* header);

}  // namespace zn
