// One storage: a folder on a recorder drive, the recordings in it, and the state of the drive.
//
// Each storage has a thread of its own, which waits for the drive so that recording doesn't. While
// the drive is gone or cannot be written, the storage counts as full. It then has no file open
// there and doesn't hold its lock, so that the drive can be unmounted.
#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "common/sync/cs.h"
#include "store/blockdb/catalogue/find_storage.h"
#include "store/blockdb/core/io_thread.h"
#include "store/blockdb/core/space_watch.h"
#include "store/blockdb/engine.h"
#include "store/blockdb/files/file_list.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/storage_lock.h"
#include "store/blockdb/timeline/timeline_slot.h"

namespace zn {

class BDBTableFileWriter;

class BDBStorage {
 public:
    // What the database does for a storage. The storage's own thread calls these functions.
    struct Care {
        std::function<void(BDBStorage&)> save;  // saves the storage's lists
        // Called when another storage lies in the folder, or none any more: puts another object in
        // the place of this one. The lock comes along if it is held. Returns false when the other
        // storage cannot be opened now.
        std::function<bool(BDBStorage&, Found, StorageLock)> renew;
    };

    // When `lock` is not held, the storage begins with the state kTaken or kFails. With the id 0
    // the object is no storage, and only watches the folder until a storage can be opened there.
    BDBStorage(BDBPartitionSet& partitions, uint32_t id, const std::u16string& path,
               int64_t allotted, StorageLock lock, Care care = {});
    // Finishes the remaining jobs first.
    ~BDBStorage();

    uint32_t id() const { return id_; }
    // The storage's folder, for callers that read files there or name the storage.
    const std::u16string& path() const { return path_; }
    // The same folder, for callers that make, change or delete files there. Returns a path that
    // leads nowhere while the drive fails, or when another disk was just mounted at the path. So
    // such callers never touch the storage on that other disk.
    std::u16string folder() const;
    int64_t allotted() const { return allotted_; }

    // --- What is recorded here
    std::shared_ptr<BDBFileList> FindFileList(TableKey key) const;  // null for no such table
    std::vector<std::shared_ptr<BDBFileList>> FileLists() const;
    int64_t UsedSize() const;
    int64_t EventSize() const;  // all tables but frames and audio
    utime OldestTime() const;   // of pictures; 0 when there are none
    utime NewestTime() const;   // the same, without the pre-alarm buffer
    int FileCount() const;

    // --- Deleting recordings
    // The time by which files are sorted for overwriting, the oldest first. It is the time of the
    // file's last record. A file of sound comes just after the pictures that belong to it.
    utime AgeOf(TableKey key, const TableFileDesc& desc) const;
    // The AgeOf() of the file that is overwritten next; 0 when no file may be overwritten. Files
    // that are being recorded don't count, because a camera that seldom records keeps its file open
    // for days.
    utime NextToGo() const;
    // Removes a file from its list, and counts its space as free. The storage's thread deletes the
    // file later, because that takes as long as writing many pictures. Returns false for a file
    // that is being recorded. When the drive or the folder cannot be changed, the file comes back
    // to its list. After a crash before the deletion, it is the next file to be overwritten.
    bool Discard(const std::shared_ptr<BDBFileList>& list, uint32_t file_id);
    // Does the same, but deletes the file before it returns.
    void Delete(const std::shared_ptr<BDBFileList>& list, uint32_t file_id);
    bool IsDiscarded(const std::u16string& path);  // but not deleted yet
    int64_t discarded_size() const { return discarded_size_; }

    // --- Timelines. Null for channels without one.
    BDBTimelineSlot* Timeline(uint32_t channel);
    // Returns false while the drive fails, and until the storage's thread has loaded the timeline.
    // New spans then stay in memory.
    bool SaveTimeline(uint32_t channel);
    void SealTimeline(uint32_t channel);  // see BDBTimelineSlot::Seal

