// An open database: its catalogue, and when it records the core.
#pragma once

#include <memory>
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
    // Opens storages, the first ones or further ones.
    uint32_t Open(tagBDBOpen& open, uint32_t kind, bool rebuild);
    // Storages that were out of reach then, and are back, or have come in the place of others.
    void OpenReturned();
    // Brings everything to the disk, then marks the storages as left in order.
    void Close();
    uint32_t Remove(const std::u16string& path);

    // kStoreRefused when the name is taken.
    uint32_t CreateTable(const std::u16string& name, uint32_t channels);
    void SaveSchema();
    uint32_t SaveStorage(uint32_t id, utime limit, uint32_t word);
    // Another recorder had this storage when it was to be opened. Never waits for a drive.
    bool IsTaken(const std::u16string& path) const;

    const IdentityRecord& identity() const { return identity_.record(); }
    const BDBStorageCatalog& storages() const { return storages_; }
    BDBTableCatalog& tables() { return tables_; }
    const BDBPartitionSet& partitions() const { return partitions_; }
    BDBCore* core() const { return core_.get(); }  // null unless it records
    const StorageEntry* ListEntries();             // valid until the next call

 private:
    void EachSecond();
    void Add(const std::u16string& path, SchemaImage& image, bool crashed, StorageLock lock);
    // On the drive's own thread.
    void PostSave(BDBStorage& opened, const CatalogStorage& storage, bool with_backup);
    bool Save(BDBStorage& opened, const CatalogStorage& storage, bool open);
    // No longer missing without an entry.
    void NoteMissing(const std::u16string& path, const StorageEntry* entry, bool taken);
    bool AnyReplaced();
    // Those that are over. Whoever records there may still be leaving them.
    void RemoveReplaced();
    void Forget(const CatalogStorage& storage);
    bool Adopt(const std::u16string& path, bool is_locked) const;
    bool Begin(StorageEntry& entry) const;
    // Has the drives' own threads do it; the storages whose schema is being saved.
    std::vector<BDBCore::Storage> BeginSaving();
    // Leaves the storage in order, unless its drive fails.
    void CloseStorage(BDBStorage& storage);

    Cs lock_;  // of opening, closing and saving; before those of the core
    BDBIdentity identity_;
    BDBStorageCatalog storages_;
    BDBTableCatalog tables_;
    BDBPartitionSet partitions_;
    std::vector<StorageEntry> entries_;
    struct Missing {
        StorageEntry entry;
        bool taken;  // by another recorder; else its drive is gone
    };
    mutable Cs missing_lock_;  // guards the next; a leaf
    std::vector<Missing> missing_;
    uint32_t kind_ = 0;  // that was asked for at the open
    utime backed_up_ = 0;
    std::unique_ptr<BDBCore> core_;           // behind the partitions, which it uses
    std::vector<BDBCore::Storage> replaced_;  // until nobody holds them any more
    int seconds_ = 0;
    std::unique_ptr<BDBIoThread> keeper_;  // last: it uses all of the above
};

}  // namespace zn
