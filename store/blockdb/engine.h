// The block database: recorded frames of up to 32 channels in tables, spread over the storages of a
// recorder. The recording database opens an engine here and gets its table writers and readers.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "common/ids/guid.h"
#include "common/types.h"
#include "store/blockdb/formats.h"
#include "store/blockdb/results.h"
#include "store/blockdb/timeline/recorded_spans.h"

namespace zn {

class BDBDatabase;
class BDBStorage;
class BDBTableReader;
class BDBTableWriter;

constexpr int kMostStorages = 128;

struct StorageEntry {
    char16_t path[256];  // "D:\ZNB"
    int64_t size;        // bytes that the database may use there
};

std::u16string path_of(const StorageEntry& entry);

// The channel and the time range of a table file that was deleted.
struct OverwrittenRange {
    int channel = -1;
    utime first = 0, last = 0;
};

struct tagBDBCreate {
    uint32_t size;
    uint32_t flags;
    ZNGUID type_id;
    ZNGUID database_id;
    StorageEntry storages[kMostStorages];
    uint32_t count;
};

// The state of a storage that is to be recorded to.
enum class StorageState {
    kWorks,
    kFails,  // its drive is gone or cannot be written
    kTaken,  // another recorder records there
    kOver,   // it was given up, or another storage lies in its place
};

enum OpenFlags : uint32_t {
    kOpenRecording = 1,  // without it nothing is written, deleted or moved
    kOpenCatalogue = 2,  // needed for opening without kOpenRecording
};

struct tagBDBOpen {
    uint32_t size;
    uint32_t flags;
    // The database that is opened for recording. If `database_id` is set, a storage with another id
    // is accepted, too, unless it is of another kind. The open then succeeds even when all drives
    // are away.
    ZNGUID type_id;
    ZNGUID database_id;
    // The open fills in each storage's size, and clears the entries that it left out. When it opens
    // for recording, a storage whose drive is away or used by another recorder keeps its entry: it
    // is used as soon as the drive is free.
    StorageEntry storages[kMostStorages];
    uint32_t count;
};

// Results are those of results.h unless a line says otherwise. Where there is no core (opened
// without kOpenRecording) or no such storage, counts and sizes are 0 and positions -1.
class BDBEngine {
 public:
    BDBEngine();
    virtual ~BDBEngine();
    BDBEngine(const BDBEngine&) = delete;
    BDBEngine& operator=(const BDBEngine&) = delete;

    // --- Tables. Writers and readers are closed before the engine.
    // The writer tells readers once per `interval` (ms) what its current file holds.
    uint32_t OpenTableWriter(const char16_t* table, uint32_t channel, int64_t interval,
                             BDBTableWriter** writer);
    uint32_t CloseTableWriter(BDBTableWriter* writer);
    uint32_t OpenTableReader(const char16_t* table, uint32_t channel, BDBTableReader** reader);
    uint32_t CloseTableReader(BDBTableReader* reader);
    // A new table gets the highest id plus 1. `save` writes the schema files at once.
    uint32_t CreateTable(const char16_t* table, uint32_t channels, int save);
    uint32_t AddTableField(const char16_t* table, const char16_t* field, int save);
    uint32_t CheckTable(const char16_t* table);

    // --- Schema files
    uint32_t SaveSchema();

    // --- Identity and contents
    ZNGUID* GetDatabaseId(ZNGUID* id) const;
    uint64_t GetChannelMask() const;  // bit n: channel n has recordings

    // --- Storages. A position counts in the order in which they are written, the current one
    // first.
    int GetStorageCount() const;
    // The folders of the storages that are open now, even when there is no core.
    std::vector<std::u16string> GetStorageFolders() const;
    StorageState GetStorageState(const std::u16string& folder) const;
    // Whether recording could go on if this were the only storage.
    bool TakesRecordings(const std::u16string& folder) const;
    // The spans of a channel's pictures on drives that went away since the start. Callers need them
    // because the last minute of such a drive is not in the notes of recorded_spans.h yet.
    std::vector<RecordedSpan> GetSpansAway(uint32_t channel) const;
    // Waits until the drives' threads have loaded all timelines, but no longer than a minute in
    // all, because backups count two minutes without a picture as a failure. After a crash, the
    // last minute of each camera is missing on its timeline until then.
    void WaitForTimelines() const;
    // The time of the first recording in a table of a channel, on all storages; INT64_MAX when
    // there is none. A timeline does not tell it: a long one keeps spans for a while after their
    // files were deleted.
    utime GetFirstTime(uint32_t table, uint32_t channel) const;
    // Calls `take` with the picture spans of each drive and channel: the first time with all of
    // them, later with the new ones and those of the hour before. Each drive's own thread makes the
    // calls, so `take` must not wait for another disk.
    using TakeRecorded =
        std::function<void(char16_t drive, uint32_t channel, std::vector<tagEXTTLItem> spans)>;
    void TellRecorded(const TakeRecorded& take);
    const char16_t* GetCurStoragePath() const;  // null without one
    int GetBusyStorageIndex() const;            // the first position with room
    // `used`: the bytes of all recordings. `events`: those of event recordings and the pre-alarm
    // buffer, without sound.
    void GetUsedSize(int64_t& used, int64_t& events) const;
    utime GetStorageStart(int position) const;  // position -1: the current storage
    utime GetStorageEnd(int position) const;
    // While 1, the current storage always counts as having room.
    void SetCoreHold(int hold);

