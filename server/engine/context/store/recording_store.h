// The recording database as the recorder runs it: on which drives it lies, and how full it is. It
// is open from the start to the end: drives come and go meanwhile.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "common/sync/cs.h"
#include "common/sync/worker.h"
#include "config/records/system.h"
#include "server/engine/context/store/store_health.h"
#include "store/blockdb/timeline/recorded_spans.h"
#include "store/recdb/recording_database.h"

namespace zn {

class DvrSvrCtx;

// Bytes of the whole store. `total` = `used` + the room that its drives still have for recordings.
// So `total` equals `used` once the store is full.
struct StoreFigures {
    uint32_t drive;  // the letter of the drive that is being recorded to
    uint64_t total, used, events;
};

// How many of its `free` bytes a drive gives a new part of the store; 0 when they are too few.
int64_t allotment_of(uint64_t free);

class RecordingStore {
 public:
    enum : uint32_t { kNotCreated = 0xF0000100, kNotOpened = 0xF0000200 };

    explicit RecordingStore(DvrSvrCtx& context);
    ~RecordingStore();

    // --- Opening and closing
    // Opens the database on the drives that are `in_use`, and makes its parts where they are
    // missing. 0, kStoreOldVersion, or one of the two above. Every open notes the drives in
    // "dbinfo.xml".
    uint32_t PrepareDb(std::span<const DB_ALLOC_ITEM> drives, uint32_t oem);
    uint32_t ReopenNewDB();  // after an older version's store was converted
    // Closes it and renames its folders to "ZNB_Free".
    void SetFree();

    void Close();

    // --- Using it. Callers that write hold the lock.
    std::recursive_timed_mutex& lock() { return lock_; }
    ZNBEngine* engine() const { return engine_; }  // null while closed

    // --- Drives
    // All drives that could hold a part of the store, and C:.
    std::vector<DB_ALLOC_ITEM> GetHddDrives() const;
    // The drives as they are now, for a user who is to choose. Those that are gone are listed, too,
    // so that they can be given up.
    std::vector<DB_ALLOC_ITEM> DrivesToChoose() const;
    // Takes drives into the store and out of it by their `in_use`, matched by letter, while it
    // records; the caller does not hold the lock. The last drive is never taken out. False when the
    // store is not as wanted afterwards.
    bool DBReallocation(std::span<const DB_ALLOC_ITEM> wanted);

    // The times of its oldest and its newest recording; 0 without any.
    utime FirstRecorded() const;
    utime LastRecorded();

    // Notes in a folder beside the program what each camera has recorded, so that FindMissing can
    // tell what a copy lacks: the drives forget what was deleted, and may be away. To be called
    // once a minute. ForgetRecorded removes the notes of times after `after`.
    void NoteRecorded();
    void ForgetRecorded(utime after);
    // What a camera had recorded in the range, and no drive has now.
    std::vector<RecordedSpan> FindMissing(uint32_t camera, utime from, utime to);
    // Whether the drive is one of the store's, and is gone, cannot be written or is taken by
    // another recorder just now. It may come back with what it has.
    bool IsAway(uint32_t letter);

    // --- How full it is
    // Takes lock(). None while the store is closed or has no drive.
    std::optional<StoreFigures> GetDBAllocedInfo();
    // Tells the consoles, and when the store gets fuller than 90 %, also the log, the mail and the
    // alarm output.
    void SendDbStgInfo(const StoreFigures& figures);
    // What keeps the recorder from recording, as the consoles were last told.
    StoreHealth health() const;
    void TellHealth(const StoreHealth& health);
    void RunStorageFullAlarmOut(bool on);

    // Asks the database and sets the two states below. True when no drive has room; a drive that is
    // gone does not count as full. Under lock().
    bool UpdateFullState();
    bool IsPartitionFull() const { return full_; }
    void SetPartitionFullFlag(bool full) { full_ = full; }
    bool IsDbOverwrited() const { return overwriting_; }
    void SetDbOverwrited(bool overwriting);  // a change is logged and told to the consoles

    // --- What the engine's threads read
    std::atomic<uint16_t> recording_type = kOverwriteWhenFull;  // StorageRecordingType
    std::atomic<bool> watermark = false;
    std::atomic<bool> mail_when_full = false;  // false only until the server has started

    bool GetThrPausebyTimeRolbak() const { return paused_by_clock_; }
    void SetThrPausebyTimeRolbak(bool paused);

    // --- A change of the clock that was asked for, until the program applies it
    struct ClockChange {
        utime to = 0;
        utime asked_at = 0;  // by the old clock
        bool is_automatic = false;
        uint32_t mode = 0;  // a ClockChangeMode, which kEngineTimeChanged carries, too
        // Asked right before the clock is set. False if whoever wants the change has already been
        // told that the clock was not set.
        std::function<bool()> is_wanted = [] { return true; };
        // Called as soon as the program knows whether the clock was set, but not when `is_wanted`
        // was false.
        std::function<void(bool is_set)> tell = [](bool) {};
    };
    void SetTimeRolBakTime(ClockChange change);
    ClockChange GetTimeRolBakTime() const;

 private:
    using Drives = std::vector<DB_ALLOC_ITEM>;

    uint32_t CreateStorages(const Drives& drives);
    // Makes the parts that are missing on drives that can have one.
    uint32_t CreateNew(const Drives& drives, bool has_store);
    uint32_t Open(Drives drives, bool rebuild);
    void TellTakenDrives(const Drives& drives);  // as the reason why the recorder cannot start
    void CloseEngine();

    bool Attach(DB_ALLOC_ITEM& drive);
    bool Release(DB_ALLOC_ITEM& drive);

    DvrSvrCtx& context_;
    std::mutex reallocation_lock_;

    std::recursive_timed_mutex lock_;
    ZNBEngine* engine_ = nullptr;
    // From the recorder's OEM. Drives with a store of another kind are refused, unless this is 0.
    uint32_t kind_ = 0;
    ZNGUID id_{};  // of the database

    // Guards the three below, so that nobody needs lock_ to read them. A thread that holds it takes
    // none of the locks that context.h lists.
    mutable Cs small_lock_;
    std::vector<DB_ALLOC_ITEM> drives_;
    ClockChange clock_change_;
    StoreHealth health_;

    std::atomic<int> percent_used_ = -1;  // as the consoles were last told; -1: not yet
    std::atomic<bool> full_ = false, overwriting_ = false, works_ = true;
    std::atomic<bool> paused_by_clock_ = false;
    Worker notes_{26 * kTimelineChannels};  // a task for each drive and camera
};

}  // namespace zn
