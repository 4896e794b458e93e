#include "store/blockdb/catalogue/storage_catalogue.h"

#include <algorithm>

namespace zn {

static uint32_t id_of(const CatalogStorage& storage) { return storage.record.id; }

void BDBStorageCatalog::Add(const CatalogStorage& storage) {
    CsGuard guard(lock_);
    storages_.push_back(storage);
    std::ranges::sort(storages_, {}, id_of);
}

void BDBStorageCatalog::Update(const CatalogStorage& storage) {
    CsGuard guard(lock_);
    auto place = std::ranges::find(storages_, id_of(storage), id_of);
    if (place != storages_.end()) *place = storage;
}

void BDBStorageCatalog::Remove(uint32_t id) {
    CsGuard guard(lock_);
    std::erase_if(storages_, [&](const CatalogStorage& s) { return id_of(s) == id; });
}

std::optional<CatalogStorage> BDBStorageCatalog::FindById(uint32_t id) const {
    CsGuard guard(lock_);
    auto found = std::ranges::find(storages_, id, id_of);
    return found == storages_.end() ? std::nullopt : std::optional(*found);
}

std::optional<CatalogStorage> BDBStorageCatalog::FindByPath(const std::u16string& path) const {
    CsGuard guard(lock_);
    auto found = std::ranges::find(storages_, path, &CatalogStorage::path);
    return found == storages_.end() ? std::nullopt : std::optional(*found);
}

std::vector<CatalogStorage> BDBStorageCatalog::All() const {
    CsGuard guard(lock_);
    return storages_;
}

uint32_t BDBStorageCatalog::highest_id() const {
    CsGuard guard(lock_);
    return storages_.empty() ? 0 : id_of(storages_.back());
}

}  // namespace zn
