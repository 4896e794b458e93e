#include "store/blockdb/files/table/table_file_writer.h"

#include <errno.h>
#include <unistd.h>

#include <algorithm>

#include "common/files/fs.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"
#include "store/blockdb/files/flush_together.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/files/table/table_tail.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

struct TableStart {
    StoreFileHead head;
    TableFileHeader header;
};
static_assert(sizeof(TableStart) == kRecordsStart);

}  // namespace

uint32_t read_table_header(FileIO& file, TableFileHeader* header) {
    TableStart start;
    uint32_t read = file.ReadAt(0, &start, sizeof(start));
    if (read < sizeof(start.head)) return kStoreBadMagic;
    if (uint32_t result = check_head(start.head, kTableFile, kPrealarmTableFile)) return result;
    if (read < sizeof(start) || start.header.size != sizeof(TableFileHeader)) return kStoreDamaged;
    *header = start.header;
    return kStoreOk;
}

bool has_table_file(const std::u16string& path) {
    return access(platform::exact_path(path + u".tbl").c_str(), F_OK) == 0;
}

bool delete_table_file(const std::u16string& path) {
    // The records are deleted first: an index that is left without them is no recording, and the
    // next file of that number replaces it.
    bool gone = true;
    for (const char16_t* extension : {u".tbl", u".tix"}) {
        if (!fs_del_recording((path + extension).c_str()) && errno != ENOENT) gone = false;
    }
    return gone;
}

void flush_table_files(const std::vector<std::u16string>& paths) {
    flush_together(paths.size(), [&](size_t i) {
        FileIO file;
        if (file.Open((paths[i] + u".tbl").c_str(), kFileRead | kFileWrite | kShareAll))
            file.Flush();
    });
}

uint32_t BDBTableFileWriter::Create(const std::u16string& path, TableKey key, uint32_t file_id,
                                    const Identity& identity,
                                    std::shared_ptr<BDBTableFileWriter>* file) {
    std::shared_ptr<BDBTableFileWriter> made(new BDBTableFileWriter(path));
    TableStart start{.head = {.kind = kTableFile,
                              .type_id = identity.type_id,
                              .database_id = identity.database_id},
                     .header = {.file_id = file_id, .key = key, .capacity = kTableFileCapacity}};
    made->header_ = start.header;
    if (uint32_t result = made->index_.Create(path, start.head, key, file_id)) return result;

    const uint32_t flags = kRecordFlags | kFileCreateAlways;
    if (!made->file_.Open((path + u".tbl").c_str(), flags)) return kStoreCannotOpen;
    if (made->file_.WriteAt(0, &start, sizeof(start)) != sizeof(start)) return kStoreShortWrite;
    *file = std::move(made);
    return kStoreOk;
}

uint32_t BDBTableFileWriter::Open(const std::u16string& path,
                                  std::shared_ptr<BDBTableFileWriter>* file) {
    std::shared_ptr<BDBTableFileWriter> made(new BDBTableFileWriter(path));
    if (!made->file_.Open((path + u".tbl").c_str(), kRecordFlags)) return kStoreCannotOpen;
    TableFileHeader& header = made->header_;
    if (uint32_t result = read_table_header(made->file_, &header)) return result;
    // The file's name counts: with a damaged number from the header, this file would take another
    // one's place in the list.
    if (const auto named = read_table_file_name(platform::to_utf8(platform::name_of(path)), "")) {
        header.key = named->first;
        header.file_id = named->second;
    }

    std::vector<IndexEntry> entries;
    const uint32_t indexed = made->index_.Open(path, true);
    if (indexed == kStoreOk && !made->index_.Load(&entries)) return kStoreShortRead;
    if (indexed == kStoreShortRead) return indexed;
    TableTail tail = find_tail(made->file_, header, std::move(entries));
    if (!tail.whole) return kStoreDamaged;
    if (tail.last_number > tail.header.last_number) return kStoreNewFile;
    if (indexed != kStoreOk) {
        const uint32_t result = made->index_.Create(path, {}, header.key, header.file_id);
        if (result != kStoreOk) return result;
    }
    header = tail.header;
    made->last_offset_ = tail.last_offset;
    // Half a record may lie after the last one. The file is cut there, and gets zeros when it
    // grows.
    if (!made->Trim()) return kStoreShortWrite;
    if (!made->index_.Cut(static_cast<uint32_t>(tail.entries_kept))) return kStoreShortWrite;
    for (size_t i = tail.entries_kept; i < tail.entries.size(); i++) {
        made->index_.Append(tail.entries[i], 0);
    }
    if (!made->WriteHeads()) return kStoreShortWrite;
    *file = std::move(made);
    return kStoreOk;
}

