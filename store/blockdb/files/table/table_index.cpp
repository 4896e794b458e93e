#include "store/blockdb/files/table/table_index.h"

#include <cstring>

#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

struct IndexStart {
    StoreFileHead head;
    IndexDesc desc;
};
static_assert(sizeof(IndexStart) == kEntriesStart);

}  // namespace

uint32_t BDBIndexFile::entry_size() const {
    return kind_ == kPrealarmIndexFile ? sizeof(PrealarmIndexEntry) : sizeof(IndexEntry);
}

uint32_t BDBIndexFile::Create(const std::u16string& path, const StoreFileHead& head, TableKey key,
                              uint32_t file_id) {
    kind_ = key.table == kPrealarmTable ? kPrealarmIndexFile : kIndexFile;
    desc_ = {.file_id = file_id, .key = key, .plain = kind_ == kIndexFile};
    waiting_.clear();

    const uint32_t flags = kRecordFlags | kFileCreateAlways;
    if (!file_.Open((path + u".tix").c_str(), flags)) return kStoreCannotOpen;
    IndexStart start{head, desc_};
    start.head.kind = kind_;
    if (file_.WriteAt(0, &start, sizeof(start)) == sizeof(start)) return kStoreOk;
    file_.Close();
    return kStoreShortWrite;
}

uint32_t BDBIndexFile::Open(const std::u16string& path, bool write) {
    waiting_.clear();
    const uint32_t flags = write ? kRecordFlags : kFileRead | kShareAll;
    if (!file_.Open((path + u".tix").c_str(), flags)) return kStoreCannotOpen;
    IndexStart start;
    uint32_t read = file_.ReadAt(0, &start, sizeof(start));
    const bool failed = read < sizeof(start) && file_.GetFileSize64() > read;
    uint32_t result = failed ? uint32_t{kStoreShortRead}
                      : read < sizeof(start.head)
                          ? uint32_t{kStoreBadMagic}
                          : check_head(start.head, kIndexFile, kPrealarmIndexFile);
    if (!result && (read < sizeof(start) || start.desc.size != sizeof(IndexDesc))) {
        result = kStoreDamaged;
    }
    if (result) {
        file_.Close();
        return result;
    }
    kind_ = static_cast<StoreFileKind>(start.head.kind);
    desc_ = start.desc;
    return kStoreOk;
}

bool BDBIndexFile::Load(std::vector<IndexEntry>* found) {
    found->clear();
    int64_t size = file_.GetFileSize64() - kEntriesStart;
    // Each record takes more bytes than its entry, so an index that is longer than a table file is
    // not valid.
    if (size < entry_size() || size > kTableFileCapacity) return true;
    std::vector<uint8_t> bytes(size / entry_size() * entry_size());
    const uint32_t wanted = static_cast<uint32_t>(bytes.size());
    if (file_.ReadAt(kEntriesStart, bytes.data(), wanted) != wanted) return false;

    std::vector<IndexEntry> entries(bytes.size() / entry_size());
    for (size_t i = 0; i < entries.size(); i++) {
        memcpy(&entries[i], bytes.data() + i * entry_size(), sizeof(IndexEntry));
        bool follows = i == 0 || entries[i].offset > entries[i - 1].offset;
        if (entries[i].time <= 0 || !follows) {
            entries.resize(i);
            break;
        }
    }
    desc_.entry_count = static_cast<uint32_t>(entries.size());
    *found = std::move(entries);
    return true;
}

bool BDBIndexFile::Append(const IndexEntry& entry, uint32_t record_length) {
    if (kind_ == kPrealarmIndexFile && desc_.base_time == 0) desc_.base_time = entry.time;
    uint64_t delta = entry.time - desc_.base_time;
    waiting_.push_back({.entry = entry,
                        .length_and_delta = record_length + (uint32_t(delta >> 32) << 24),
                        .delta = static_cast<uint32_t>(delta)});
    std::vector<uint8_t> bytes(waiting_.size() * entry_size());
    for (size_t i = 0; i < waiting_.size(); i++) {
        memcpy(bytes.data() + i * entry_size(), &waiting_[i], entry_size());
    }
    uint32_t size = static_cast<uint32_t>(bytes.size());
    if (file_.WriteAt(place_of(desc_.entry_count), bytes.data(), size) != size) return false;
    desc_.entry_count += static_cast<uint32_t>(waiting_.size());
    waiting_.clear();
    return true;
}

bool BDBIndexFile::WriteHead() {
    IndexStart start{{.kind = kind_}, desc_};
    return file_.WriteAt(0, &start, sizeof(start)) == sizeof(start);
}

bool BDBIndexFile::Cut(uint32_t count) {
    desc_.entry_count = count;
    return file_.SetFileSize64(place_of(count));
}

}  // namespace zn
