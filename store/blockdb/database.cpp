#include "store/blockdb/database.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/disks/room/space.h"
#include "platform/files/entries.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/kernel/share_work.h"
#include "store/blockdb/catalogue/find_storage.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/catalogue/table_check.h"
#include "store/blockdb/core/align_timelines.h"
#include "store/blockdb/core/folder_check.h"
#include "store/blockdb/files/flush_together.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/table_file_writer.h"

namespace zn {

namespace {

// The identity for a storage that has lost its schema: that of the other storages, or a new one
// when they have none.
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

bool has_drive_behind(const tagBDBOpen& open, uint32_t entry) {
    return std::any_of(open.storages + entry + 1, open.storages + open.count,
                       [](const StorageEntry& next) { return platform::find_drive(next.path[0]); });
}

StorageEntry make_entry(const std::u16string& path, int64_t size) {
    StorageEntry entry{.path = {}, .size = size};
    path.copy(entry.path, std::size(entry.path) - 1);
    return entry;
}

}  // namespace

// --- Opening and closing ------------------------------------------------------------------------

uint32_t BDBDatabase::Open(tagBDBOpen& open, uint32_t kind, bool rebuild) {
    const std::lock_guard opening(opening_);
    const bool recording = open.flags & kOpenRecording;
    if (!recording && !(open.flags & kOpenCatalogue)) return kStoreMissing;
    if (open.count > kMostStorages) return kStoreBadArgument;

    kind_ = kind;
    const bool is_ours = recording && open.database_id != ZNGUID{};
    if (is_ours) {
        identity_.Accept({.type_id = open.type_id, .database_id = open.database_id}, kind, true);
    }
    uint32_t result = kStoreOk, without = kStoreNotFound;
    for (uint32_t i = 0; i < open.count; i++) {
        StorageEntry& entry = open.storages[i];
        const std::u16string path = path_of(entry);
        if (storages_.FindByPath(path)) continue;
        // A drive must answer in time only when another one can record instead. The last drive of
        // the list is waited for when no storage is open yet.
        const bool is_asked = recording && (!storages_.All().empty() || has_drive_behind(open, i));
        const bool there = (!is_asked || place_answers(path)) && fs_is_dir(path.c_str());
        StorageLock lock;
        if (there && recording) lock.Take(path);
        // A drive that is gone, or used by another recorder, must not keep the others from
        // recording.
        if (!there || lock.taken()) {
            if (lock.taken()) without = kStoreTaken;
            if (!recording || path.empty()) {
                entry = {};
            } else if (!FindPlace(path)) {
                Put(Make(0, path, entry.size, std::move(lock)));
            }
            continue;
        }
        std::optional<StoredSchema> schema = rebuild ? std::nullopt : read_schema(path);
        if (!schema) {
            const IdentityRecord identity = find_identity(open, identity_, kind);
            schema = {.image = schema_for_found_files(identity, i + 1, entry.size),
                      .intact = false};
        }
        SchemaImage& image = schema->image;
        if (!identity_.Accept(image.identity, kind, is_ours)) {
            lock.Release();
            if (recording) move_aside(path);
            entry = {};
            continue;
        }
        const bool crashed = image.open || !schema->intact;
        if (recording && !core_) MakeCore();
        Add(path, image, crashed, std::move(lock));
        entry.size = image.storage.allotted;
        if (image.is_old()) result = kStoreOldVersion;
    }
    if (!storages_.All().empty()) return result;
    if (core_ || !is_ours || without != kStoreNotFound) return without;
    BeginWithoutStorage();
    return kStoreOk;
}

void BDBDatabase::MakeCore() {
    core_ = std::make_unique<BDBCore>(
        partitions_, BDBTableFileWriter::Identity{identity().type_id, identity().database_id});
}

// Opens the database while all drives are away. Each drive's own thread opens its storage when the
// drive comes.
void BDBDatabase::BeginWithoutStorage() {
    const SchemaImage tables = schema_for_found_files(identity(), 0, 0);
    tables_.Merge(tables);
    for (const SchemaPartition& partition : tables.partitions) partitions_.Make(partition.key);
    MakeCore();
}

const StorageEntry* BDBDatabase::ListEntries() {
    CsGuard guard(lock_);
    entries_.clear();
    for (const auto& [path, head, record, allocation] : storages_.All()) {
        entries_.push_back(make_entry(path, record.allotted));
    }
    return entries_.data();
}

// --- Places -------------------------------------------------------------------------------------

BDBDatabase::Storage BDBDatabase::Make(uint32_t id, const std::u16string& path, int64_t size,
                                       StorageLock lock) {
    const BDBStorage::Care care{[this](BDBStorage& storage) { Save(storage, true); },
                                [this](BDBStorage& place, Found found, StorageLock taken) {
                                    return Renew(place, found, std::move(taken));
                                }};
    if (!leaving_) leaving_ = std::make_unique<BDBIoThread>([] {});
    // The thread `leaving_` deletes the storage, so that the thread that drops the last reference
    // does not wait for the drive.
    return {new BDBStorage(partitions_, id, path, size, std::move(lock), care),
            [this](BDBStorage* storage) { leaving_->Post([storage] { delete storage; }); }};
}

BDBDatabase::Storage BDBDatabase::FindPlace(const std::u16string& path) const {
    CsGuard guard(lock_);
    const auto place = std::ranges::find(places_, path, &BDBStorage::path);
    return place == places_.end() ? nullptr : *place;
}

void BDBDatabase::Put(const Storage& storage) {
    Storage before;
    {
        CsGuard guard(lock_);
        before = FindPlace(storage->path());
        std::erase(places_, before);
        places_.push_back(storage);
    }
    if (before) Leave(before);
}

void BDBDatabase::Take(const std::u16string& path) {
    const Storage storage = FindPlace(path);
    {
        CsGuard guard(lock_);
        std::erase(places_, storage);
    }
    if (storage) Leave(storage);
}

void BDBDatabase::Leave(const Storage& storage) {
    // A camera that records nothing may hold a file here, and with it the storage, for days. The
    // storage must not use the drive again meanwhile.
    storage->PostJob([&own = *storage] { own.End(); });
    if (storage->id() == 0) return;
    core_->EndFiles();
    core_->RemoveStorage(storage->id());
    storages_.Remove(storage->id());
    for (BDBPartitionFiles* files : partitions_.All()) files->RemoveStorage(storage->id());
}

// Begins a new storage on a new disk that replaces a dead one, or where somebody has deleted the
// storage, perhaps with the drive's folder. It never overwrites anything, because a failing disk
// may show its storage only now and then.
bool BDBDatabase::Begin(StorageEntry& entry) const {
    const std::u16string path = path_of(entry);
    platform::make_folders(platform::native_path(platform::folder_above(path)));
    platform::tell_length(platform::native_path(path), 0);  // forgets the length of what lay there
    const auto space = platform::drive_space(path[0]);
    if (!space || !platform::make_folder(platform::native_path(path))) return false;
    entry.size = space->free;
    return write_schema(path, schema_for_found_files(identity(), 1, entry.size));
}

// A storage of the previous version cannot be opened now: it waits for the next start, which
// converts it.
static bool can_be_opened(const std::u16string& path) {
    const auto schema = read_schema(path);
    return schema ? !schema->image.is_old() : takes_files(path);
}

bool BDBDatabase::Renew(BDBStorage& place, Found found, StorageLock lock) {
    const std::lock_guard opening(opening_);
    const std::u16string path = place.path();
    if (FindPlace(path).get() != &place) return true;  // it was given up meanwhile
    if (place.id()) {
        Put(Make(0, path, place.allotted(), {}));
        return true;
    }
    auto open = std::make_unique<tagBDBOpen>();
    open->flags = kOpenRecording;
    open->database_id = identity().database_id;
    open->count = 1;
    open->storages[0] = make_entry(path, place.allotted());
    const bool is_ready =
        found == Found::kNoStorage ? Begin(open->storages[0]) : can_be_opened(path);
    if (!is_ready) return false;
    lock.Release();
    Open(*open, kind_, false);
    return storages_.FindByPath(path).has_value();
}

void BDBDatabase::Add(const std::u16string& path, SchemaImage& image, bool crashed,
                      StorageLock lock) {
    // Storages that were made independently may have the same number.
    if (storages_.FindById(image.storage.id)) image.storage.id = storages_.highest_id() + 1;
    image.allocation.storage_id = image.storage.id;
    tables_.Merge(image);
    std::vector<std::shared_ptr<BDBFileList>> lists;
    for (const SchemaPartition& partition : image.partitions) {
        lists.push_back(partitions_.Make(partition.key).ListOf(image.storage.id));
        for (const TableFileDesc& desc : partition.files) lists.back()->Add(desc);
    }
    // A storage that was marked as closed is recorded to at once, and its folders are checked
    // meanwhile. After a crash, recording waits until all folders are listed, because the schema
    // may lack the newest files. Looking for the next file numbers would not find them: deleted
    // pre-alarm files leave gaps of any length. Several threads list the folders: on a cold disk
    // that halves the time.
    std::atomic<int64_t> gone = 0;
    if (crashed || !core_) {
        constexpr unsigned kHelpers = 7;
        platform::share_work(kPartitionsPerTable, kHelpers, [&](uint32_t channel) {
            const FileCheck check{crashed, lock.held()};
            gone += check_file_lists(path, channel, names_of_channel(path, channel), lists, check);
        });
    }
    const CatalogStorage storage{path, image.head, image.storage, image.allocation};
    storages_.Add(storage);
    if (!core_) return;

    remember_disk(path);
    const int64_t length = length_of(lists) - gone;
    platform::doubt_limit(path[0], length);
    // BDBStorage also calls tell_length, but not for a disk that can only be read.
    platform::tell_length(platform::find_path(path), length);
    const Storage opened = Make(image.storage.id, path, image.storage.allotted, std::move(lock));
    opened->overwrite_limit = image.allocation.overwrite_limit;
    // `has_crashed` and `recorded_until` stay unset for a storage of the previous version, so that
    // load_timeline() doesn't check its timelines against its files. Its tables have other numbers,
    // so recordings would seem to lack their files, and would be cut off the timelines.
    if (!image.is_old()) {
        opened->has_crashed = crashed;
        for (const auto& list : lists)
            opened->recorded_until = std::max<utime>(opened->recorded_until, list->LastTime());
    }
    Put(opened);
    if (!opened->has_failed()) {
        for (uint32_t channel = 0; channel < kTimelineChannels; channel++)
            opened->PostJob([&own = *opened, channel] { load_timeline(own, channel); });
        // The last seconds before a crash may be in the system's memory only, so they are flushed
        // now.
        std::vector<std::u16string> last;
        for (const auto& list : lists) {
            const auto file = crashed ? list->Last() : std::nullopt;
            if (file) last.push_back(table_path(path, list->key(), file->file_id));
        }
        opened->PostJob([this, last, &own = *opened] {
            flush_table_files(last);
            Save(own, true);
        });
        opened->PostSteps(FolderCheck(*opened));
    }
    core_->EndFiles();
    core_->AddStorage(opened);
}

void BDBDatabase::Close() {
    std::vector<Storage> places;
    {
        const std::lock_guard opening(opening_);
        CsGuard guard(lock_);
        places.swap(places_);
    }
    core_.reset();  // deletes the writers, too, so that none holds a file
    // All storages close at the same time, so that a drive that hangs keeps no other one open.
    for (const Storage& storage : places) {
        storage->PostJob([this, &own = *storage] { CloseStorage(own); });
    }
    places.clear();
    leaving_.reset();
}

void BDBDatabase::CloseStorage(BDBStorage& storage) {
    // The storage of a failing drive stays marked as open, so that its files are checked when the
    // drive is back.
    if (!storage.FlushFiles()) return;
    flush_together(kTimelineChannels, [&](uint32_t channel) {
        storage.SealTimeline(channel);
        flush_timeline(storage.folder(), channel);
        back_up_timeline(storage.folder(), channel);
    });
    storage.RefreshSpace();
    // When the check after a crash has not finished, the storage stays marked as open, and the next
    // open checks it again.
    if (Save(storage, storage.has_crashed)) storage.End();
}

uint32_t BDBDatabase::Remove(const std::u16string& path) {
    if (!core_) return kStoreMissing;
    constexpr std::chrono::seconds kPatience{5};
    const std::unique_lock opening(opening_, kPatience);
    if (!opening) return kStoreRefused;
    const Storage storage = FindPlace(path);
    if (storage && storage->id()) {
        core_->RemoveStorage(storage->id());
        core_->LeaveFiles();
        storage->PostJob([this, &own = *storage] { CloseStorage(own); });
        storage->is_current = false;
        storage->WaitForFiles();
    }
    const bool is_over = storage && storage->state() == StorageState::kOver;
    Take(path);
    if (!storage || !storage->id()) return kStoreNotFound;
    return is_over ? uint32_t{kStoreOk} : kStoreCannotOpen;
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

bool BDBDatabase::Save(BDBStorage& opened, bool open) {
    const auto storage = storages_.FindById(opened.id());
    // The storage may have been given up while its drive hung.
    if (!storage || storage->path != opened.path() || opened.has_failed()) return false;
    SchemaImage image;
    image.head = storage->head;
    image.open = open;
    image.mark = opened.mark();
    image.identity = identity();
    image.storage = storage->record;
    image.allocation = storage->allocation;
    image.allocation.overwrite_limit = opened.overwrite_limit;
    image.allocation.figure = opened.is_current ? opened.RoomLeft() : opened.allotted();
    if (opened.is_current) image.allocation.current = opened.id();
    tables_.Put(image);
    for (uint32_t i = 0; i < image.tables.size() * kPartitionsPerTable; i++) {
        SchemaPartition& partition = image.partitions.emplace_back();
        partition.key = partition_at(i);
        partition.listed = true;
        const auto files = partitions_.Find(partition.key);
        if (files) partition.files = files->ListOf(opened.id())->All();
    }
    if (!storages_.FindById(opened.id())) return false;  // its lists may have gone meanwhile
    const bool saved = write_schema(opened.folder(), image, [&] { return opened.IsThere(); });
    if (!saved) {
        opened.NoteFailure();
        return false;
    }
    if (back_up_schema(opened.folder()) && !image.is_old())
        fs_del_file(merged_mark(opened.folder()).c_str());
    return true;
}

void BDBDatabase::SaveSchema() {
    std::unique_lock guard(lock_);
    const std::vector<Storage> places = places_;
    guard.unlock();
    for (const Storage& storage : places) {
        storage->PostJob([this, &own = *storage] {
            if (!own.has_failed() || own.TryDrive()) Save(own, true);
        });
    }
    for (const Storage& storage : places) storage->WaitForJobs();
}

uint32_t BDBDatabase::SaveStorage(uint32_t id, utime limit, uint32_t word) {
    const auto opened = core_ ? core_->storages().FindById(id) : nullptr;
    auto storage = storages_.FindById(id);
    if (!storage || !opened) return kStoreNotFound;
    opened->overwrite_limit = limit;
    storage->allocation.word = word;
    storages_.Update(*storage);
    opened->PostJob([this, &own = *opened] { Save(own, true); });
    const bool saved = opened->WaitForJobs() && !opened->has_failed();
    return saved ? uint32_t{kStoreOk} : kStoreCannotOpen;
}

}  // namespace zn
