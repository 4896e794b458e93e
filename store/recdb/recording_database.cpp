#include "store/recdb/recording_database.h"

#include <algorithm>
#include <utility>

#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/files/storage_lock.h"
#include "store/recdb/playback/reader.h"
#include "store/recdb/recording/writer.h"

namespace zn {

namespace {

constexpr ZNGUID kDatabaseType{
    0x190AAD74, 0xFE89, 0x4C32, {0x97, 0xF8, 0xAE, 0x29, 0x02, 0x47, 0xCA, 0x02}};

struct Table {
    const char16_t* name;
    const char16_t* head;
    const char16_t* data;
};

// The tables, in the order of their ids.
constexpr Table kTables[] = {{u"_FRAME", u"_F_HEADER", u"_F_VIDEO"},
                             {u"_EVENT", u"_E_HEADER", u"_E_VIDEO"},
                             {u"_PREALARM", u"_P_HEADER", u"_P_VIDEO"},
                             {u"_AUDIO", u"_A_HEADER", u"_A_AUDIO"}};

// The time of the last record, or 0. The record and its file must agree on it, because a damaged
// time would shift the times of all later recordings.
utime last_time_in(BDBEngine& engine, uint32_t table, uint32_t channel) {
    const TableReader reader = open_reader(engine, kTables[table - kFrameTable].name, channel);
    utime time = 0;
    if (reader && reader->SeekTime(kLatestTime, kReadBackward) == kStoreOk)
        reader->GetReadTime(&time);
    return time && reader->HasRecordAt(time, nullptr) ? time : 0;
}

RecordClock clock_of(BDBEngine& engine, uint32_t channel) {
    const auto last = [&](uint32_t table) { return last_time_in(engine, table, channel); };
    return {std::max({last(kFrameTable), last(kEventTable), last(kPrealarmTable)}),
            last(kAudioTable)};
}

}  // namespace

// --- Databases ----------------------------------------------------------------------------------

uint32_t CreateZNB(tagZNBCreate* create, uint32_t kind) {
    if (!create) return kStoreBadArgument;
    create->block.type_id = kDatabaseType;
    if (uint32_t result = CreateBDBEngine(&create->block)) return result;

    auto open = std::make_unique<tagBDBOpen>();
    open->flags = kOpenRecording;
    open->count = create->block.count;
    std::ranges::copy(create->block.storages, open->storages);
    BDBEngine* engine = nullptr;
    uint32_t result = OpenBDBEngine(open.get(), &engine, kind, 0);
    if (result == kStoreOk) result = SetTable(engine, create->channels);
    if (result == kStoreOk) result = SetTableField(engine);
    if (engine) CloseBDBEngine(engine);
    return result;
}

uint32_t SetTable(BDBEngine* engine, uint32_t channels) {
    uint32_t result = kStoreOk;
    for (const Table& table : kTables) {
        if (result != kStoreOk || engine->CheckTable(table.name) == kStoreOk) continue;
        result = engine->CreateTable(table.name, channels, 0);
    }
    return result;
}

uint32_t SetTableField(BDBEngine* engine) {
    for (const Table& table : kTables) {
        for (const char16_t* field : {table.head, table.data}) {
            engine->AddTableField(table.name, field, 0);  // refuses one that is there
        }
    }
    return kStoreOk;
}

uint32_t RemoveZNB(const tagZNBCreate* create, ZNBEngine* engine) {
    return create ? RemoveBDBEngine(&create->block, engine) : uint32_t{kStoreBadArgument};
}

uint32_t OpenZNB(tagZNBOpen* open, ZNBEngine** engine, uint32_t kind, int /*protect_events*/,
                 int rebuild) {
    if (!open || !engine) return kStoreBadArgument;
    std::unique_ptr<ZNBEngine> opened(std::exchange(*engine, nullptr));
    if (!opened) opened = std::make_unique<ZNBEngine>();
    BDBEngine* blocks = opened.get();
    open->type_id = kDatabaseType;
    const uint32_t result = AddBDBEngine(open, &blocks, kind, rebuild);
    if (result != kStoreOk && result != kStoreOldVersion) return result;
    *engine = opened.release();
    return result;
}

void CloseZNB(ZNBEngine* engine) { delete engine; }

uint32_t RestoreDBSchemaData(const tagZNBOpen* open) {
    if (!open || open->count > kMostStorages) return kStoreBadArgument;
    bool all = open->count != 0;
    for (uint32_t i = 0; i < open->count; i++) {
        const std::u16string path = path_of(open->storages[i]);
        all &= StorageLock(path).held() && restore_schema(path);
    }
    return all ? kStoreOk : kStoreNoFile;
}

// --- An open database ---------------------------------------------------------------------------

// Defined here, where the types of readers and writers are complete.
ZNBEngine::ZNBEngine() = default;
ZNBEngine::~ZNBEngine() = default;

uint32_t ZNBEngine::CreateWriter(const ZNBRequest& request, ZNBWrite** writer, int mode) {
    if (!writer) return kStoreBadArgument;
    *writer = nullptr;
    if (request.size != sizeof(request)) return kStoreBadArgument;
    ZNBWrite::Tables tables;
    for (size_t i = 0; i < tables.size(); i++) {
        constexpr int64_t kPublishInterval = 60'000;
        BDBTableWriter* table = nullptr;
        const uint32_t result =
            OpenTableWriter(kTables[i].name, request.channel, kPublishInterval, &table);
        if (result != kStoreOk) return result;
        tables[i] = {table, {this}};
    }
    CsGuard guard(lock_);
    const RecordClock clock = clock_of(*this, request.channel);
    writers_.push_back(std::make_unique<ZNBWrite>(request.channel, std::move(tables),
                                                  open_reader(*this, u"_PREALARM", request.channel),
                                                  mode, clock));
    *writer = writers_.back().get();
    return kStoreOk;
}

uint32_t ZNBEngine::CloseWriter(ZNBWrite* writer) {
    CsGuard guard(lock_);
    const auto removed =
        std::erase_if(writers_, [&](const auto& each) { return each.get() == writer; });
    return removed ? kStoreOk : kStoreNotFound;
}

uint32_t ZNBEngine::CreateReader(const ZNBRequest& request, ZNBReader** reader) {
    return AddReader(request, false, reader);
}

uint32_t ZNBEngine::CreateFullReader(const ZNBRequest& request, ZNBReader** reader) {
    return AddReader(request, true, reader);
}

uint32_t ZNBEngine::AddReader(const ZNBRequest& request, bool full, ZNBReader** reader) {
    if (!reader) return kStoreBadArgument;
    *reader = nullptr;
    if (request.size != sizeof(request)) return kStoreBadArgument;
    auto open = [&](const char16_t* table) { return open_reader(*this, table, request.channel); };
    ChannelTables tables{.frame = open(u"_FRAME"),
                         .event = open(u"_EVENT"),
                         .prealarm = open(u"_PREALARM"),
                         .audio = open(u"_AUDIO")};
    if (full) {
        tables.alarm = open(u"_ALARM");
        tables.motion = open(u"_MOTION");
    }
    if (!tables.frame) return kStoreNotFound;
    CsGuard guard(lock_);
    readers_.push_back(std::make_unique<ZNBReader>(*this, request.channel, std::move(tables)));
    *reader = readers_.back().get();
    return kStoreOk;
}

uint32_t ZNBEngine::CloseReader(ZNBReader* reader) {
    CsGuard guard(lock_);
    const auto removed =
        std::erase_if(readers_, [&](const auto& each) { return each.get() == reader; });
    return removed ? kStoreOk : kStoreNotFound;
}

uint32_t ZNBEngine::CutTimelinesAfter(const utime* time) {
    if (!time || *time <= 0) return kStoreBadArgument;
    CsGuard guard(lock_);
    std::vector<std::unique_lock<Cs>> held;
    for (const auto& writer : writers_) held.push_back(writer->GoBackTo(*time));
    return BDBEngine::CutTimelinesAfter(time);
}

// --- For callers that may have no engine --------------------------------------------------------

uint64_t GetLayoutCountByZNBInterface(const ZNBEngine* engine) {
    return engine ? engine->GetChannelMask() : 0;
}

ZNGUID GetPreparedLocalGUID(const ZNBEngine* engine) {
    ZNGUID id{};
    if (engine) engine->GetDatabaseId(&id);
    return id;
}

int GetDBAllocStgCnt(const ZNBEngine* engine) { return engine ? engine->GetStorageCount() : 0; }

const char16_t* GetFirstStgPath(const ZNBEngine* engine) {
    return engine ? engine->GetCurStoragePath() : nullptr;
}

void GetUsedSize(const ZNBEngine* engine, int64_t& used, int64_t& events) {
    if (engine) engine->GetUsedSize(used, events);
}

int GetBDBGUID(uint32_t kind, uint8_t* tag) { return GetGuid(kind, tag); }

}  // namespace zn