bool BDBTableFileWriter::grows() const {
    return header_.key.table != kPrealarmTable && header_.key.table != kAudioTable;
}

// Takes the drive's space in large steps, so that the pieces of files that grow at the same time do
// not alternate on the disk. Small files grow in small steps, because they may be on a small drive.
bool BDBTableFileWriter::make_room(uint32_t length) {
    if (!grows()) return true;
    int64_t needed = int64_t{end()} + length;
    if (needed <= reserved_) return true;
    int64_t step = std::clamp<int64_t>(needed / 4, kTableFileStep / 4, kTableFileStep);
    int64_t size = std::max(needed, std::min<int64_t>(needed + step, kTableFileCapacity));
    if (!file_.SetFileSize64(size)) {
        // Other programs have filled the drive, but the record may still fit.
        size = needed;
        if (!file_.SetFileSize64(size)) return false;
    }
    reserved_ = size;
    return true;
}

uint32_t BDBTableFileWriter::Append(BDBRecordBuffer& record, bool indexed) {
    const uint32_t length = record.length();
    if (abandoned_) return kStoreNewFile;
    if (header_.capacity < header_.used || length > header_.capacity - header_.used) {
        return kStoreNewFile;
    }
    // When a file could not be read while its storage was opened, the caller may continue with
    // record numbers that are too low. Readers stop at the header's last number, so that number
    // must never go back.
    if (header_.record_count && record.head().number < header_.last_number) return kStoreNewFile;
    if (!make_room(length)) return kStoreShortWrite;

    // The first word makes the rest a record, so it is written last. A process that dies in between
    // leaves bytes after the end that the next record overwrites.
    record.head().previous = last_offset_;
    constexpr uint32_t kWord = sizeof(uint32_t);
    const int64_t place = end();
    if (file_.WriteAt(place + kWord, record.image() + kWord, length - kWord) != length - kWord ||
        file_.WriteAt(place, record.image(), kWord) != kWord) {
        return kStoreShortWrite;
    }

    records_changed_ = true;

    const RecordHead& head = record.head();
    const IndexEntry entry = make_entry(head, header_.used, header_.first_number);
    last_offset_ = header_.used;
    header_.used += length;
    header_.record_count++;
    if (header_.first_number == 0) header_.first_number = head.number;
    if (header_.first_time == 0) header_.first_time = head.time;
    header_.last_number = head.number;
    // A recorder's times never go back, but those of copied recordings may.
    if (head.time > header_.last_time) header_.last_time = head.time;
    // A failure here does not matter: the record is in the file, and can be found without its
    // entry.
    if (indexed) index_.Append(entry, length);
    return kStoreOk;
}

bool BDBTableFileWriter::WriteHeads() {
    bool prealarm = header_.key.table == kPrealarmTable;
    TableStart start{.head = {.kind = prealarm ? kPrealarmTableFile : kTableFile},
                     .header = header_};
    const bool written =
        index_.WriteHead() && file_.WriteAt(0, &start, sizeof(start)) == sizeof(start);
    records_changed_ = heads_changed_ = true;
    return written;
}

bool BDBTableFileWriter::Trim() {
    reserved_ = 0;
    const bool trimmed = file_.GetFileSize64() == end() || file_.SetFileSize64(end());
    records_changed_ = true;
    return trimmed;
}

bool BDBTableFileWriter::BeginFlush() {
    if (records_changed_) file_.BeginFlush();
    if (heads_changed_) index_.BeginFlush();
    return records_changed_ || heads_changed_;
}

bool BDBTableFileWriter::Flush() {
    // Flushes both, even when the first fails.
    const bool records = !records_changed_.exchange(false) || file_.Flush();
    const bool index = !heads_changed_.exchange(false) || index_.Flush();
    return records && index;
}

void BDBTableFileWriter::Abandon() {
    abandoned_ = true;
    file_.Abandon();
    index_.Abandon();
}

bool BDBTableFileWriter::is_nearly_full(uint32_t bytes) const {
    if (header_.key.table == kPrealarmTable) return end() >= 81 * (header_.capacity / 100);
    return header_.capacity < uint64_t{header_.used} + bytes + 64;
}

}  // namespace zn
