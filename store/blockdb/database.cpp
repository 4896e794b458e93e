#include "store/blockdb/database.h"

#include <sys/stat.h>

#include <algorithm>
#include <utility>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/disks/drives.h"
#include "platform/disks/room/space.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/kernel/share_work.h"
#include "store/blockdb/catalogue/find_storage.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/catalogue/table_check.h"
#include "store/blockdb/core/align_timelines.h"
#include "store/blockdb/core/folder_check.h"
#include "store/blockdb/files/paths.h"

namespace zn {

namespace {

// Where a schema was lost, the other storages still know whose it was.
IdentityRecord find_identity(const tagBDBOpen& open, const BDBIdentity& known, uint32_t kind) {
    if (known.known()) return known.record();
    for (uint32_t i = 0; i < open.count; i++) {
        if (const auto schema = read_schema(path_of(open.storages[i]))) {
            return schema->image.identity;
        }
    }
    IdentityRecord identity;
    guid_gen(&identity.database_id);
    set_kind_tag(identity.database_id, kind);
    return identity;
}

// What recordings take on the drive, with what is written beside them.
int64_t length_of(const std::vector<std::shared_ptr<BDBFileList>>& lists) {
    constexpr int64_t kIndex = 400, kInSchemas = 3 * 144;  // of a short file
    int64_t length = 0;
    for (const auto& list : lists) {
        length += list->total_size() + list->count() * (kIndex + kInSchemas);
    }
    return length;
}

StorageEntry entry_of(const CatalogStorage& storage) {
    StorageEntry entry{.path = {}, .size = storage.record.allotted};
    storage.path.copy(entry.path, std::size(entry.path) - 1);
    return entry;
}

// It is over: another storage lies in its place, or shall.
bool is_replaced(const BDBCore::Storage& storage) {
    return storage->state() == StorageState::kReplaced;
}

}  // namespace

// --- Opening and closing ------------------------------------------------------------------------

uint32_t BDBDatabase::Open(tagBDBOpen& open, uint32_t kind, bool rebuild) {
    CsGuard guard(lock_);
    const bool recording = open.flags & kOpenRecording;
    if (!recording && !(open.flags & kOpenCatalogue)) return kStoreMissing;
    if (open.count > kMostStorages) return kStoreBadArgument;

    kind_ = kind;
    uint32_t result = kStoreOk;
    for (uint32_t i = 0; i < open.count; i++) {
        StorageEntry& entry = open.storages[i];
        const std::u16string path = path_of(entry);
        if (storages_.FindByPath(path)) continue;
        const bool there = fs_is_dir(path.c_str());
        StorageLock lock;
        if (there && recording) lock.Take(path);
        // A drive that is gone, or another recorder's, must not keep the others from recording.
        const bool is_missing = !there || lock.taken(), is_awaited = recording && !path.empty();
        NoteMissing(path, is_missing && is_awaited ? &entry : nullptr, lock.taken());
        if (is_missing) {
            if (!is_awaited) entry = {};
            continue;
        }
        std::optional<StoredSchema> schema = rebuild ? std::nullopt : read_schema(path);
        if (!schema) {
            const IdentityRecord identity = find_identity(open, identity_, kind);
            schema = {.image = schema_for_found_files(identity, i + 1, entry.size),
                      .intact = false};
        }
        SchemaImage& image = schema->image;
        if (!identity_.Accept(image.identity, kind)) {
            lock.Release();
            if (recording) move_aside(path);
            entry = {};
            continue;
        }
        const bool crashed = image.open || !schema->intact;
        if (recording && !core_) {
            core_ = std::make_unique<BDBCore>(
                partitions_,
                BDBTableFileWriter::Identity{identity().type_id, identity().database_id});
        }
        Add(path, image, crashed, std::move(lock));
        entry.size = image.storage.allotted;
        if (image.is_old()) result = kStoreOldVersion;
    }
    if (core_ && !keeper_) keeper_ = std::make_unique<BDBIoThread>([this] { EachSecond(); });
    if (!storages_.All().empty()) return result;
    CsGuard missing(missing_lock_);
    return std::ranges::any_of(missing_, &Missing::taken) ? kStoreTaken : kStoreNotFound;
}

const StorageEntry* BDBDatabase::ListEntries() {
    CsGuard guard(lock_);
    entries_.clear();
    for (const CatalogStorage& storage : storages_.All()) entries_.push_back(entry_of(storage));
    return entries_.data();
}

void BDBDatabase::NoteMissing(const std::u16string& path, const StorageEntry* entry, bool taken) {
    CsGuard guard(missing_lock_);
    std::erase_if(missing_, [&](const Missing& m) { return path_of(m.entry) == path; });
    if (entry) missing_.push_back({*entry, taken});
}

bool BDBDatabase::IsTaken(const std::u16string& path) const {
    CsGuard guard(missing_lock_);
    return std::ranges::any_of(
        missing_, [&](const Missing& m) { return m.taken && path_of(m.entry) == path; });
}

// Until everybody has let go of those that are over: of two disks that have changed places, each
// may still be locked from the other one's.
bool BDBDatabase::AnyReplaced() {
    CsGuard guard(lock_);
    return !replaced_.empty() || std::ranges::any_of(core_->storages().All(), is_replaced);
}

// On a new disk, which takes the place of one that is dead, or where somebody has deleted it,
// perhaps with the drive's folder. Never over anything: a disk that hardly works may show its
// storage now and then.
bool BDBDatabase::Begin(StorageEntry& entry) const {
    const std::u16string path = path_of(entry);
    platform::make_folders(platform::native_path(platform::folder_above(path)));
    const auto space = platform::drive_space(path[0]);
    if (!space || mkdir(platform::native_path(path).c_str(), 0700) != 0) return false;
    entry.size = space->free;
    return write_schema(path, schema_for_found_files(identity(), 1, entry.size));
}

// What lies on a drive of the database belongs to it, whatever its id says, as at the start.
bool BDBDatabase::Adopt(const std::u16string& path, bool is_locked) const {
    const auto schema = read_schema(path);
    if (!schema) return takes_files(path);
    if (schema->image.is_old()) return false;  // the next start converts it
    const IdentityRecord& found = schema->image.identity;
    return identity_.Fits(found) ||
           (found.type_id == identity().type_id &&
            kind_of(found.database_id) == kind_of(identity().database_id) && is_locked &&
            open_database_id(path));
}

void BDBDatabase::RemoveReplaced() {
    std::erase_if(replaced_, [](const auto& storage) { return storage.use_count() == 1; });
    for (const auto& storage : core_->storages().All()) {
        const auto known = storages_.FindById(storage->id());
        if (!is_replaced(storage) || !known) continue;
        core_->EndFiles();
        const StorageEntry entry = entry_of(*known);
        NoteMissing(known->path, &entry, false);
        replaced_.push_back(storage);
        Forget(*known);
    }
}

void BDBDatabase::OpenReturned() {
    CsGuard guard(lock_);
    if (!core_) return;
    RemoveReplaced();
    std::vector<Missing> missing;
    {
        CsGuard missing_guard(missing_lock_);
        missing = missing_;
    }
    for (auto& [entry, taken] : missing) {
        const std::u16string path = path_of(entry);
        StorageLock lock;
        const Found found = find_storage(path, {}, lock);
        if (taken != (found == Found::kTaken)) NoteMissing(path, &entry, !taken);
        const bool can_be_opened = found == Found::kNoStorage
                                       ? Begin(entry)
                                       : found == Found::kAnother && Adopt(path, lock.held());
        if (!can_be_opened) continue;
        lock.Release();
        auto open = std::make_unique<tagBDBOpen>();
        open->flags = kOpenRecording;
        open->count = 1;
        open->storages[0] = entry;
        Open(*open, kind_, false);
    }
}

// After a crash, each file that was made since the last save has to be looked at: months of them
// would take many minutes.
void BDBDatabase::EachSecond() {
    constexpr int kBetweenLooks = 10, kBetweenSaves = 600;
    seconds_++;
    if (seconds_ % kBetweenLooks == 0 || AnyReplaced()) OpenReturned();
    if (seconds_ % kBetweenSaves == 0) SaveSchema();
}

void BDBDatabase::Add(const std::u16string& path, SchemaImage& image, bool crashed,
                      StorageLock lock) {
    // Numbers of storages that were made apart from each other may be the same.
    if (storages_.FindById(image.storage.id)) image.storage.id = storages_.highest_id() + 1;
    image.allocation.storage_id = image.storage.id;
    tables_.Merge(image);
    std::vector<std::shared_ptr<BDBFileList>> lists;
    for (const SchemaPartition& partition : image.partitions) {
        lists.push_back(partitions_.Make(partition.key).ListOf(image.storage.id));
        for (const TableFileDesc& desc : partition.files) lists.back()->Add(desc);
    }
    // What was left in order is recorded to at once, and looked at meanwhile. After a crash only
    // the folders tell which files are the newest: those of the seconds before events come and go,
    // and leave any number of file numbers out. A cold disk that is asked for one folder after the
    // other takes twice as long.
    if (crashed || !core_) {
        constexpr unsigned kHelpers = 7;
        platform::share_work(kPartitionsPerTable, kHelpers, [&](uint32_t channel) {
            const FileCheck check{crashed, lock.held()};
            check_file_lists(path, channel, names_of_channel(path, channel), lists, check);
        });
    }
    const CatalogStorage storage{path, image.head, image.storage, image.allocation};
    storages_.Add(storage);
    if (!core_) return;

    remember_disk(path);
    platform::tell_length(platform::find_path(path), length_of(lists));
    const auto opened = std::make_shared<BDBStorage>(partitions_, image.storage.id, path,
                                                     image.storage.allotted, std::move(lock));
    opened->overwrite_limit = image.allocation.overwrite_limit;
    // The tables of the version before have other numbers, and its recordings would seem gone.
    if (!image.is_old()) align_timelines(*opened, crashed);
    if (opened->IsThere()) {
        opened->Begin(crashed);
        PostSave(*opened, storage, true);
        opened->folders_checked = false;
        // The tables of a storage of the version before have other numbers than its timelines.
        opened->has_crashed = crashed && !image.is_old();
        opened->PostSteps(FolderCheck(*opened));
    }
    core_->EndFiles();
    // Recorders may be waiting for it: what they put onto a timeline would end the search for what
    // it lacks.
    core_->AddStorage(opened);
}

void BDBDatabase::PostSave(BDBStorage& opened, const CatalogStorage& storage, bool with_backup) {
    opened.PostJob([this, &opened, storage, with_backup] {
        if (opened.has_failed()) return;
        if (!Save(opened, storage, true)) {
            opened.NoteFailure();
        } else if (with_backup) {
            back_up_schema(opened.folder());
        }
    });
}

void BDBDatabase::Close() {
    keeper_.reset();
    CsGuard guard(lock_);
    if (!core_) return;
    std::vector<BDBCore::Storage> opened = core_->storages().All();
    core_.reset();  // its writers leave their files
    // All at the same time: so one that hangs does not keep the others open.
    for (const BDBCore::Storage& storage : opened) {
        storage->PostJob([this, &own = *storage] { CloseStorage(own); });
    }
    opened.clear();
    replaced_.clear();
}

void BDBDatabase::CloseStorage(BDBStorage& storage) {
    // What a failing drive holds is to be looked at when it comes back.
    if (!storage.FlushFiles()) return;
    for (uint32_t channel = 0; channel < kTimelineChannels; channel++) {
        flush_timeline(storage.folder(), channel);
        back_up_timeline(storage.folder(), channel);
    }
    const auto known = storages_.FindById(storage.id());
    // What was not looked at yet is left to the next open, as after the crash.
    if (known && Save(storage, *known, storage.has_crashed)) back_up_schema(storage.folder());
}

uint32_t BDBDatabase::Remove(const std::u16string& path) {
    CsGuard guard(lock_);
    if (!core_) return kStoreMissing;
    NoteMissing(path, nullptr, false);
    auto storage = storages_.FindByPath(path);
    if (!storage) return kStoreNotFound;
    auto opened = core_->storages().FindById(storage->record.id);
    if (opened) opened->WaitForJobs();
    storage->allocation.figure = 0;
    const bool saved =
        opened && !opened->has_failed() && Save(*opened, *storage, opened->has_crashed);
    opened.reset();  // its lock goes with it
    Forget(*storage);
    return saved ? uint32_t{kStoreOk} : kStoreCannotOpen;
}

void BDBDatabase::Forget(const CatalogStorage& storage) {
    const uint32_t id = storage.record.id;
    core_->RemoveStorage(id);
    storages_.Remove(id);
    for (BDBPartitionFiles* partition : partitions_.All()) partition->RemoveStorage(id);
}

// --- Tables and saving --------------------------------------------------------------------------

uint32_t BDBDatabase::CreateTable(const std::u16string& name, uint32_t channels) {
    CsGuard guard(lock_);
    const uint32_t id = tables_.AddTable(name, channels);
    if (id == 0) return kStoreRefused;
    for (uint32_t channel = 0; channel < kPartitionsPerTable; channel++) {
        partitions_.Make({id, channel});
    }
    return kStoreOk;
}

bool BDBDatabase::Save(BDBStorage& opened, const CatalogStorage& storage, bool open) {
    SchemaImage image;
    image.head = storage.head;
    image.open = open;
    image.mark = opened.mark();
    image.identity = identity();
    image.storage = storage.record;
    image.allocation = storage.allocation;
    tables_.Put(image);
    for (uint32_t i = 0; i < image.tables.size() * kPartitionsPerTable; i++) {
        SchemaPartition& partition = image.partitions.emplace_back();
        partition.key = partition_at(i);
        partition.listed = true;
        const auto files = partitions_.Find(partition.key);
        if (files) partition.files = files->ListOf(storage.record.id)->All();
    }
    return write_schema(opened.folder(), image);
}

void BDBDatabase::SaveSchema() {
    OpenReturned();
    for (const BDBCore::Storage& storage : BeginSaving()) storage->WaitForJobs();
}

std::vector<BDBCore::Storage> BDBDatabase::BeginSaving() {
    CsGuard guard(lock_);
    std::vector<BDBCore::Storage> saving;
    if (!core_) return saving;
    utime now = 0;
    getcurutime(&now);
    const bool backup_due = now / kMinute != backed_up_ / kMinute;
    if (backup_due) backed_up_ = now;
    for (CatalogStorage storage : storages_.All()) {
        const auto opened = core_->storages().FindById(storage.record.id);
        if (!opened || opened->has_failed()) continue;
        storage.allocation.figure = storage.record.allotted;
        if (opened == core_->storages().Current()) {
            storage.allocation.figure = opened->RoomLeft();
            storage.allocation.overwrite_limit = opened->overwrite_limit;
            storage.allocation.current = storage.record.id;
        }
        PostSave(*opened, storage, backup_due);
        saving.push_back(opened);
    }
    return saving;
}

uint32_t BDBDatabase::SaveStorage(uint32_t id, utime limit, uint32_t word) {
    CsGuard guard(lock_);
    const auto opened = core_ ? core_->storages().FindById(id) : nullptr;
    auto storage = storages_.FindById(id);
    if (!storage || !opened) return kStoreNotFound;
    if (opened->has_failed()) return kStoreCannotOpen;
    opened->overwrite_limit = limit;
    storage->allocation.overwrite_limit = limit;
    storage->allocation.word = word;
    storages_.Update(*storage);
    if (!Save(*opened, *storage, true)) return kStoreCannotOpen;
    back_up_schema(opened->folder());
    return kStoreOk;
}

}  // namespace zn
