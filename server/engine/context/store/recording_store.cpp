// Opening and closing the store, and what was recorded there.
#include "server/engine/context/store/recording_store.h"

#include <algorithm>
#include <map>
#include <utility>

#include "common/files/fs.h"
#include "platform/disks/home.h"
#include "platform/files/paths.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/store/db_info.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/scheduling/scheduler.h"
#include "services/identity/app_id.h"
#include "store/blockdb/catalogue/identity.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/storage_lock.h"
#include "store/recdb/queries/drive_queries.h"
#include "store/recdb/queries/timeline_queries.h"

namespace zn {
namespace {

constexpr char16_t kRecorded[] = u"recorded";  // a folder beside the program

// The program's disk may hang. So while the recorder runs, only the thread `notes_` calls this.
void note(char16_t drive, uint32_t channel, const std::vector<tagEXTTLItem>& spans) {
    static std::mutex noting;
    const std::lock_guard guard(noting);
    note_recorded(kRecorded, drive, channel, spans);
}

uint32_t GetBDBOemType(uint32_t oem) { return oem == kOemVyr ? 1 : oem <= 5 ? oem : 0; }

bool holds_store(const DB_ALLOC_ITEM& drive) {
    uint64_t total, usable, free;
    return drive.in_use && GetZNBDriveInfoW(drive.letter, total, usable, free) == kDriveRecorded;
}

template <class Parameters>
void list_storages(const std::vector<DB_ALLOC_ITEM>& drives, Parameters& parameters) {
    parameters.size = sizeof parameters;
    parameters.count = 0;
    for (const DB_ALLOC_ITEM& drive : drives) {
        if (!drive.in_use) continue;
        StorageEntry& entry = parameters.storages[parameters.count++] = {};
        storage_path(drive).copy(entry.path, std::size(entry.path) - 1);
        entry.size = drive.allotted;
    }
}

// The id of our database. If it was not noted (older versions did not), all drives count as ours,
// and the id comes from the first drive that has one.
ZNGUID find_id(const std::vector<DB_ALLOC_ITEM>& drives, uint32_t kind) {
    ZNGUID id = ReadDatabaseId();
    for (const DB_ALLOC_ITEM& drive : drives) {
        if (id != ZNGUID{}) return id;
        const auto found = drive.in_use ? read_database_id(storage_path(drive)) : std::nullopt;
        if (found && !is_open_id(*found)) id = *found;
    }
    if (id == ZNGUID{}) guid_gen(&id);
    GetBDBGUID(kind, id.Data4);  // the id ends with the tag of the store's kind
    return id;
}

}  // namespace

RecordingStore::RecordingStore(DvrSvrCtx& context) : context_(context) {}

RecordingStore::~RecordingStore() { CloseEngine(); }

utime RecordingStore::FirstRecorded() const {
    utime first = 0;
    for (int i = 0; engine_ && i < engine_->GetStorageCount(); i++) {
        const utime start = engine_->GetStorageStart(i);
        if (start && (!first || start < first)) first = start;
    }
    return first;
}

utime RecordingStore::LastRecorded() {
    utime last = 0;
    for (int i = 0; engine_ && i < engine_->GetStorageCount(); i++) {
        last = std::max(last, engine_->GetStorageEnd(i));
    }
    return last;
}

// --- What was recorded ---------------------------------------------------------------------------

void RecordingStore::NoteRecorded() {
    if (!engine_) return;
    engine_->TellRecorded([this](char16_t drive, uint32_t channel, const auto& spans) {
        if (!spans.empty()) notes_.Post([=] { note(drive, channel, spans); });
    });
}

void RecordingStore::ForgetRecorded(utime after) {
    for (uint32_t camera = 0; camera < kMostCameras; camera++) {
        forget_recorded(kRecorded, camera, after);
    }
}

std::vector<RecordedSpan> RecordingStore::FindMissing(uint32_t camera, utime from, utime to) {
    if (!engine_) return {};
    std::vector<RecordedSpan> recorded = read_recorded(kRecorded, camera, from, to);
    std::ranges::copy(engine_->GetSpansAway(camera), std::back_inserter(recorded));
    std::map<uint32_t, utime> first_times;
    for (const uint32_t table : {kFrameTable, kEventTable, kPrealarmTable})
        first_times[table] = engine_->GetFirstTime(table, camera);
    return GetMissingSpans(camera, engine_->GetStorageFolders(), first_times, std::move(recorded),
                           from, to);
}

bool RecordingStore::IsAway(uint32_t letter) {
    return engine_ && std::ranges::any_of(GetHddDrives(), [&](const DB_ALLOC_ITEM& drive) {
               return drive.letter == letter && drive.in_use &&
                      engine_->GetStorageState(storage_path(drive)) != StorageState::kWorks;
           });
}

// --- Opening and closing ------------------------------------------------------------------------

uint32_t RecordingStore::PrepareDb(std::span<const DB_ALLOC_ITEM> given, uint32_t oem) {
    kind_ = GetBDBOemType(oem);
    Drives drives(given.begin(), given.end());
    number_drives(drives);
    std::lock_guard guard(lock_);
    const OwnStore own;
    for (DB_ALLOC_ITEM& drive : drives) {
        const std::u16string path = storage_path(drive);
        if (!fs_is_dir(path.c_str()) || own.Has(drive.letter)) continue;
        // A drive with another recorder's recordings is `in_use` here only if the owner chose it,
        // or if no other drive can be recorded to.
        drive.in_use = drive.in_use && move_aside(path);
        context_.log().WriteLog(
            kLogCritical, kLogDb, u"the recordings on drive %c: are another recorder's. %s",
            drive.letter,
            drive.in_use
                ? u"they are in its folder ZNB_Free now."
                : u"to have them here, and record there, choose the drive with a console.");
    }
    const bool has_store = std::ranges::any_of(drives, holds_store);
    if (has_store) context_.log().WriteLog(kLogNormal, kLogDb, u" db detected.");
    if (const uint32_t result = CreateNew(drives, has_store)) return result;
    const uint32_t result = Open(drives, false);
    if (result == kStoreOldVersion) {
        context_.log().WriteLog(kLogNormal, kLogDb,
                                u" DB used in the previous version is detected.");
    }
    return result;
}

uint32_t RecordingStore::CreateNew(const Drives& drives, bool has_store) {
    constexpr uint32_t kNoStorage = 0x1000;
    ServerLog& log = context_.log();
    const auto known = ReadDbInfo();
    id_ = find_id(drives, kind_);

    Drives there, emptied;
    for (const DB_ALLOC_ITEM& drive : drives) {
        if (!drive.in_use || !is_present(drive) || holds_store(drive)) continue;
        if (!known.contains(drive.letter)) {
            there.push_back(drive);
        } else if (has_store) {
            continue;  // the open store makes a storage there by itself
        } else if (takes_recordings(drive)) {
            emptied.push_back(drive);
        } else if (platform::is_home(drive.letter)) {
            log.WriteLog(kLogCritical, kLogDb, u"%s", why_unusable(drive));
        } else {
            log.WriteLog(kLogCritical, kLogDb,
                         u"the disk with the recordings of drive %c: is not mounted. to begin anew "
                         u"without it, delete \"%hs\" and restart the recorder.",
                         drive.letter, platform::native_path(u"dbinfo.xml"));
        }
    }
    if (there.empty()) there = emptied;
    // When no drive can take a new storage, the store records on the drives that it has, as soon as
    // one of them is there.
    const bool can_wait = has_store || !known.empty();
    if (there.empty() && can_wait) return kStoreOk;
    log.WriteLog(kLogNormal, kLogDb, u" new db creation.");
    if (there.empty()) {
        log.WriteAlways(kLogCritical, kLogDb,
                        platform::format(u" db open failed.(Error Code: 0x%08x)", kNoStorage));
        return kNotCreated;
    }
    for (DB_ALLOC_ITEM& drive : there) {
        if (drive.allotted == 0) drive.allotted = drive.total / 10 * 9;
        log.WriteLog(kLogNormal, kLogDb, u" db max size = %I64d bytes.", drive.allotted);
    }

    const uint32_t result = CreateStorages(there);
    for (const auto& [letter, allotted] : known) {
        if (result != kStoreOk) break;
        if (std::ranges::count(there, letter, &DB_ALLOC_ITEM::letter)) continue;
        log.WriteLog(
            kLogCritical, kLogDb,
            u"drive %c: with recordings is away or cannot be written. recordings go to drive "
            u"%c: meanwhile.",
            letter, there.front().letter);
    }
    if (result == kStoreOk) return kStoreOk;
    log.WriteLog(kLogCritical, kLogDb, u" new db creation failed.(Error Code: 0x%08x)", result);
    return can_wait ? uint32_t{kStoreOk} : kNotCreated;
}

uint32_t RecordingStore::CreateStorages(const Drives& drives) {
    const auto create = std::make_unique<tagZNBCreate>();
    create->channels = kMostCameras;
    create->block.database_id = id_;
    list_storages(drives, create->block);
    return CreateZNB(create.get(), kind_);
}

uint32_t RecordingStore::Open(Drives drives, bool rebuild) {
    const auto parameters = std::make_unique<tagZNBOpen>();
    const auto open = [&]() -> uint32_t {
        list_storages(drives, *parameters);
        parameters->flags = kOpenRecording;
        parameters->database_id = id_;
        if (!engine_) return OpenZNB(parameters.get(), &engine_, kind_, 0, rebuild);
        // Adds the drives to the open store. OpenZNB would close the store if that fails.
        BDBEngine* engine = engine_;
        return AddBDBEngine(parameters.get(), &engine, kind_);
    };
    uint32_t result = open();
    if (!engine_) {
        list_storages(drives, *parameters);
        RestoreDBSchemaData(parameters.get());
        result = open();
    }
    if (!engine_) {
        TellTakenDrives(drives);
        context_.log().WriteLog(kLogCritical, kLogDb, u" db open failed.(Error Code:0x%08x)",
                                result);
        return kNotOpened;
    }

    // A drive that is gone stays in the list: the store takes it up when it is back.
    const StorageEntry* entry = parameters->storages;
    for (DB_ALLOC_ITEM& drive : drives) {
        if (!drive.in_use) continue;
        if (entry->path[0]) {
            drive.allotted = entry->size;
        } else if (is_present(drive)) {
            drive.in_use = drive.allotted = 0;
            context_.log().WriteLog(kLogCritical, kLogDb,
                                    u"the recordings on drive %c: are another recorder's. they are "
                                    u"in its folder ZNB_Free now. to have them here, rename it "
                                    u"ZNB_Release, and choose the drive with a console.",
                                    drive.letter);
        }
        entry++;
    }
    number_drives(drives);
    engine_->GetDatabaseId(&id_);
    engine_->SetRetentionWord(recording_type == kStopWhenFull);  // 1 stops overwriting
    // An older version wrote no id to "dbinfo.xml", and didn't list drives that were away. Such a
    // drive counts as ours when it comes back, but only if the file still has no id. So this writes
    // none before that.
    const auto is_late = [](auto& drive) { return !drive.in_use && !is_present(drive); };
    const bool lacks_one = !ReadDbInfo().empty() && ReadDatabaseId() == ZNGUID{} &&
                           std::ranges::any_of(drives, is_late);
    if (!WriteDbInfo(drives, kind_, lacks_one ? ZNGUID{} : id_)) {
        context_.log().WriteLog(kLogCritical, kLogDb, u"\"dbinfo.xml\" cannot be written.");
    }

    CsGuard guard(small_lock_);
    drives_ = std::move(drives);
    engine_->SetAllocItem(drives_.data());
    return result;
}

void RecordingStore::TellTakenDrives(const Drives& drives) {
    for (const DB_ALLOC_ITEM& drive : drives) {
        if (!drive.in_use || !StorageLock(storage_path(drive)).taken()) continue;
        context_.log().NoteFailure(
            platform::format(u"Another recorder is using drive %c:.", drive.letter));
    }
}

void RecordingStore::CloseEngine() {
    std::lock_guard guard(lock_);
    if (!engine_) return;
    // Writes the notes on this thread, not on `notes_`: recording has ended, so a slow disk holds
    // up nothing.
    engine_->TellRecorded(note);
    CloseZNB(std::exchange(engine_, nullptr));
}

uint32_t RecordingStore::ReopenNewDB() {
    std::lock_guard guard(lock_);
    CloseEngine();
    return Open(GetHddDrives(), true);
}

void RecordingStore::SetFree() {
    CloseEngine();
    CsGuard guard(small_lock_);
    for (DB_ALLOC_ITEM& drive : drives_) {
        if (std::exchange(drive.in_use, 0)) move_aside(storage_path(drive));
    }
    WriteDbInfo(drives_, kind_, {});
}

void RecordingStore::Close() {
    std::lock_guard guard(lock_);
    if (!engine_) return;
    CloseEngine();
    context_.log().WriteLog(kLogNormal, kLogDb, u"db is successfully closed.");
}

// --- Drives and clock ---------------------------------------------------------------------------

std::vector<DB_ALLOC_ITEM> RecordingStore::GetHddDrives() const {
    CsGuard guard(small_lock_);
    return drives_;
}

void RecordingStore::SetThrPausebyTimeRolbak(bool paused) {
    paused_by_clock_ = paused;
    if (!paused && context_.scheduler()) context_.scheduler()->SetTimeRollBack();
}

void RecordingStore::SetTimeRolBakTime(ClockChange change) {
    CsGuard guard(small_lock_);
    clock_change_ = change;
}

RecordingStore::ClockChange RecordingStore::GetTimeRolBakTime() const {
    CsGuard guard(small_lock_);
    return clock_change_;
}

}  // namespace zn
