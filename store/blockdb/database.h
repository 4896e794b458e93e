// An open database: its catalogue, and when it records the core.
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

    // Opens storages, the first ones or further ones. Those that are out of reach are opened as
    // soon as they are there.
    uint32_t Open(tagBDBOpen& open, uint32_t kind, bool rebuild);
    // Brings everything to the disk, then marks the storages as left in order.
    void Close();
    uint32_t Remove(const std::u16string& path);

    // kStoreRefused when the name is taken.
    uint32_t CreateTable(const std::u16string& name, uint32_t channels);
    // Looks for what was out of reach, too.
    void SaveSchema();
    uint32_t SaveStorage(uint32_t id, utime limit, uint32_t word);
    // Of those that are to be recorded to, wherever their drives are. Null for others.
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
    // One storage a place: what was there before goes, with its lists.
    void Put(const Storage& storage);
    void Take(const std::u16string& path);
    void Leave(const Storage& storage);  // one that has no place any more
    bool Begin(StorageEntry& entry) const;

    // --- On the storage's own thread. As BDBStorage::Care has it.
    bool Renew(BDBStorage& place, Found found, StorageLock lock);
    bool Save(BDBStorage& storage, bool open);
    // Leaves it in order, unless its drive fails.
    void CloseStorage(BDBStorage& storage);

    std::recursive_timed_mutex opening_;  // one storage at a time; before all others
    BDBIdentity identity_;
    BDBStorageCatalog storages_;
    BDBTableCatalog tables_;
    BDBPartitionSet partitions_;
    uint32_t kind_ = 0;              // that was asked for at the open
    std::unique_ptr<BDBCore> core_;  // behind the partitions, which it uses

    mutable Cs lock_;  // guards the two below
    std::vector<Storage> places_;
    std::vector<StorageEntry> entries_;

    std::unique_ptr<BDBIoThread> leaving_;  // waits for the drives of those that nobody uses
};

}  // namespace zn
