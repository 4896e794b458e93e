#include "store/blockdb/engine.h"

#include <algorithm>

#include "common/files/fs.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/database.h"
#include "store/blockdb/files/storage_lock.h"
#include "store/blockdb/table_reader.h"
#include "store/blockdb/table_writer.h"

namespace zn {

namespace {

// The longest names for which the schema has room.
constexpr size_t kLongestTableName = 71;
constexpr size_t kLongestFieldName = 31;

}  // namespace

std::u16string path_of(const StorageEntry& entry) {
    return {entry.path, std::find(entry.path, std::end(entry.path), u'\0')};
}

// --- Databases ----------------------------------------------------------------------------------

uint32_t CreateBDBEngine(const tagBDBCreate* create, BDBEngine* engine) {
    if (!create || create->count > kMostStorages) return kStoreBadArgument;
    if (create->count == 0) return kStoreNotFound;
    IdentityRecord identity;
    identity.type_id = create->type_id;
    identity.database_id = create->database_id;
    uint32_t highest_id = 0;
    if (engine) {
        identity = engine->database_->identity();
        highest_id = engine->database_->storages().highest_id();
    }
    for (uint32_t i = 0; i < create->count; i++) {
        const StorageEntry& entry = create->storages[i];
        const std::u16string path = path_of(entry);
        if (!fs_mak_dir(path.c_str())) continue;
        const StorageLock lock(path);
        if (lock.taken()) continue;
        SchemaImage image = empty_schema(identity, highest_id + i + 1, entry.size, 100 + i);
        if (auto schema = read_schema(path)) {
            if (schema->image.is_old()) return kStoreOldVersion;  // the next start converts it
            // Recordings that are already there stay, and now belong to this database and storage
            // number.
            image.open = schema->image.open || !schema->intact;
            image.tables = std::move(schema->image.tables);
            image.pairs = std::move(schema->image.pairs);
            image.partitions = std::move(schema->image.partitions);
        }
        write_schema(path, image);
    }
    return kStoreOk;
}

uint32_t RemoveBDBEngine(const tagBDBCreate* create, BDBEngine* engine) {
    if (!create || create->count > kMostStorages) return kStoreBadArgument;
    if (!engine) return kStoreMissing;
    for (uint32_t i = 0; i < create->count; i++) {
        const uint32_t result = engine->database_->Remove(path_of(create->storages[i]));
        if (result != kStoreOk) return result;
    }
    return kStoreOk;
}

uint32_t OpenBDBEngine(tagBDBOpen* open, BDBEngine** engine, uint32_t kind, int rebuild) {
    if (!engine) return kStoreMissing;
    if (*engine) return AddBDBEngine(open, engine, kind, rebuild);
    if (!open) return kStoreBadArgument;
    auto opened = std::make_unique<BDBEngine>();
    const uint32_t result = opened->database_->Open(*open, kind, rebuild != 0);
    if (result == kStoreOk || result == kStoreOldVersion) *engine = opened.release();
    return result;
}

uint32_t AddBDBEngine(tagBDBOpen* open, BDBEngine** engine, uint32_t kind, int rebuild) {
    if (!engine) return kStoreNoEngine;
    if (!*engine) return kStoreMissing;
    if (!open) return kStoreBadArgument;
    return (*engine)->database_->Open(*open, kind, rebuild != 0);
}

uint32_t CloseBDBEngine(BDBEngine* engine) {
    delete engine;
    return kStoreOk;
}

BDBEngine::BDBEngine() : database_(std::make_unique<BDBDatabase>()) {}
BDBEngine::~BDBEngine() { database_->Close(); }

// --- Tables -------------------------------------------------------------------------------------

uint32_t BDBEngine::OpenTableWriter(const char16_t* table, uint32_t channel, int64_t interval,
                                    BDBTableWriter** writer) {
    if (!table || !writer) return kStoreBadArgument;
    *writer = nullptr;
    BDBCore* core = database_->core();
    if (!core) return kStoreMissing;
    const TableKey key{database_->tables().FindTable(table), channel};
    if (!database_->tables().IsRecorded(key)) return kStoreNotFound;
    *writer = core->OpenWriter(key, interval);
    return kStoreOk;
}

uint32_t BDBEngine::CloseTableWriter(BDBTableWriter* writer) {
    if (!writer) return kStoreBadArgument;
    BDBCore* core = database_->core();
    return core && core->CloseWriter(writer) ? kStoreOk : kStoreNotFound;
}

uint32_t BDBEngine::OpenTableReader(const char16_t* table, uint32_t channel,
                                    BDBTableReader** reader) {
    if (!table || !reader) return kStoreBadArgument;
    *reader = nullptr;
    const TableKey key{database_->tables().FindTable(table), channel};
    const BDBPartitionFiles* partition = database_->partitions().Find(key);
    if (!partition) return kStoreNotFound;
    *reader = new BDBTableReader(*partition, database_->storages());
    return kStoreOk;
}

uint32_t BDBEngine::CloseTableReader(BDBTableReader* reader) {
    if (!reader) return kStoreMissing;
    delete reader;
    return kStoreOk;
}

uint32_t BDBEngine::CreateTable(const char16_t* table, uint32_t channels, int save) {
    if (!table || channels > kPartitionsPerTable) return kStoreBadArgument;
    const std::u16string name = table;
    if (name.empty() || name.size() > kLongestTableName) return kStoreBadArgument;
    const uint32_t result = database_->CreateTable(name, channels);
    if (result == kStoreOk && save) return SaveSchema();
    return result;
}

uint32_t BDBEngine::AddTableField(const char16_t* table, const char16_t* field, int save) {
    if (!table || !field) return kStoreBadArgument;
    const std::u16string name = field;
    if (name.empty() || name.size() > kLongestFieldName) return kStoreBadArgument;
    if (!database_->tables().AddField(table, name)) return kStoreRefused;
    return save ? SaveSchema() : uint32_t{kStoreOk};
}

uint32_t BDBEngine::CheckTable(const char16_t* table) {
    if (!database_->core()) return kStoreMissing;
    return table && database_->tables().FindTable(table) ? kStoreOk : kStoreNotFound;
}

uint32_t BDBEngine::PrepareTables() { return database_->core() ? kStoreOk : kStoreMissing; }

uint32_t BDBEngine::DropTableFiles(const utime* start, const utime* end) {
    if (!start || !end) return kStoreBadArgument;
    for (BDBPartitionFiles* partition : database_->partitions().All()) {
        for (const auto& list : partition->Lists()) {
            for (const TableFileDesc& desc : list->All()) {
                if (desc.first_time >= *start && desc.last_time >= *end) list->Take(desc.file_id);
            }
        }
    }
    return kStoreOk;
}

// --- Schema files -------------------------------------------------------------------------------

uint32_t BDBEngine::SaveSchema() {
    if (!database_->core()) return kStoreMissing;
    database_->SaveSchema();
    return kStoreOk;
}

uint32_t BDBEngine::BackupSchema() {
    if (!database_->core()) return kStoreMissing;
    for (const CatalogStorage& storage : database_->storages().All()) {
        back_up_schema_for_recorder(storage.path);
    }
    return kStoreOk;
}

uint32_t BDBEngine::SaveStorageSchema(uint32_t storage_id, utime limit, uint32_t word) {
    return database_->core() ? database_->SaveStorage(storage_id, limit, word) : kStoreMissing;
}

// --- Identity and contents ----------------------------------------------------------------------

ZNGUID* BDBEngine::GetDatabaseId(ZNGUID* id) const {
    *id = database_->identity().database_id;
    return id;
}

ZNGUID* BDBEngine::GetTypeId(ZNGUID* id) const {
    *id = database_->identity().type_id;
    return id;
}

uint64_t BDBEngine::GetChannelMask() const {
    uint64_t channels = 0;
    for (const BDBPartitionFiles* partition : database_->partitions().All()) {
        if (partition->LastNumber() > 0) channels |= uint64_t{1} << partition->key().channel;
    }
    return channels;
}

// --- Storages -----------------------------------------------------------------------------------

BDBCore::Storage BDBEngine::StorageAt(int position) const {
    const BDBCore* core = database_->core();
    return core ? core->storages().GetAt(position) : nullptr;
}

std::vector<BDBCore::Storage> BDBEngine::Storages() const {
    const BDBCore* core = database_->core();
    return core ? core->storages().All() : std::vector<BDBCore::Storage>();
}

int BDBEngine::GetStorageCount() const { return static_cast<int>(Storages().size()); }

const StorageEntry* BDBEngine::GetStoragePaths() const {
    return database_->core() ? database_->ListEntries() : nullptr;
}

std::vector<std::u16string> BDBEngine::GetStorageFolders() const {
    std::vector<std::u16string> folders;
    for (const CatalogStorage& storage : database_->storages().All())
        folders.push_back(storage.path);
    return folders;
}

std::vector<RecordedSpan> BDBEngine::GetSpansAway(uint32_t channel) const {
    std::vector<RecordedSpan> away;
    for (const auto& storage : Storages()) {
        BDBTimelineSlot* const timeline = storage->Timeline(channel);
        if (!timeline || !storage->has_failed()) continue;
        for (const tagEXTTLItem& span : timeline->Pictures())
            away.push_back({span.start, span.end, span.kind, storage->path()[0]});
    }
    return away;
}

void BDBEngine::WaitForTimelines() const {
    constexpr int kMostWaits = 12;  // of five seconds
    int waits = 0;
    for (const auto& storage : Storages()) {
        bool is_loaded = true;
        for (uint32_t channel = 0; channel < kTimelineChannels; channel++)
            is_loaded &= storage->Timeline(channel)->is_loaded();
        for (; !is_loaded && !storage->has_failed() && waits < kMostWaits; waits++)
            is_loaded = storage->WaitForJobs();
    }
}

utime BDBEngine::GetFirstTime(uint32_t table, uint32_t channel) const {
    const BDBPartitionFiles* const files = database_->partitions().Find({table, channel});
    const auto first = files ? files->FindByTime(0, true) : std::nullopt;
    return first ? utime{first->desc.first_time} : INT64_MAX;
}

void BDBEngine::TellRecorded(const TakeRecorded& take) {
    for (const auto& storage : Storages()) {
        storage->PostJob([take, &own = *storage] {
            for (uint32_t channel = 0; channel < kTimelineChannels; channel++) {
                take(own.path()[0], channel, own.Timeline(channel)->NewPictures());
            }
        });
    }
}

StorageState BDBEngine::GetStorageState(const std::u16string& folder) const {
    const auto storage = database_->FindPlace(folder);
    return storage ? storage->state() : StorageState::kFails;
}

bool BDBEngine::TakesRecordings(const std::u16string& folder) const {
    const auto storage = database_->FindPlace(folder);
    return storage && !storage->has_failed() && !storage->IsTooSmall();
}

const char16_t* BDBEngine::GetCurStoragePath() const {
    const auto current = StorageAt(0);
    return current ? current->path().c_str() : nullptr;
}

int BDBEngine::GetCurStorageId() const { return StorageAt(0) ? 0 : -1; }

int BDBEngine::GetNextStorageId() const {
    const BDBCore* core = database_->core();
    const auto previous = core ? core->storages().Previous() : nullptr;
    return previous ? core->storages().PositionOf(previous->id()) : -1;
}

Param BDBEngine::GetStorageId(int position) const {
    if (!database_->core()) return -1;
    return reinterpret_cast<Param>(StorageAt(position).get());
}

int BDBEngine::GetBusyStorageIndex() const {
    const auto storages = Storages();
    auto found = std::ranges::find_if(storages, [](const auto& s) { return s->HasRoom(); });
    return found == storages.end() ? -1 : static_cast<int>(found - storages.begin());
}

void BDBEngine::SwitchStorage(int position) {
    if (StorageAt(position)) database_->core()->SwitchToNext();
}

void BDBEngine::GetUsedSize(int64_t& used, int64_t& events) const {
    used = events = 0;
    for (const auto& storage : Storages()) {
        used += storage->UsedSize() + storage->unlisted();
        events += storage->EventSize();
    }
}

int BDBEngine::GetStorageFileCount(int position) const {
    const auto storage = StorageAt(position);
    return storage ? storage->FileCount() : 0;
}

utime BDBEngine::GetStorageStart(int position) const {
    const auto storage = StorageAt(std::max(position, 0));
    return storage ? storage->OldestTime() : 0;
}

utime BDBEngine::GetStorageEnd(int position) const {
    const auto storage = StorageAt(std::max(position, 0));
    return storage ? storage->NewestTime() : 0;
}

utime BDBEngine::GetStorageUsed(uint32_t storage_id) const {
    const BDBCore* core = database_->core();
    if (!core) return 0;
    const auto storage = core->storages().FindById(storage_id);
    return storage ? storage->overwrite_limit.load() : -1;
}

void BDBEngine::SetCoreHold(int hold) {
    if (database_->core()) database_->core()->hold = hold;
}

int BDBEngine::GetCoreHold() const {
    return database_->core() ? database_->core()->hold.load() : 0;
}

// --- When everything is full --------------------------------------------------------------------

int BDBEngine::IsStorageReady() { return database_->core() && database_->core()->AreAllFull(); }

int BDBEngine::AreStoragesFull() const {
    return database_->core() && database_->core()->AllFullOfEvents();
}

int BDBEngine::IsOverwriting() const {
    return database_->core() && database_->core()->IsOverwriting();
}

void BDBEngine::SetRetentionWord(uint16_t suspend) {
    if (database_->core()) database_->core()->suspended = suspend == 1;
}

void BDBEngine::GetCoreState(int* channel, utime* first, utime* last) const {
    const BDBCore* core = database_->core();
    const OverwrittenRange state = core ? core->last_overwritten() : OverwrittenRange();
    *channel = state.channel;
    *first = state.first;
    *last = state.last;
}

std::vector<OverwrittenRange> BDBEngine::TakeOverwrittenEvents() {
    BDBCore* core = database_->core();
    return core ? core->TakeOverwrittenEvents() : std::vector<OverwrittenRange>();
}

// --- Retention, and clocks that were set back ---------------------------------------------------

void BDBEngine::SetRetention(int enabled, int64_t period, uint16_t unit, uint16_t count) {
    if (database_->core()) database_->core()->SetRetention({enabled, period, unit, count});
}

int BDBEngine::GetRetentionEnabled() const {
    return database_->core() ? database_->core()->retention().enabled : 0;
}

void BDBEngine::GuardRetention(utime (*sure_time)()) {
    if (database_->core()) database_->core()->sure_time = sure_time;
}

uint32_t BDBEngine::ApplyRetention(const utime* now) {
    if (!database_->core()) return kStoreMissing;
    if (!now) return kStoreBadArgument;
    return GetRetentionEnabled() ? database_->core()->RetentionCutAll(*now) : 1;
}

uint32_t BDBEngine::CutTimelinesAfter(const utime* time) {
    if (!time || *time <= 0) return kStoreBadArgument;
    if (!database_->core()) return kStoreMissing;
    database_->core()->CutAllAfter(*time);
    return kStoreOk;
}

void BDBEngine::FlushTimelines() {
    if (database_->core()) database_->core()->FlushTimelines();
}

}  // namespace zn
