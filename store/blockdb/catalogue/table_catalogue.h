// The tables of a database: their names, ids and fields, and the channels that may record them.
#pragma once

#include <string>
#include <vector>

#include "common/sync/cs.h"
#include "store/blockdb/catalogue/schema_image.h"

namespace zn {

class BDBTableCatalog {
 public:
    // Adds the tables of a schema that are not here yet, and the channels that may record its
    // tables.
    void Merge(const SchemaImage& image);

    // The new table's id: the highest plus one. 0 when the name is taken.
    uint32_t AddTable(const std::u16string& name, uint32_t channels);
    // False without such a table, or when it has the field.
    bool AddField(const std::u16string& table, const std::u16string& field);

    uint32_t FindTable(const std::u16string& name) const;  // its id, 0 for none
    bool IsRecorded(TableKey key) const;

    void Put(SchemaImage& image) const;

 private:
    SchemaTable* Find(const std::u16string& name);

    mutable Cs lock_;
    std::vector<SchemaTable> tables_;  // by name
    std::vector<TableKey> pairs_;      // which channels may record which tables; sorted
};

}  // namespace zn
