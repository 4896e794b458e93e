// The previous version kept alarms, motion and other events in three tables, so its tables of
// pre-alarm pictures and of sound have higher numbers than today's. The conversion has two halves,
// and may be interrupted anywhere and begun again:
//
//   1. The events of each camera are merged, in the order of their times, into files named
//      "E02...". Such a file gets its name when it is whole and on the disk. Only then are the old
//      files deleted whose events it holds, so the conversion needs little room. A mark in the
//      storage ends this half.
//   2. These files, and those of the other two tables, get today's names.
#include "server/engine/recording/conversion/converter.h"

#include <algorithm>
#include <cstring>
#include <deque>

#include "common/files/fs.h"
#include "platform/text/format.h"
#include "platform/text/scan.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/catalogue/table_check.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/files/table/table_file_reader.h"
#include "store/blockdb/files/table/table_file_writer.h"
#include "store/recdb/frame.h"
#include "store/recdb/recording_database.h"

namespace zn {

namespace {

constexpr uint32_t kOldEventTables[] = {2, 3, 4};
constexpr std::pair<uint32_t, uint32_t> kRenumbered[] = {{5, kPrealarmTable}, {6, kAudioTable}};
// When a file is longer than this, it ends before the next key frame. The rest of its capacity has
// room for the pictures until then.
constexpr uint32_t kFileIsLongEnough = kTableFileCapacity / 4 * 3;

struct Storage {
    std::u16string folder;
    SchemaImage schema;
};

// The path of a table file, without its extension.
std::u16string path_of(const Storage& storage, const char16_t* prefix, TableKey key, uint32_t id) {
    return channel_folder(storage.folder, key.channel) + u'\\' + prefix + table_file_name(key, id);
}

std::vector<uint32_t> find_files(const Storage& storage, const char16_t* prefix, TableKey key) {
    const std::u16string start = platform::format(u"%s%02x%02x", prefix, key.table, key.channel);
    const std::u16string pattern =
        channel_folder(storage.folder, key.channel) + u'\\' + start + u"*.tbl";
    std::vector<uint32_t> ids;
    ffdata found;
    const Param search = fs_find_first(pattern.c_str(), &found);
    if (!search) return ids;
    do {
        uint32_t id;
        if (platform::scan(found.name + start.size(), u"%x", &id) == 1) ids.push_back(id);
    } while (fs_find_next(search, &found));
    fs_find_close(search);
    return ids;
}

// Moves the .tbl file last. The conversion looks for that one only, so a move that was interrupted
// counts as not done.
bool move_table_file(const std::u16string& from, const std::u16string& to) {
    fs_mov_file((from + u".tix").c_str(), (to + u".tix").c_str());
    return fs_mov_file((from + u".tbl").c_str(), (to + u".tbl").c_str());
}

// One old table of a camera, over all storages.
class OldTable {
 public:
    OldTable(const std::vector<Storage>& storages, TableKey key) : key_(key) {
        for (const Storage& storage : storages) {
            for (const SchemaPartition& partition : storage.schema.partitions) {
                if (partition.key != key) continue;
                for (const TableFileDesc& desc : partition.files)
                    files_.push_back({&storage, desc});
            }
        }
        std::ranges::sort(files_, {}, [](const File& file) { return file.desc.first_time; });
        Next();
    }

    bool at_end() const { return current_ == files_.size(); }
    const Storage& storage() const { return *files_[current_].storage; }
    BDBRecordBuffer& record() { return record_; }
    utime time() const { return at_end() ? INT64_MAX : utime{record_.head().time}; }

    // What cannot be read is passed over.
    void Next() {
        for (; !at_end(); current_++, reader_.reset()) {
            if (!reader_ && reader_.emplace().Open(path(current_), files_[current_].desc)) continue;
            uint32_t result;
            do {
                result = reader_->ReadForward(record_);
            } while (result == kStoreShortRead);
            if (result == kStoreOk) return;
        }
    }

    void DeleteFilesRead() {
        for (; deleted_ < current_; deleted_++) delete_table_file(path(deleted_));
    }

    int64_t key_number = 0;  // the new number of its last key frame

 private:
    struct File {
        const Storage* storage;
        TableFileDesc desc;
    };
    std::u16string path(size_t i) const {
        return path_of(*files_[i].storage, u"", key_, files_[i].desc.file_id);
    }

    const TableKey key_;
    std::vector<File> files_;
    size_t current_ = 0, deleted_ = 0;
    std::optional<BDBTableFileReader> reader_;
    BDBRecordBuffer record_;
};

class EventMerge {
 public:
    EventMerge(const std::vector<Storage>& storages, uint32_t channel)
        : key_{kEventTable, channel} {
        for (uint32_t table : kOldEventTables)
            old_.emplace_back(storages, TableKey{table, channel});
        for (const Storage& storage : storages) FindEarlierWork(storage);
    }

    bool Run() {
        for (OldTable* next;
             !(next = &*std::ranges::min_element(old_, {}, &OldTable::time))->at_end();
             next->Next()) {
            if (next->time() > last_time_ && !Copy(*next)) return false;
        }
        return FinishFile();
    }

