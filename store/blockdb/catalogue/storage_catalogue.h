// The storages of a database, whether they are recorded to or only read.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/sync/cs.h"
#include "store/blockdb/catalogue/schema_image.h"

namespace zn {

struct CatalogStorage {
    std::u16string path;
    StoreFileHead head;  // of its schema file; saving does not change the format version in it
    StorageRecord record;
    AllocationRecord allocation;
};

class BDBStorageCatalog {
 public:
    void Add(const CatalogStorage& storage);
    void Update(const CatalogStorage& storage);
    void Remove(uint32_t id);

    std::optional<CatalogStorage> FindById(uint32_t id) const;
    std::optional<CatalogStorage> FindByPath(const std::u16string& path) const;
    std::vector<CatalogStorage> All() const;  // by id
    uint32_t highest_id() const;              // 0 without storages

 private:
    mutable Cs lock_;
    std::vector<CatalogStorage> storages_;
};

}  // namespace zn
