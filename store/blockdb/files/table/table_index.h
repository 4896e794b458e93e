// The index of a table file: where its key frames lie.
#pragma once

#include <string>
#include <vector>

#include "common/files/file_io.h"
#include "store/blockdb/formats.h"

namespace zn {

class BDBIndexFile {
 public:
    // Makes an empty index, in place of any file of that name. `path` is the table file's, without
    // extension.
    uint32_t Create(const std::u16string& path, const StoreFileHead& head, TableKey key,
                    uint32_t file_id);
    uint32_t Open(const std::u16string& path, bool write);

    // The entries, up to the first that makes no sense: after a power cut the file's size may have
    // reached the disk before its last pages did. False when they cannot be read.
    bool Load(std::vector<IndexEntry>* entries);

    // Entries that could not be written are tried again with the next one.
    bool Append(const IndexEntry& entry, uint32_t record_length);
    bool WriteHead();
    // Forgets the entries after the first `count`.
    bool Cut(uint32_t count);
    void BeginFlush() { file_.BeginFlush(); }
    bool Flush() { return file_.Flush(); }
    void Abandon() { file_.Abandon(); }

 private:
    uint32_t entry_size() const;
    int64_t place_of(uint32_t entry) const { return kEntriesStart + int64_t{entry} * entry_size(); }

    FileIO file_;
    StoreFileKind kind_ = kIndexFile;
    IndexDesc desc_;
    std::vector<PrealarmIndexEntry> waiting_;
};

}  // namespace zn