 private:
    void FindEarlierWork(const Storage& storage) {
        for (uint32_t id : find_files(storage, u"E", key_)) {
            FileIO file;
            TableFileHeader header;
            file_id_ = std::max(file_id_, id);
            if (!file.Open((path_of(storage, u"E", key_, id) + u".tbl").c_str(), kFileRead) ||
                read_table_header(file, &header) != kStoreOk) {
                continue;
            }
            last_time_ = std::max(last_time_, utime{header.last_time});
            number_ = std::max(number_, int64_t{header.last_number});
        }
    }

    bool Copy(OldTable& table) {
        BDBRecordBuffer& record = table.record();
        FrameHead head;
        uint32_t length = 0;
        uint8_t* const field = record.Field(0, &length);
        if (!field || length < sizeof head) return true;
        std::memcpy(&head, field, sizeof head);

        const bool key = is_key(head.kind);
        const bool file_ends =
            storage_ != &table.storage() || (file_ && key && file_->end() > kFileIsLongEnough);
        if (file_ends && !(FinishFile() && BeginFile(table.storage()))) return false;

        last_time_ = record.head().time;
        record.head().number = ++number_;
        record.head().tag = kTagEvent;
        head.key_number = table.key_number = key ? number_ : table.key_number;
        std::memcpy(field, &head, sizeof head);
        return file_->Append(record, key) == kStoreOk;
    }

    bool BeginFile(const Storage& storage) {
        storage_ = &storage;
        const IdentityRecord& identity = storage.schema.identity;
        return BDBTableFileWriter::Create(path_of(storage, u"T", key_, 0), key_, ++file_id_,
                                          {identity.type_id, identity.database_id},
                                          &file_) == kStoreOk;
    }

    bool FinishFile() {
        if (!file_) return true;
        const std::u16string path = file_->path(), whole = path_of(*storage_, u"E", key_, file_id_);
        const bool written = file_->Finish() && file_->Flush();
        file_.reset();
        if (!written || !move_table_file(path, whole)) return false;
        for (OldTable& table : old_) table.DeleteFilesRead();
        return true;
    }

    const TableKey key_;
    std::deque<OldTable> old_;
    const Storage* storage_ = nullptr;
    std::shared_ptr<BDBTableFileWriter> file_;
    uint32_t file_id_ = 0;
    int64_t number_ = 0;
    utime last_time_ = 0;
};

bool is_merged(const Storage& storage) { return fs_is_exist(merged_mark(storage.folder).c_str()); }

bool end_merging(const Storage& storage) {
    for (uint32_t channel = 0; channel < kPartitionsPerTable; channel++) {
        for (uint32_t table : kOldEventTables) {
            for (uint32_t id : find_files(storage, u"", {table, channel})) {
                if (!delete_table_file(path_of(storage, u"", {table, channel}, id))) return false;
            }
        }
    }
    return fs_replace_file(merged_mark(storage.folder).c_str(), "", 0);
}

// Writes the key, which names the table and the camera, into a .tbl or .tix file. Both have it at
// the same place.
bool write_key(const std::u16string& path, TableKey key) {
    static_assert(offsetof(TableFileHeader, key) == offsetof(IndexDesc, key));
    FileIO file;
    return file.Open(path.c_str(), kFileRead | kFileWrite | kShareAll) &&
           file.WriteAt(sizeof(StoreFileHead) + offsetof(IndexDesc, key), &key, sizeof key) ==
               sizeof key;
}

bool rename_files(const Storage& storage, const char16_t* prefix, TableKey from, TableKey to) {
    return std::ranges::all_of(find_files(storage, prefix, from), [&](uint32_t id) {
        const std::u16string path = path_of(storage, prefix, from, id);
        write_key(path + u".tix", to);  // a lost index is no loss
        return write_key(path + u".tbl", to) &&
               move_table_file(path, path_of(storage, u"", to, id));
    });
}

bool ConvertTableName(const Storage& storage) {
    for (uint32_t channel = 0; channel < kPartitionsPerTable; channel++) {
        if (!rename_files(storage, u"E", {kEventTable, channel}, {kEventTable, channel}))
            return false;
        for (const auto& [from, to] : kRenumbered) {
            if (!rename_files(storage, u"", {from, channel}, {to, channel})) return false;
        }
    }
    return true;
}

}  // namespace

int ZnbVerConverter::StartConverter() {
    std::vector<Storage> old, unmerged;
    for (const std::u16string& folder : store_.GetStorageFolders()) {
        std::optional<StoredSchema> stored = read_schema(folder);
        if (!stored || !stored->image.is_old()) continue;
        check_table_files(folder, stored->image);
        old.push_back({folder, std::move(stored->image)});
        if (!is_merged(old.back())) unmerged.push_back(old.back());
    }
    for (uint32_t channel = 0; channel < kPartitionsPerTable; channel++) {
        if (!EventMerge(unmerged, channel).Run()) return 0;
    }
    return std::ranges::all_of(unmerged, end_merging) && std::ranges::all_of(old, ConvertTableName);
}

}  // namespace zn
