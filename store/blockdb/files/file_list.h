// Lists the table files, and what each of them holds. The schema files are written from these
// lists.
//
//     BDBPartitionSet                 all tables and channels
//       BDBPartitionFiles             one table and channel
//         BDBFileList                 its files on one storage
//
// Everything here may be asked from any thread; answers are copies. The files of one table and
// channel follow each other in time, across all storages.
#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "common/sync/cs.h"
#include "store/blockdb/formats.h"

namespace zn {

// False for a file without records, and when its numbers or times can't be right.
bool is_valid(const TableFileDesc& desc);

class BDBFileList {
 public:
    BDBFileList(TableKey key, uint32_t storage_id) : key_(key), storage_id_(storage_id) {}

    TableKey key() const { return key_; }
    uint32_t storage_id() const { return storage_id_; }

    // False when a file of that number is there.
    bool Add(const TableFileDesc& desc, bool held = false);
    // Takes over what the file holds now. Its start never moves back, because an earlier cut may
    // have moved it forward.
    bool Update(const TableFileDesc& desc);
    // Removes a file from the list, unless it is held. Only a file that was taken, or that the
    // caller holds, may be deleted.
    std::optional<TableFileDesc> Take(uint32_t file_id);
    // Gives the file to the caller alone, who may then record into it or change it. False when
    // somebody holds it already, when it is not in the list, or after LetGoUntrimmed().
    bool Hold(uint32_t file_id);
    void LetGo(uint32_t file_id);
    // Lets go of a file whose unfilled space is still to be cut off. Until LetGo() it can be taken,
    // but not held.
    void LetGoUntrimmed(uint32_t file_id);

    bool is_recorded() const;  // somebody records into the last file, and it holds something
    int count() const;
    int64_t total_size() const;
    std::vector<TableFileDesc> All() const;
    void ForEach(const std::function<void(const TableFileDesc&)>& look) const;
    std::optional<TableFileDesc> Find(uint32_t file_id) const;
    std::optional<TableFileDesc> Last() const;
    // The first file with a number above `behind` that began before the time and is not held.
    std::optional<TableFileDesc> NextBefore(utime time, uint32_t behind) const;
    std::optional<TableFileDesc> FirstNotHeld() const;
    // The file that is overwritten next. None while the oldest file is held, even for a moment,
    // because newer files must not be deleted in its place.
    std::optional<TableFileDesc> NextToGo() const;
    // Set when a file could not be deleted, until a new file is made. Meanwhile FirstNotHeld() and
    // NextToGo() find nothing, so files of other lists are deleted instead.
    std::atomic<bool> is_stuck = false;
    // Set for a moment when no file could be made for this list, so that not every picture asks the
    // disk again.
    std::atomic<bool> is_closed = false;
    utime FirstTime() const;  // 0 without records
    utime LastTime() const;

    // Forward: the first file that ends at or after the time; backward: the last that starts at or
    // before it.
    std::optional<TableFileDesc> FindByTime(utime time, bool forward) const;

 private:
    struct File {
        TableFileDesc desc;
        bool held = false, untrimmed = false;
    };
    std::deque<File>::iterator PlaceOf(uint32_t file_id);  // where it is, or belongs
    File* FindFile(uint32_t file_id);

    const TableKey key_;
    const uint32_t storage_id_;
    mutable Cs lock_;
    std::deque<File> files_;  // by number; most are removed at the front
    int64_t total_size_ = 0;
};

// The bytes that the files of all these lists take on the drive, with their indexes and their
// entries in the schema files.
int64_t length_of(const std::vector<std::shared_ptr<BDBFileList>>& lists);

class BDBPartitionFiles {
 public:
    struct File {
        uint32_t storage_id;
        TableFileDesc desc;
    };

    explicit BDBPartitionFiles(TableKey key) : key_(key) {}
    TableKey key() const { return key_; }

    // The list of that storage, made when it is missing.
    std::shared_ptr<BDBFileList> ListOf(uint32_t storage_id);
    void RemoveStorage(uint32_t storage_id);
    std::vector<std::shared_ptr<BDBFileList>> Lists() const;

    // 0 without records.
    int64_t LastNumber() const;
    // The highest file number on any storage, also on those that were given up. The next file gets
    // a higher one.
    uint32_t HighestFileId() const;
    std::atomic<uint32_t> ended_up_to = 0;  // files up to this number are not continued
    // The file that covers the time, otherwise the nearest one in that direction.
    std::optional<File> FindByTime(utime time, bool forward) const;
    // The file that has the record with this number. When several have one, the file nearest to
    // `time`.
    std::optional<File> FindByNumber(int64_t number, utime time) const;
    std::optional<File> Neighbour(const File& file, bool forward) const;
    std::optional<TableFileDesc> Find(uint32_t storage_id, uint32_t file_id) const;
    // Goes back from this file as long as the files before it lie on the same storage. Returns the
    // time at which the first of them begins.
    utime StartOnStorage(const File& file) const;

 private:
    const TableKey key_;
    mutable Cs lock_;                                  // taken before the locks of the lists
    std::vector<std::shared_ptr<BDBFileList>> lists_;  // by storage
};

class BDBPartitionSet {
 public:
    // Null when there is none.
    BDBPartitionFiles* Find(TableKey key) const;
    BDBPartitionFiles& Make(TableKey key);
    std::vector<BDBPartitionFiles*> All() const;

 private:
    mutable Cs lock_;
    std::map<TableKey, std::unique_ptr<BDBPartitionFiles>> partitions_;
};

}  // namespace zn
