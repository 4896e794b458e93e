// One storage: a folder on a recorder drive, what is recorded there, and how the drive fares.
//
// Its own thread alone waits for the drive, and looks what lies there. While that is gone or cannot
// be written, it counts as full and is left alone: no file on it stays open, nor the storage's
// lock.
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
    // What its database does for it, on its own thread.
    struct Care {
        std::function<void(BDBStorage&)> save;  // its lists, now and then
        // Another storage lies there, or shall: opens that in its stead, with the lock if there is
        // one. False when it cannot be opened now.
        std::function<bool(BDBStorage&, Found, StorageLock)> renew;
    };

    // Without a lock the drive cannot be written. With the id 0 it is nothing but a place in which
    // a storage is looked for.
    BDBStorage(BDBPartitionSet& partitions, uint32_t id, const std::u16string& path,
               int64_t allotted, StorageLock lock, Care care = {});
    // Works off the jobs first.
    ~BDBStorage();

    uint32_t id() const { return id_; }
    // Where it lies, to read there and to name it.
    const std::u16string& path() const { return path_; }
    // The same for whoever makes, changes or deletes a file there by its name. It leads nowhere
    // while the drive fails, and when another storage was mounted there a moment ago: so nothing of
    // this one gets into that.
    std::u16string folder() const;
    int64_t allotted() const { return allotted_; }

    // --- What is recorded here
    std::shared_ptr<BDBFileList> FindFileList(TableKey key) const;  // null for no such table
    std::vector<std::shared_ptr<BDBFileList>> FileLists() const;
    int64_t UsedSize() const;
    int64_t EventSize() const;  // all tables but frames and audio
    utime OldestTime() const;   // of pictures; 0 when there are none
    utime NewestTime() const;   // without the pre-alarm buffer
    int FileCount() const;

    // --- What goes
    // Files are overwritten in the order of these times: that of the last record, but sound stays
    // as long as the pictures that go with it.
    utime AgeOf(TableKey key, const TableFileDesc& desc) const;
    // That of the file that is overwritten next; 0 when none may be. Files that are being recorded
    // do not count: a camera that seldom records keeps one open for days.
    utime NextToGo() const;
    // Takes a file from its list, and its space counts as free. The drive's own thread deletes it,
    // for that takes as long as many pictures. False for a file that is being recorded. What a
    // failing drive does not delete comes back to its list, and one that a crash leaves is the next
    // to go.
    bool Discard(const std::shared_ptr<BDBFileList>& list, uint32_t file_id);
    // The same for callers that may wait until it is gone.
    void Delete(const std::shared_ptr<BDBFileList>& list, uint32_t file_id);
    bool IsDiscarded(const std::u16string& path);  // and not deleted yet
    int64_t discarded_size() const { return discarded_size_; }

    // --- Timelines. Null for channels without one.
    BDBTimelineSlot* Timeline(uint32_t channel);
    // While the drive fails, and before its thread has loaded the timeline, new spans stay in
    // memory.
    bool SaveTimeline(uint32_t channel);
    void SealTimeline(uint32_t channel);  // see BDBTimelineSlot::Seal

    // --- Room
    // Asked each second for what others do with the drive, and at once when a file here takes some
    // of it or gives it back. False when the drive cannot be asked.
    bool RefreshSpace();
    bool HasRoom();
    // Whether it can be recorded to for a while before anything has to go: from when overwriting
    // has made room until half of that is filled.
    bool HasRoomInHand();
    // What overwriting makes free at a time: all recordings of a small drive must not go for it.
    int64_t OverwriteStep() const;
    // Whether less than must stay free would be left if all recordings here were deleted.
    bool IsTooSmall();
    // Whether that is so since the drive's limit was lowered, with all that lies here.
    bool IsLimitTooSmall() const;
    // Whether a file with so many bytes of records ends, although more would fit in. Where there is
    // little room, files are small: one that is being recorded never goes, and each camera shall
    // have older ones that can.
    bool IsFileLongEnough(uint32_t used) const;
    // As of the last refresh, with what is about to be deleted.
    uint64_t free_space() const { return free_ + discarded_size_; }
    int64_t RoomLeft() const;  // what may be filled of this

    // --- Table files that are being recorded
    // From now on the file is flushed every second...
    void BeginFile(std::shared_ptr<BDBTableFileWriter> file);
    // ...until the drive's own thread ends it: whoever has recorded it does not wait for the drive.
    // It can be overwritten at once, and goes on when it has ended.
    void EndFile(const std::shared_ptr<BDBFileList>& list, std::shared_ptr<BDBTableFileWriter> file,
                 int64_t unfilled);
    // What such files have taken of the drive and not filled.
    void AddUnfilled(int64_t bytes) { unfilled_ += bytes; }
    // What they hold beyond what their lists know.
    void AddUnlisted(int64_t bytes) { unlisted_ += bytes; }
    int64_t unlisted() const { return unlisted_; }

    // --- Failures
    StorageState state() const { return state_; }
    bool has_failed() const { return state_ != StorageState::kWorks; }
    // Looks: false also when another storage was mounted over this one just now.
    bool IsThere() const;
    // Whether it works, and would take what is recorded now: a drive that hangs has not failed yet.
    // The one that is recorded to is waited for.
    bool Answers() const;
    // Asks it, for some seconds at most. From then on one that hangs has failed.
    bool AnswersNow();
    // Brings all that was recorded to the disk. False when something of it did not get there.
    bool FlushFiles();
    // Something could not be written. That a drive is full is no failure: overwriting makes room.
    void NoteFailure();
    // A file could not be made: its own thread finds out whether that is the drive's fault.
    void Doubt() { is_doubted_ = true; }
    const ZNGUID& mark() const { return mark_; }
    // Whether a drive that failed works again; its own thread asks at once and every ten seconds.
    bool TryDrive();
    // It is over, and the drive can be unmounted, or another recorder record there.
    void End();
    // For the drive's own thread: whoever records must not wait for a drive that hangs.
    void PostJob(std::function<void()> job) { io_thread_->Post(std::move(job)); }
    void PostSteps(std::function<bool()> is_done) { io_thread_->PostSteps(std::move(is_done)); }
    // Waits until the jobs are done, but only some seconds. False when they are not.
    bool WaitForJobs() { return io_thread_->WaitUntilDone(kPatience, false); }
    // For whoever needs the files that were just left. On a busy disk that may take a minute. The
    // one that is recorded to is waited for, another one until it was silent for so many times five
    // seconds.
    bool WaitForFiles(int silent_rounds = 6);
    // With the steps: the first look through the folders, and recordings that are too old.
    bool WaitForSteps() { return io_thread_->WaitUntilDone(kPatience, true); }
    void StopCut() { std::ranges::fill(too_old, 0); }
    // The clock was set back: what was recorded after that time leaves the lists at once, and the
    // drive as soon as it can be written. Until then nothing is recorded here. When another
    // recorder has had the drive by then, another storage is opened there, and all stays.
    void CutAfter(utime time);

    // Whether it is the first in order. Files may be open on others: a camera that records nothing
    // leaves its own where they are.
    std::atomic<bool> is_current = true;
    std::atomic<utime> overwrite_limit = 0;
    // What each channel recorded before this time is being deleted; 0: nothing is.
    std::array<std::atomic<utime>, kPartitionsPerTable> too_old = {};
    // Since a crash, timelines may name files that are gone.
    std::atomic<bool> has_crashed = false;
    // The last time that was recorded here before the storage was opened; 0 when there was none,
    // and in a storage of the version before.
    std::atomic<utime> recorded_until = 0;
    // One deletion here at a time, and no new span on a timeline meanwhile: what is deleted is cut
    // from the timelines, so a span must be there before or not claim it.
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
    // Takes what was recorded after that time from the lists. The files that are to go now.
    FilesToGo ForgetEnd(const std::vector<std::shared_ptr<BDBFileList>>& lists, utime time);
    // What was recorded after `to_end_at_` leaves the lists and the drive: false when that does not
    // let it. The lists are this storage's: its database may have dropped them meanwhile.
    bool CutEnd(const std::vector<std::shared_ptr<BDBFileList>>& lists);
    // The end of a file that its writer had to leave as it was.
    void MendFile(const std::shared_ptr<BDBFileList>& list, uint32_t file_id);
    // What lies here, with the files that are about to be deleted.
    int64_t Length() const;
    // From now on so much that counted as taken is free.
    void GiveBack(std::atomic<int64_t>& taken, int64_t bytes);
    // What recordings may fill, with those that are there. Below 0 others have taken of what must
    // stay free.
    int64_t Room() const;

    static constexpr std::chrono::seconds kPatience{5};  // of those who wait for a drive

    BDBPartitionSet& partitions_;
    const uint32_t id_;
    const std::u16string path_;
    const int64_t allotted_;
    const Care care_;
    StorageLock lock_;                // from the start on the drive's own thread's
    const ZNGUID mark_;               // see read_mark()
    std::atomic<FolderPlace> place_;  // of what is locked; 0 before the first time

    std::array<std::unique_ptr<BDBTimelineSlot>, kTimelineChannels> timelines_;

    Cs asking_lock_;  // one question about the space at a time; before space_lock_
    std::atomic<int64_t> refreshed_us_ = 0;
    Cs space_lock_;  // guards the next
    std::unique_ptr<SpaceWatch> watch_;
    std::atomic<uint64_t> free_ = 0, total_ = 0;
    std::atomic<int64_t> unfilled_ = 0, unlisted_ = 0, discarded_size_ = 0;

    std::atomic<bool> has_room_in_hand_ = false, is_doubted_ = false;
    std::atomic<StorageState> state_;
    int seconds_failed_ = 0, seconds_unsaved_ = 0;
    FolderPlace seen_ = 0;  // what lay there at the last look at a drive that fails

    mutable Cs files_lock_;             // guards the five below
    std::atomic<utime> to_end_at_ = 0;  // what was recorded after this time is to go; 0: nothing is
    FilesToGo to_go_;                   // the files that have left their lists for that
    std::set<std::u16string> discarded_;
    std::vector<std::shared_ptr<BDBTableFileWriter>> open_;  // until they have ended
    std::vector<std::function<void()>> ending_;

    std::unique_ptr<BDBIoThread> io_thread_;  // last: it uses all of the above
};

}  // namespace zn
