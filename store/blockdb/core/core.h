// Decides where recording goes and what is deleted for it. Every engine that records has one.
//
// Locks, in the order in which they are taken: the lock of the list of writers, a writer's lock, a
// storage's cut lock, then all other locks of storages and lists.
#pragma once

#include <atomic>
#include <memory>
#include <span>
#include <vector>

#include "store/blockdb/core/held_file.h"
#include "store/blockdb/core/storage_order.h"
#include "store/blockdb/engine.h"

namespace zn {

class BDBTableWriter;

// How long recordings are kept. Unit and count are kept for the recorder, which calculates the
// period from them.
struct Retention {
    int enabled = 0;
    int64_t period = 0;
    uint16_t unit = 0;  // RetentionUnit
    uint16_t count = 0;
};

class BDBCore {
 public:
    using Storage = BDBStorageOrder::Storage;

    BDBCore(BDBPartitionSet& partitions, const BDBTableFileWriter::Identity& identity);
    // Closes the writers that are still open.
    ~BDBCore();

    BDBTableWriter* OpenWriter(TableKey key, int64_t interval);
    bool CloseWriter(BDBTableWriter* writer);
    int64_t LastNumber(TableKey key) const;

    // --- Storages, the current one first
    void AddStorage(Storage storage) { order_.Add(std::move(storage)); }
    void RemoveStorage(uint32_t id) { order_.Remove(id); }
    const BDBStorageOrder& storages() const { return order_; }
    // Makes another storage the current one when its turn has come. Writers notice that when they
    // compare the storage of their file with the current one.
    bool SwitchToNext() { return order_.Select(); }
    bool CurrentHasRoom() const;
    bool AreAllFull() const;  // never while overwriting is suspended
    bool NoStorageHasRoom() const;
    bool AllFullOfEvents() const;
    bool IsOverwriting() const;
    bool AreAllTooSmall() const;  // of the storages that work; false when none does

    // --- Table files. When a storage cannot open or make the file, the next storage is tried. Null
    // when none can.
    std::unique_ptr<HeldFile> ContinueFile(TableKey key);  // the newest file, or a new one
    std::unique_ptr<HeldFile> StartFile(TableKey key);
    // From now on, ContinueFile continues none of the present files. Called when a drive has come
    // or gone, because files on other drives may hold newer recordings, and by CutAllAfter.
    void EndFiles();
    // Makes all writers leave their files now, except files without a record.
    void LeaveFiles();
    // Whether the next record that can begin a file should begin a new one.
    bool IsLongEnough(const HeldFile& file) const;
    // Deletes the file on the storage with this mark, or on any storage when `mark` is empty.
    // Returns kStoreNotFound when there is no such file, or when it is being recorded.
    uint32_t DeleteFile(TableKey key, uint32_t file_id, const ZNGUID& mark);

    // --- Timelines
    uint32_t AddTimelineItems(std::span<const tagEXTTLItem> spans);
    void FlushTimelines();

    // --- Deleting recordings
    // Makes room on the storage with the oldest recordings. Returns kStoreOverwritten when it
    // deleted something, and kStoreAtEnd when it deleted nothing because another storage has the
    // oldest recordings by now.
    uint32_t Overwrite();
    // Deletes what was recorded after `time`. On a drive that is away, hangs or can only be read,
    // that happens when the drive works again.
    void CutAllAfter(utime time);
    // The storages' own threads do the work. RetentionCutAll waits for each storage, but only some
    // seconds.
    uint32_t RetentionCut(uint32_t channel, utime now);
    uint32_t RetentionCutAll(utime now);
    utime RetentionLimit(utime now) const;  // 0 when everything is kept

    Retention retention() const;
    void SetRetention(const Retention& retention);

    OverwrittenRange last_overwritten() const;
    std::vector<OverwrittenRange> TakeOverwrittenEvents();

    std::atomic<bool> suspended = false;  // nothing is overwritten
    std::atomic<int> hold = 0;            // 1: the current storage always counts as having room
    std::atomic<utime (*)()> sure_time = nullptr;

 private:
    using List = std::shared_ptr<BDBFileList>;

    // Adds one span. Sets `taken_by` to the storage whose timeline has changed.
    uint32_t AddSpan(tagEXTTLItem span, Storage* taken_by);
    std::unique_ptr<HeldFile> FindFile(TableKey key, bool may_continue);
    // Makes a file on another storage when `refusing`, whose turn it is, takes no file of the
    // camera.
    std::unique_ptr<HeldFile> StartElsewhere(const BDBStorage& refusing, TableKey key);
    std::unique_ptr<HeldFile> OpenNewest(const Storage& storage, const List& list);
    std::unique_ptr<HeldFile> CreateNext(const Storage& storage, const List& list);

    // Makes room by deleting the oldest recordings, but none that are newer than `limit`.
    uint32_t MakeRoom(const Storage& storage, utime limit);
    uint32_t OverwriteOldest(const Storage& storage, utime limit, uint64_t* bytes);
    void LeaveFiles(uint32_t channel, utime ended_before);

    BDBPartitionSet& partitions_;
    const BDBTableFileWriter::Identity identity_;
    BDBStorageOrder order_;

    Cs writers_lock_;
    std::vector<BDBTableWriter*> writers_;

    mutable Cs settings_lock_;  // guards the three below
    Retention retention_;
    OverwrittenRange overwritten_;
    std::vector<OverwrittenRange> not_taken_;
};

}  // namespace zn