    // --- When everything is full
    // 1 while all storages are full and old recordings have already been deleted for new ones. 0
    // while overwriting is suspended.
    int IsOverwriting() const;
    void SetRetentionWord(uint16_t suspend);  // 1: nothing is overwritten
    // The files of event recordings that were overwritten since the last call, a thousand at most.
    // Several are overwritten in a row, so a caller that asks GetCoreState after each message
    // misses most of them.
    std::vector<OverwrittenRange> TakeOverwrittenEvents();

    // --- Retention, and clocks that were set back
    void SetRetention(int enabled, int64_t period, uint16_t unit, uint16_t count);
    int GetRetentionEnabled() const;
    uint32_t ApplyRetention(const utime* now);  // 1 when retention is not enabled
    // Keeps a clock that has just jumped ahead from deleting recordings. `sure_time` returns the
    // latest time that is certain. The keep period is counted back from that time, or from the
    // `now` of ApplyRetention or GetRetentionCut if that is earlier.
    void GuardRetention(utime (*sure_time)());
    virtual uint32_t CutTimelinesAfter(const utime* time);

    // ---- Only for programs outside the suite
    uint32_t PrepareTables();
    uint32_t BackupSchema();
    ZNGUID* GetTypeId(ZNGUID* id) const;
    int GetCurStorageId() const;             // position of the current storage
    int GetNextStorageId() const;            // position of the storage with the newest
                                             // recordings, except the current one
    Param GetStorageId(int position) const;  // a mark that is never 0 for a storage that exists
    void SwitchStorage(int position);
    int GetStorageFileCount(int position) const;
    utime GetStorageUsed(uint32_t storage_id) const;  // its `limit`, see SaveStorageSchema
    int GetCoreHold() const;
    // Ready to be overwritten: 1 when all storages are full and overwriting is not suspended.
    int IsStorageReady();
    int AreStoragesFull() const;  // 1 when event recordings alone fill each storage's allotted size
    void FlushTimelines();
    // Forgets the files that begin at or after `start` and end at or after `end`. With 10:00 and
    // 11:00, it forgets a file from 10:15 to 11:15, but not one from 10:15 to 10:45.
    uint32_t DropTableFiles(const utime* start, const utime* end);
    // Writes two values into the storage's schema: `limit` says that the last overwriting deleted
    // nothing newer than this time, and `word` is a number that is kept there for the recorder.
    uint32_t SaveStorageSchema(uint32_t storage_id, utime limit, uint32_t word);
    // The storages that are open now; valid until the next call, null without a core.
    const StorageEntry* GetStoragePaths() const;
    // What was last chosen for overwriting. Channel -1: nothing yet.
    void GetCoreState(int* channel, utime* first, utime* last) const;

 private:
    friend uint32_t OpenBDBEngine(tagBDBOpen*, BDBEngine**, uint32_t, int);
    friend uint32_t AddBDBEngine(tagBDBOpen*, BDBEngine**, uint32_t, int);
    friend uint32_t CreateBDBEngine(const tagBDBCreate*, BDBEngine*);
    friend uint32_t RemoveBDBEngine(const tagBDBCreate*, BDBEngine*);

    std::shared_ptr<BDBStorage> StorageAt(int position) const;
    std::vector<std::shared_ptr<BDBStorage>> Storages() const;

    std::unique_ptr<BDBDatabase> database_;
};

// Makes the storages of a new database. With an `engine`, makes further storages for the database
// that is open there, with the next numbers. A storage that already holds recordings keeps them.
// One of the previous version is left as it is, with the result kStoreOldVersion.
uint32_t CreateBDBEngine(const tagBDBCreate* create, BDBEngine* engine = nullptr);
// Takes storages out of the open database; their files stay. kStoreCannotOpen: a storage was taken
// out, but not closed properly, as when its drive fails or hangs. kStoreRefused: nothing was done,
// because another drive is just being opened.
uint32_t RemoveBDBEngine(const tagBDBCreate* create, BDBEngine* engine);

// Opens a database, which must be of this `kind` (see GetGuid). Only the results 0 and
// kStoreOldVersion give an engine. kStoreTaken: no storage could be opened, and another recorder
// uses at least one of them. A storage whose drive is gone or taken is left out; an engine that
// records adds it once the drive is back. A lost schema is rebuilt. With `rebuild` all schemas are
// made anew from the table files.
uint32_t OpenBDBEngine(tagBDBOpen* open, BDBEngine** engine, uint32_t kind, int rebuild);
// Adds storages to an open engine, which stays whatever the result.
uint32_t AddBDBEngine(tagBDBOpen* open, BDBEngine** engine, uint32_t kind, int rebuild = 0);
uint32_t CloseBDBEngine(BDBEngine* engine);

// The identifier of a kind of database: 1 to 5 and 100; null for others.
ZNGUID GetGuid(uint32_t kind);
// Copies the last 8 bytes of that identifier, with which the ids of such databases end. Returns 0
// only without a buffer.
int GetGuid(uint32_t kind, uint8_t* tag);

}  // namespace zn
