// Which table files there are, and what each holds: the memory of the schema files.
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

// Holds records, and says when they begin and end.
bool is_valid(const TableFileDesc& desc);

class BDBFileList {
 public:
    BDBFileList(TableKey key, uint32_t storage_id) : key_(key), storage_id_(storage_id) {}

    TableKey key() const { return key_; }
    uint32_t storage_id() const { return storage_id_; }

    // False when a file of that number is there.
    bool Add(const TableFileDesc& desc, bool held = false);
    // Takes the file's new end; its start stays where a cut has put it.
    bool Update(const TableFileDesc& desc);
    // Takes a file out, but not one that is being recorded: whoever deletes a file takes it first.
    std::optional<TableFileDesc> Take(uint32_t file_id);
    // Whoever records a file holds it, and nobody else. False when it is held or not in the list.
    bool Hold(uint32_t file_id);
    void LetGo(uint32_t file_id);
    // The same before the file has its true length: until LetGo it can be taken, but not held.
    void LetGoUntrimmed(uint32_t file_id);

    bool is_recorded() const;  // somebody records into the last file, and it holds something
    int count() const;
    int64_t total_size() const;
    std::vector<TableFileDesc> All() const;
    void ForEach(const std::function<void(const TableFileDesc&)>& look) const;
    std::optional<TableFileDesc> Find(uint32_t file_id) const;
    std::optional<TableFileDesc> Last() const;
    // The next one behind a number that began before the time and is not being recorded.
    std::optional<TableFileDesc> NextBefore(utime time, uint32_t behind) const;
    std::optional<TableFileDesc> FirstNotHeld() const;
    // The one that is overwritten next. None while the first is held, were it for a moment: the
    // newer ones behind it do not go in its place.
    std::optional<TableFileDesc> NextToGo() const;
    // A file could not be deleted. The list counts as empty for the two above until a new file is
    // made: somebody may have protected them all, and they must not get out of sight at once.
    std::atomic<bool> is_stuck = false;
    // No file could be made for it a moment ago. Each picture would ask the disk again.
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
    std::deque<File> files_;  // by number; most go from the start
    int64_t total_size_ = 0;
};

// What the files of all take on the drive, with what is written beside them.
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
    // Files are numbered through, on whatever storage they lie, also on one that was given up.
    uint32_t HighestFileId() const;
    std::atomic<uint32_t> ended_up_to = 0;  // a number: these files are not continued
    // The file that covers the time, else the nearest one in that direction.
    std::optional<File> FindByTime(utime time, bool forward) const;
    // Where numbers repeat, the file nearest to the time.
    std::optional<File> FindByNumber(int64_t number, utime time) const;
    std::optional<File> Neighbour(const File& file, bool forward) const;
    std::optional<TableFileDesc> Find(uint32_t storage_id, uint32_t file_id) const;
    // Since when recording has stayed on the file's storage.
    utime StartOnStorage(const File& file) const;

 private:
    const TableKey key_;
    mutable Cs lock_;                                  // before those of the lists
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
