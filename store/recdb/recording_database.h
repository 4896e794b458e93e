// The recording database: the pictures and sound that every camera recorded. It turns the tables of
// the block database into recordings that can be played in both directions, and into a timeline.
//
//     tagZNBOpen open = ...;                  // the storages: folders "ZNB" on recorder drives
//     ZNBEngine* engine = nullptr;
//     OpenZNB(&open, &engine, 100, 0, 0);
//     ZNBWrite* writer;                       // recording/writer.h: one for each camera
//     engine->CreateWriter({.channel = 3}, &writer, 0);
//     ZNBReader* reader;                      // playback/reader.h
//     engine->CreateReader({.channel = 3}, &reader);
//
// The folder queries/ has the questions that can be asked without opening the database.
#pragma once

#include <memory>
#include <vector>

#include "common/sync/cs.h"
#include "media/records/drive_allocation.h"
#include "store/blockdb/engine.h"

namespace zn {

class ZNBReader;
class ZNBWrite;

struct tagZNBCreate {
    uint32_t channels;  // how many channels the new database can record: at most 32
    tagBDBCreate block;
};

using tagZNBOpen = tagBDBOpen;

struct ZNBRequest {
    uint32_t size = 24;
    uint32_t channel = 0;
    uint32_t rest[4] = {};
};
static_assert(sizeof(ZNBRequest) == 24);

// An open database. The block database takes care of storages, space, retention and schema files.
// Callers close the readers and writers that they made; the engine closes the rest when it ends.
class ZNBEngine : public BDBEngine {
 public:
    ZNBEngine();
    ~ZNBEngine() override;

    // Mode 0 records; 1 copies recordings into a backup, where nothing is overwritten.
    uint32_t CreateWriter(const ZNBRequest& request, ZNBWrite** writer, int mode);
    uint32_t CloseWriter(ZNBWrite* writer);
    uint32_t CreateReader(const ZNBRequest& request, ZNBReader** reader);
    // For a database of the previous version, which has more tables.
    uint32_t CreateFullReader(const ZNBRequest& request, ZNBReader** reader);
    uint32_t CloseReader(ZNBReader* reader);

    // Also ends the spans and pre-alarm buffers of the writers, which wait meanwhile.
    uint32_t CutTimelinesAfter(const utime* time) override;

    // The recorder's list of drives.
    DB_ALLOC_ITEM* GetAllocItem() const { return drives_; }
    void SetAllocItem(DB_ALLOC_ITEM* drives) {
        if (drives) drives_ = drives;
    }

 private:
    uint32_t AddReader(const ZNBRequest& request, bool full, ZNBReader** reader);

    DB_ALLOC_ITEM* drives_ = nullptr;
    Cs lock_;  // guards the two below; taken before the writers' locks
    std::vector<std::unique_ptr<ZNBWrite>> writers_;
    std::vector<std::unique_ptr<ZNBReader>> readers_;
};

// Makes a database. Recordings that its folders already hold are kept, and belong to it.
uint32_t CreateZNB(tagZNBCreate* create, uint32_t kind);
// The two steps of CreateZNB: they declare the tables, and their fields. Existing ones stay.
uint32_t SetTable(BDBEngine* engine, uint32_t channels);
uint32_t SetTableField(BDBEngine* engine);
// Takes storages out of an open database. What was recorded on them stays there.
uint32_t RemoveZNB(const tagZNBCreate* create, ZNBEngine* engine);

// The database must be of this `kind` (see GetGuid); 100 takes any. With kStoreOk and
// kStoreOldVersion, `*engine` is the open database. If a database is already open in `*engine`, the
// storages are added to it; when that fails, it is closed. `protect_events` changes nothing.
// `rebuild` makes the schema files anew from the recordings.
uint32_t OpenZNB(tagZNBOpen* open, ZNBEngine** engine, uint32_t kind, int protect_events,
                 int rebuild);
void CloseZNB(ZNBEngine* engine);

// Puts each storage's schema file back from its backup. Returns kStoreNoFile when that fails for
// any storage.
uint32_t RestoreDBSchemaData(const tagZNBOpen* open);

// For callers that may have no engine. Without one these return 0 or null, and GetUsedSize leaves
// `used` and `events` as they are.
uint64_t GetLayoutCountByZNBInterface(const ZNBEngine* engine);  // bit n: channel n has recordings
ZNGUID GetPreparedLocalGUID(const ZNBEngine* engine);            // of the database
int GetDBAllocStgCnt(const ZNBEngine* engine);
const char16_t* GetFirstStgPath(const ZNBEngine* engine);  // the storage that recording goes to
void GetUsedSize(const ZNBEngine* engine, int64_t& used, int64_t& events);
int GetBDBGUID(uint32_t kind, uint8_t* tag);

}  // namespace zn
