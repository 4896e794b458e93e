// Decides where recording goes and what is deleted for it. Every engine that records has one.
//
// Locks, in the order in which they are taken: the list of writers, a writer's own, a storage's cut
// lock, then the others of storages and lists.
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

// How long recordings are kept. Unit and count are the recorder's, which sets the period by them.
struct Retention {
    int enabled = 0;
    int64_t period = 0;
    uint16_t unit = 0;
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
    // Moves on when another storage's turn has come. Writers notice by where their files lie.
    bool SwitchToNext() { return order_.Select(); }
    bool CurrentHasRoom() const;
    bool AreAllFull() const;  // never while overwriting is suspended
    bool NoStorageHasRoom() const;
    bool AllFullOfEvents() const;
    bool IsOverwriting() const;
    bool AreAllTooSmall() const;  // those that work; false without one

    // --- Table files. When a storage fails at it, the next one takes its place; null when none
    // can.
    std::unique_ptr<HeldFile> ContinueFile(TableKey key);  // the newest one, where it may go on
    std::unique_ptr<HeldFile> StartFile(TableKey key);
    // What there is now is not continued any more: a drive has come or gone, and what others have
    // recorded meanwhile lies behind it.
    void EndFiles();
    // The same at once, also for what is being recorded.
    void LeaveFiles();
    // Whether the next record that can begin a file shall do so.
    bool IsLongEnough(const HeldFile& file) const;
    // On the storage with that mark, or on any without one. kStoreNotFound when there is no such
    // file, or somebody records into it.
    uint32_t DeleteFile(TableKey key, uint32_t file_id, const ZNGUID& mark);

    // --- Timelines
    uint32_t AddTimelineItems(std::span<const tagEXTTLItem> spans);
    void FlushTimelines();

    // --- Deleting old recordings (overwrite.cpp)
    // Makes room on the current storage: kStoreOverwritten when something went for it, kStoreAtEnd
    // when all that is left there is newer than what another storage holds.
    uint32_t Overwrite();
    // Deletes what was recorded after that time. A drive that is away, hangs or can only be read is
    // left to its return.
    void CutAllAfter(utime time);
    // The storages' own threads do the work; RetentionCutAll waits for those that do not hang.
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

    // As AddTimelineItems; `taken_by` is the storage whose timeline has changed.
    uint32_t AddSpan(tagEXTTLItem span, Storage* taken_by);
    std::unique_ptr<HeldFile> FindFile(TableKey key, bool may_continue);
    // Where the storage whose turn it is takes no file of that camera.
    std::unique_ptr<HeldFile> StartElsewhere(const BDBStorage& refusing, TableKey key);
    std::unique_ptr<HeldFile> OpenNewest(const Storage& storage, const List& list);
    std::unique_ptr<HeldFile> CreateNext(const Storage& storage, const List& list);

    // What was recorded there up to that time may go for it.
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
