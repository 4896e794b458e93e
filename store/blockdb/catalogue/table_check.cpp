#include "store/blockdb/catalogue/table_check.h"

#include <errno.h>

#include <algorithm>
#include <map>

#include "common/files/fs.h"
#include "platform/files/entries.h"
#include "platform/files/paths.h"
#include "store/blockdb/files/file_list.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/files/table/table_file_writer.h"
#include "store/blockdb/files/table/table_tail.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

// The numbers of each table's files, sorted.
using FoundFiles = std::map<TableKey, std::vector<uint32_t>>;

FoundFiles find_files(const std::vector<std::string>& names, uint32_t channel) {
    FoundFiles files;
    for (const std::string& name : names) {
        const auto file = read_table_file_name(name, ".tbl");
        if (file && file->first.channel == channel) files[file->first].push_back(file->second);
    }
    for (auto& [key, ids] : files) std::ranges::sort(ids);
    return files;
}

enum class Content { kRecords, kNone, kUnreadable };

// Whether a file surely never held a record. Only then it may be deleted as empty.
bool is_untouched(FileIO& file, const TableFileHeader& header, uint64_t size) {
    uint32_t first_word = 0;
    return header.record_count == 0 &&
           (size < kRecordsStart + sizeof(first_word) ||
            (file.ReadAt(kRecordsStart, &first_word, sizeof(first_word)) && first_word == 0));
}

// Finds out what a file holds: from its header, or from its records when the header may be wrong.
Content inspect(const std::u16string& path, bool recorded, bool repair, TableFileDesc* desc) {
    FileIO file;
    if (!file.Open((path + u".tbl").c_str(), kFileRead | kShareAll)) return Content::kUnreadable;
    const uint64_t size = file.GetFileSize64();
    if (size == 0) return Content::kNone;  // its deletion was interrupted
    TableFileHeader header;
    if (read_table_header(file, &header) != kStoreOk) return Content::kUnreadable;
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

bool is_complete(const TableFileDesc& desc) {
    return desc.size == TableFileDesc().size && desc.record_count && desc.file_size &&
           is_valid(desc);
}

// Checks the list of one table and channel.
class ListCheck {
 public:
    ListCheck(const std::u16string& storage, BDBFileList& list, FileCheck check)
        : storage_(storage), list_(list), crashed_(check.crashed), repair_(check.repair) {}

    int64_t Run(const std::vector<uint32_t>& found) {
        int64_t gone = 0;
        const std::vector<TableFileDesc> known = list_.All();
        // The files that were being recorded are among the last two.
        for (size_t i = 0; i < known.size(); i++) {
            const bool there = std::ranges::binary_search(found, known[i].file_id);
            const bool recorded = crashed_ && i + 2 >= known.size();
            // After a crash, recording waits for this check. To save time, the check skips deleted
            // files that were the oldest: FolderCheck takes them off the list while recording goes
            // on. Newer files may have been deleted because the clock was set back. They leave the
            // list now, because otherwise their recordings would get back onto the timeline.
            const bool was_oldest = found.empty() || known[i].file_id < found.front();
            const bool can_wait = there || (crashed_ && repair_ && was_oldest);
            if (can_wait && is_complete(known[i]) && !recorded) {
                if (!there) gone += known[i].file_size;
                continue;
            }
            if (list_.Hold(known[i].file_id)) Check(known[i], there, recorded);
        }
        for (size_t i = 0; i < found.size(); i++) {
            const TableFileDesc desc{.file_id = found[i]};
            const bool is_known =
                std::ranges::binary_search(known, found[i], {}, &TableFileDesc::file_id);
            if (!is_known && list_.Add(desc, true))
                Check(desc, true, crashed_ && i + 2 >= found.size());
        }
        return gone;
    }

    // Checks a file that the caller holds, and lets it go.
    void Check(const TableFileDesc& desc, bool there, bool recorded) {
        const std::u16string path = table_path(storage_, list_.key(), desc.file_id);
        TableFileDesc now;
        const Content content = there                     ? inspect(path, recorded, repair_, &now)
                                : is_gone(storage_, path) ? Content::kNone
                                                          : Content::kUnreadable;
        now.file_id = desc.file_id;
        if (content == Content::kRecords) list_.Update(now);
        if (content == Content::kNone && there && repair_) delete_table_file(path);
        list_.LetGo(desc.file_id);
        // A file that cannot be read stays in the list: perhaps it can be read later, and one day
        // it is overwritten.
        const bool stays = content == Content::kUnreadable && is_complete(desc);
        if (content != Content::kRecords && !stays) list_.Take(desc.file_id);
    }

 private:
    const std::u16string& storage_;
    BDBFileList& list_;
    const bool crashed_, repair_;
};

}  // namespace

bool is_gone(const std::u16string& storage, const std::u16string& table_path) {
    return !has_table_file(table_path) && errno == ENOENT && fs_is_dir(storage.c_str());
}

std::vector<std::string> names_of_channel(const std::u16string& storage, uint32_t channel) {
    return platform::names_in(platform::find_path(channel_folder(storage, channel)));
}

std::map<uint32_t, utime> find_table_ends(const std::u16string& storage, uint32_t channel) {
    std::map<uint32_t, utime> ends;
    for (const auto& [key, ids] : find_files(names_of_channel(storage, channel), channel)) {
        TableFileDesc desc;
        Content content = Content::kNone;
        for (auto id = ids.rbegin(); id != ids.rend() && content == Content::kNone; ++id) {
            content = inspect(table_path(storage, key, *id), false, false, &desc);
        }
        if (content == Content::kRecords) ends[key.table] = desc.last_time;
    }
    return ends;
}

int64_t check_file_lists(const std::u16string& storage, uint32_t channel,
                         const std::vector<std::string>& names,
                         const std::vector<std::shared_ptr<BDBFileList>>& lists, FileCheck check) {
    FoundFiles found = find_files(names, channel);
    int64_t gone = 0;
    for (const auto& list : lists) {
        if (list->key().channel == channel) {
            gone += ListCheck(storage, *list, check).Run(found[list->key()]);
        }
    }
    return gone;
}

void check_file_length(const std::u16string& storage, BDBFileList& list,
                       const TableFileDesc& file) {
    const std::u16string path = table_path(storage, list.key(), file.file_id) + u".tbl";
    const auto found = platform::entry_info(platform::exact_path(path));
    if (!found || found->size == file.file_size || !list.Hold(file.file_id)) return;
    // The file may have been recorded to since it was listed.
    const auto now = list.Find(file.file_id);
    ListCheck(storage, list, {false, true}).Check(now.value_or(file), true, false);
}

void check_table_files(const std::u16string& storage, SchemaImage& image) {
    std::vector<std::shared_ptr<BDBFileList>> lists;
    for (const SchemaPartition& partition : image.partitions) {
        lists.push_back(std::make_shared<BDBFileList>(partition.key, image.storage.id));
        for (const TableFileDesc& desc : partition.files) lists.back()->Add(desc);
    }
    for (uint32_t i = 0; i < kPartitionsPerTable; i++) {
        check_file_lists(storage, i, names_of_channel(storage, i), lists, {false, false});
    }
    for (size_t i = 0; i < lists.size(); i++) {
        image.partitions[i].files = lists[i]->All();
        image.partitions[i].listed = true;
    }
}

}  // namespace zn