    // --- Room
    // Asks the drive how much space is free. Called every second, because other programs may use
    // the drive, and at once when a file of this storage takes space or gives it back. Returns
    // false when the drive cannot be asked.
    bool RefreshSpace();
    bool HasRoom();
    // Whether recording can go on here for a while before anything must be overwritten. Becomes
    // true when overwriting has made room, and false when half of that room is filled.
    bool HasRoomInHand();
    // How many bytes overwriting frees at a time. On a small drive they are fewer, because
    // otherwise all its recordings would be deleted at once.
    int64_t OverwriteStep() const;
    // Whether the drive would have too little free space even if all recordings here were deleted.
    bool IsTooSmall();
    // Whether the recordings exceed the drive's limit, and deleting them all would still leave too
    // little room to record.
    bool IsLimitTooSmall() const;
    // Whether a file with `used` bytes of records should end, although more would fit in. Files on
    // a small drive are short: a file that is being recorded can't be overwritten, so each camera
    // needs older files that can.
    bool IsFileLongEnough(uint32_t used) const;
    // The free space at the last refresh, with the files that are about to be deleted.
    uint64_t free_space() const { return free_ + discarded_size_; }
    int64_t RoomLeft() const;  // how much of the free space recordings may fill

    // --- Table files that are being recorded
    // Flushes the file every second from now on.
    void BeginFile(std::shared_ptr<BDBTableFileWriter> file);
    // Lets the storage's thread finish and close the file, so that the thread that recorded it
    // needn't wait for the drive. The file can be overwritten at once. After it was closed,
    // recording can continue it.
    void EndFile(const std::shared_ptr<BDBFileList>& list, std::shared_ptr<BDBTableFileWriter> file,
                 int64_t unfilled);
    // Counts the space that files being recorded have taken on the drive, but not filled yet.
    void AddUnfilled(int64_t bytes) { unfilled_ += bytes; }
    // Counts the bytes in these files that their lists don't know of yet.
    void AddUnlisted(int64_t bytes) { unlisted_ += bytes; }
    int64_t unlisted() const { return unlisted_; }

    // --- Failures
    StorageState state() const { return state_; }
    bool has_failed() const { return state_ != StorageState::kWorks; }
    // Whether the storage has not failed, and no other folder has taken the place of its own, as
    // when another disk is mounted over it. Looks at the path each time. A missing folder alone
    // does not make it false.
    bool IsThere() const;
    // Whether the storage can be recorded to now. Also false when its drive has been silent for
    // some seconds, unless it is the current storage: recording waits for the drive of that one.
    bool Answers() const;
    // Asks the drive, and waits some seconds for an answer. Without an answer, the drive has
    // failed.
    bool AnswersNow();
    // Brings all that was recorded to the disk. Returns false when the drive has failed.
    bool FlushFiles();
    // Called when something could not be written. The drive has then failed, unless it is only
    // full: overwriting makes room there.
    void NoteFailure();
    // Called when a file could not be made. The storage's thread then finds out whether the drive
    // has failed.
    void Doubt() { is_doubted_ = true; }
    const ZNGUID& mark() const { return mark_; }
    // Whether a drive that failed works again. The storage's thread calls this every ten seconds,
    // and at once when another disk appears at the path.
    bool TryDrive();
    // Ends the use of the storage. The drive can then be unmounted, or another recorder can record
    // there.
    void End();
    // Hand work to the storage's thread, because recording must not wait for a drive that hangs.
    // Steps are for work that can wait (see BDBIoThread).
    void PostJob(std::function<void()> job) { io_thread_->Post(std::move(job)); }
    void PostSteps(std::function<bool()> is_done) { io_thread_->PostSteps(std::move(is_done)); }
    // Waits some seconds until the jobs are done. Returns false when they are not.
    bool WaitForJobs() { return io_thread_->WaitUntilDone(kPatience, false); }
    // Waits until the files that were passed to EndFile are closed, which may take a minute on a
    // busy disk. Returns false when the drive fails. Also gives up when the drive was silent for
    // `silent_rounds` times five seconds, unless this is the current storage.
    bool WaitForFiles(int silent_rounds = 6);
    // Like WaitForJobs, but waits for the steps, too, such as the first check of the folders and
    // the deletion of recordings that are too old.
    bool WaitForSteps() { return io_thread_->WaitUntilDone(kPatience, true); }
    void StopCut() { std::ranges::fill(too_old, 0); }
    // Called when the clock was set back. Removes what was recorded after `time` from the lists at
    // once, and from the drive as soon as that can be written. Until then nothing is recorded here.
    // If another recorder has used the drive in the meantime, the drive is opened as another
    // storage, and all its recordings stay.
    void CutAfter(utime time);

