#include "store/blockdb/catalogue/table_catalogue.h"

#include <algorithm>

namespace zn {

SchemaTable* BDBTableCatalog::Find(const std::u16string& name) {
    auto table = std::ranges::lower_bound(tables_, name, {}, &SchemaTable::name);
    return table != tables_.end() && table->name == name ? &*table : nullptr;
}

void BDBTableCatalog::Merge(const SchemaImage& image) {
    CsGuard guard(lock_);
    for (const SchemaTable& table : image.tables) {
        if (!Find(table.name)) tables_.push_back(table);
        std::ranges::sort(tables_, {}, &SchemaTable::name);
    }
    pairs_.insert(pairs_.end(), image.pairs.begin(), image.pairs.end());
    std::ranges::sort(pairs_);
    pairs_.erase(std::unique(pairs_.begin(), pairs_.end()), pairs_.end());
}

uint32_t BDBTableCatalog::AddTable(const std::u16string& name, uint32_t channels) {
    CsGuard guard(lock_);
    if (Find(name)) return 0;
    uint32_t id = 1;
    for (const SchemaTable& table : tables_) id = std::max(id, table.id + 1);
    for (uint32_t channel = 0; channel < channels; channel++) pairs_.push_back({id, channel});
    tables_.push_back({id, name, {}});
    std::ranges::sort(tables_, {}, &SchemaTable::name);
    return id;
}

bool BDBTableCatalog::AddField(const std::u16string& table, const std::u16string& field) {
    CsGuard guard(lock_);
    SchemaTable* found = Find(table);
    if (!found || std::ranges::count(found->fields, field)) return false;
    found->fields.push_back(field);
    return true;
}

uint32_t BDBTableCatalog::FindTable(const std::u16string& name) const {
    CsGuard guard(lock_);
    const SchemaTable* table = const_cast<BDBTableCatalog*>(this)->Find(name);
    return table ? table->id : 0;
}

bool BDBTableCatalog::IsRecorded(TableKey key) const {
    CsGuard guard(lock_);
    return std::ranges::binary_search(pairs_, key);
}

void BDBTableCatalog::Put(SchemaImage& image) const {
    CsGuard guard(lock_);
    image.tables = tables_;
    image.pairs = pairs_;
}

}  // namespace zn
