#include "store/blockdb/catalogue/table_check.h"

#include <errno.h>

#include <algorithm>
#include <map>

#include "common/files/fs.h"
#include "common/text/zn_string.h"
#include "store/blockdb/files/file_list.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/record_walk.h"
#include "store/blockdb/files/table_file_writer.h"
#include "store/blockdb/files/table_tail.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

// The sizes of a partition's data files by their numbers.
using FoundFiles = std::map<uint32_t, uint64_t>;

// "01000001.tbl" is file 1 of table 1, channel 0.
bool read_name(const char16_t* name, TableKey* key, uint32_t* file_id) {
    return platform::scan(name, u"%2x%2x%x", &key->table, &key->channel, file_id) == 3 &&
           ZnStringW(name).compare_nocase(table_file_name(*key, *file_id) + u".tbl") == 0;
}

void list_files(const std::u16string& storage, uint32_t channel,
                std::map<TableKey, FoundFiles>& files) {
    const std::u16string pattern = channel_folder(storage, channel) + u"\\*.tbl";
    auto found = std::make_unique<ffdata>();
    const Param search = fs_find_first(pattern.c_str(), found.get());
    if (!search) return;
    do {
        TableKey key;
        uint32_t file_id;
        if (read_name(found->name, &key, &file_id) && key.channel == channel) {
            files[key][file_id] = found->size;
        }
    } while (fs_find_next(search, found.get()));
    fs_find_close(search);
}

// What a crash has left between discarding and deleting.
void delete_discarded(const std::u16string& storage, uint32_t channel) {
    const std::u16string folder = channel_folder(storage, channel) + u"\\";
    auto found = std::make_unique<ffdata>();
    const Param search = fs_find_first((folder + u"*.del").c_str(), found.get());
    if (!search) return;
    do {
        const std::u16string file = folder + found->name;
        const std::u16string path = file.substr(0, file.rfind(u'.'));
        if (fs_is_exist((path + u".tbl").c_str())) {
            fs_del_recording(file.c_str());  // its number has gone to a new file
        } else {
            delete_table_file(path);
        }
    } while (fs_find_next(search, found.get()));
    fs_find_close(search);
}

enum class Content { kRecords, kNone, kUnreadable };

// Only a file that surely never held a record may be deleted for that.
bool is_untouched(FileIO& file, const TableFileHeader& header, uint64_t size) {
    uint32_t first_word = 0;
    return header.record_count == 0 &&
           (size < kRecordsStart + sizeof(first_word) ||
            (file.ReadAt(kRecordsStart, &first_word, sizeof(first_word)) && first_word == 0));
}

// What a file holds by its header, or where that may not be true, by its records.
Content inspect(const std::u16string& path, uint64_t size, bool recorded, bool repair,
                TableFileDesc* desc) {
    if (size == 0) return Content::kNone;  // its deletion was interrupted
    FileIO file;
    TableFileHeader header;
    if (!file.Open((path + u".tbl").c_str(), kFileRead | kShareAll) ||
        read_table_header(file, &header) != kStoreOk) {
        return Content::kUnreadable;
    }
    *desc = describe(header);
    // A file that was left in order ends with its last record.
    const bool in_order = header.record_count && kRecordsStart + uint64_t{header.used} == size;
    if (in_order && !recorded) return Content::kRecords;
    BDBIndexFile index;
    std::vector<IndexEntry> entries;
    if (index.Open(path, false) == kStoreOk) index.Load(&entries);
    const TableTail tail = find_tail(file, header, std::move(entries));
    *desc = describe(tail.header);
    if (desc->record_count == 0) {
        return is_untouched(file, header, size) ? Content::kNone : Content::kUnreadable;
    }
    std::shared_ptr<BDBTableFileWriter> writer;
    const bool mends = repair && tail.whole;
    if (mends && BDBTableFileWriter::Open(path, &writer) == kStoreOk) writer->Finish();
    return Content::kRecords;
}

// A folder or a file that cannot be looked at now is not gone.
bool is_gone(const std::u16string& storage, const std::u16string& path) {
    return !fs_is_exist((path + u".tbl").c_str()) && errno == ENOENT && fs_is_dir(storage.c_str());
}

bool is_complete(const TableFileDesc& desc) {
    return desc.size == sizeof(TableFileDesc) && desc.record_count && desc.file_size &&
           is_valid(desc);
}

}  // namespace

std::map<uint32_t, utime> find_table_ends(const std::u16string& storage, uint32_t channel) {
    std::map<TableKey, FoundFiles> found;
    list_files(storage, channel, found);
    std::map<uint32_t, utime> ends;
    for (const auto& [key, files] : found) {
        TableFileDesc desc;
        Content content = Content::kNone;
        for (auto file = files.rbegin(); file != files.rend() && content == Content::kNone;
             ++file) {
            content =
                inspect(table_path(storage, key, file->first), file->second, false, false, &desc);
        }
        if (content == Content::kRecords) ends[key.table] = desc.last_time;
    }
    return ends;
}

void check_table_files(const std::u16string& storage, SchemaImage& image, bool crashed,
                       bool repair) {
    std::map<TableKey, FoundFiles> found;
    for (uint32_t i = 0; i < kPartitionsPerTable; i++) {
        if (repair) delete_discarded(storage, i);
        list_files(storage, i, found);
    }
    for (SchemaPartition& partition : image.partitions) {
        FoundFiles& files = found[partition.key];
        std::vector<TableFileDesc> checked;
        auto check = [&](uint32_t file_id, uint64_t size, bool recorded) {
            const std::u16string path = table_path(storage, partition.key, file_id);
            TableFileDesc desc;
            const Content content = inspect(path, size, recorded, repair, &desc);
            desc.file_id = file_id;
            if (content == Content::kRecords) checked.push_back(desc);
            if (content == Content::kNone && repair) delete_table_file(path);
            return content;
        };

        for (size_t i = 0; i < partition.files.size(); i++) {
            const TableFileDesc& desc = partition.files[i];
            auto file = files.find(desc.file_id);
            if (file == files.end()) {
                const std::u16string path = table_path(storage, partition.key, desc.file_id);
                if (is_complete(desc) && !is_gone(storage, path)) checked.push_back(desc);
                continue;
            }
            // Those that were being recorded are among the last two; one that was being deleted is
            // empty.
            const bool recorded = crashed && i + 2 >= partition.files.size();
            if (is_complete(desc) && file->second == desc.file_size && !recorded) {
                checked.push_back(desc);
            } else if (check(desc.file_id, file->second, recorded) == Content::kUnreadable &&
                       is_complete(desc)) {
                checked.push_back(desc);  // perhaps only now; and its turn to be overwritten comes
            }
            files.erase(file);
        }
        // Also after an orderly end: the last open may not have been able to read them.
        for (size_t left = files.size(); left > 0; left--) {
            const auto file = files.begin();
            check(file->first, file->second, crashed && left <= 2);
            files.erase(file);
        }
        std::ranges::sort(checked, {}, &TableFileDesc::file_id);
        partition.files = std::move(checked);
        partition.listed = true;
    }
}

}  // namespace zn