    // Whether new files are made on this storage, which is then the first in BDBStorageOrder. Other
    // storages may have open files, too, because a camera that records nothing leaves its files
    // where they are.
    std::atomic<bool> is_current = true;
    // The last overwriting deleted nothing newer than this; 0: nothing was overwritten yet.
    std::atomic<utime> overwrite_limit = 0;
    // For each channel, the time before which its recordings are being deleted; 0: none are.
    std::array<std::atomic<utime>, kPartitionsPerTable> too_old = {};
    // True after a crash until the folders are checked. Until then, timelines may name recordings
    // whose files are gone.
    std::atomic<bool> has_crashed = false;
    // The last time that was recorded here before the storage was opened; 0 when there was none,
    // and in a storage of the previous version.
    std::atomic<utime> recorded_until = 0;
    // Held while recordings are overwritten, or deleted because the clock was set back, and while a
    // span is added to a timeline. Otherwise a new span could name recordings that were just
    // deleted.
    Cs cut_lock;

 private:
    using FilesToGo = std::vector<std::pair<std::shared_ptr<BDBFileList>, TableFileDesc>>;

    std::optional<TableFileDesc> TakeOut(BDBFileList& list, uint32_t file_id);
    void DeleteTakenOut(BDBFileList& list, const TableFileDesc& desc);
    std::vector<std::shared_ptr<BDBTableFileWriter>> OpenFiles() const;
    void EndFiles();
    void EachSecond();
    void LetGoOfDrive();
    StorageState FindOut();
    void Fail();
    // Removes what was recorded after `time` from the lists. Returns the files that must be
    // deleted.
    FilesToGo ForgetEnd(const std::vector<std::shared_ptr<BDBFileList>>& lists, utime time);
    // Removes what was recorded after `to_end_at_` from the lists and the drive. Returns false when
    // the drive fails. `lists` are this storage's file lists. The caller fetches them early,
    // because FileLists() doesn't find them any more after the database has dropped the storage.
    bool CutEnd(const std::vector<std::shared_ptr<BDBFileList>>& lists);
    // Mends the end of a file that its writer had to abandon.
    void MendFile(const std::shared_ptr<BDBFileList>& list, uint32_t file_id);
    // The size of everything here, with the files that are about to be deleted.
    int64_t Length() const;
    // Moves `bytes` from the counter `taken` to the free space, then asks the drive how much is
    // really free.
    void GiveBack(std::atomic<int64_t>& taken, int64_t bytes);
    // How many bytes recordings may fill here in all, those that are there included. Below 0 when
    // other files fill space that must stay free.
    int64_t Room() const;

    static constexpr std::chrono::seconds kPatience{5};  // for a drive that is silent

    BDBPartitionSet& partitions_;
    const uint32_t id_;
    const std::u16string path_;
    const int64_t allotted_;
    const Care care_;
    StorageLock lock_;                // used by the storage's thread alone after the start
    const ZNGUID mark_;               // see read_mark()
    std::atomic<FolderPlace> place_;  // the folder that was locked; 0 before the first lock

    std::array<std::unique_ptr<BDBTimelineSlot>, kTimelineChannels> timelines_;

    Cs asking_lock_;  // held while the drive is asked for its space; taken before space_lock_
    std::atomic<int64_t> refreshed_us_ = 0;
    Cs space_lock_;  // guards `watch_`
    std::unique_ptr<SpaceWatch> watch_;
    std::atomic<uint64_t> free_ = 0, total_ = 0;
    std::atomic<int64_t> unfilled_ = 0, unlisted_ = 0, discarded_size_ = 0;

    std::atomic<bool> has_room_in_hand_ = false, is_doubted_ = false;
    std::atomic<StorageState> state_;
    int seconds_failed_ = 0, seconds_unsaved_ = 0;
    FolderPlace seen_ = 0;  // what lay at the path when a failing drive was last checked

    mutable Cs files_lock_;             // guards the five below
    std::atomic<utime> to_end_at_ = 0;  // recordings after this time must be deleted; 0: none
    FilesToGo to_go_;                   // files that were removed from their lists for that
    std::set<std::u16string> discarded_;
    std::vector<std::shared_ptr<BDBTableFileWriter>> open_;  // until they have ended
    std::vector<std::function<void()>> ending_;

    std::unique_ptr<BDBIoThread> io_thread_;  // last: it uses all of the above
};

}  // namespace zn
