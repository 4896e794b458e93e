// An open database: its catalogue, and the core if it was opened for recording.
#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "store/blockdb/catalogue/identity.h"
#include "store/blockdb/catalogue/storage_catalogue.h"
#include "store/blockdb/catalogue/table_catalogue.h"
#include "store/blockdb/core/core.h"
#include "store/blockdb/engine.h"
#include "store/blockdb/files/file_list.h"

namespace zn {

class BDBDatabase {
 public:
    using Storage = BDBCore::Storage;

    // Opens the first storages, or further ones. With kOpenRecording, a storage that is out of
    // reach is opened as soon as its drive is there.
    uint32_t Open(tagBDBOpen& open, uint32_t kind, bool rebuild);
    // Brings everything to the disk, then marks the storages as closed. At the next Open, a storage
    // without this mark counts as crashed.
    void Close();
    uint32_t Remove(const std::u16string& path);

    // kStoreRefused when the name is taken.
    uint32_t CreateTable(const std::u16string& name, uint32_t channels);
    // Also looks whether drives that were out of reach are back.
    void SaveSchema();
    uint32_t SaveStorage(uint32_t id, utime limit, uint32_t word);
    // The storage that is to be recorded to at this path, even while its drive is away. Null when
    // there is none.
    Storage FindPlace(const std::u16string& path) const;

    const IdentityRecord& identity() const { return identity_.record(); }
    const BDBStorageCatalog& storages() const { return storages_; }
    BDBTableCatalog& tables() { return tables_; }
    const BDBPartitionSet& partitions() const { return partitions_; }
    BDBCore* core() const { return core_.get(); }  // null unless it records
    const StorageEntry* ListEntries();             // valid until the next call

 private:
    void Add(const std::u16string& path, SchemaImage& image, bool crashed, StorageLock lock);
    void BeginWithoutStorage();
    void MakeCore();
    Storage Make(uint32_t id, const std::u16string& path, int64_t size, StorageLock lock);
    // Adds `storage` to `places_`. If another storage has the same path, ends that one, and
    // forgets its lists of files.
    void Put(const Storage& storage);
    void Take(const std::u16string& path);
    void Leave(const Storage& storage);  // ends a storage that has left `places_`
    bool Begin(StorageEntry& entry) const;

    // --- These run on the storage's own thread (see BDBStorage::Care).
    bool Renew(BDBStorage& place, Found found, StorageLock lock);
    bool Save(BDBStorage& storage, bool open);
    // Marks the storage as closed, unless its drive fails or the check after a crash hasn't
    // finished.
    void CloseStorage(BDBStorage& storage);

    std::recursive_timed_mutex opening_;  // opens one storage at a time; taken before other locks
    BDBIdentity identity_;
    BDBStorageCatalog storages_;
    BDBTableCatalog tables_;
    BDBPartitionSet partitions_;
    uint32_t kind_ = 0;              // as asked for at the open
    std::unique_ptr<BDBCore> core_;  // declared after the partitions, which it uses

    mutable Cs lock_;  // guards the two below
    std::vector<Storage> places_;
    std::vector<StorageEntry> entries_;

    // This thread destroys each BDBStorage that nobody uses any more, because its destructor may
    // have to wait for the drive.
    std::unique_ptr<BDBIoThread> leaving_;
};

}  // namespace zn
