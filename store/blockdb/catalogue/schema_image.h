// A schema file in memory: what one storage knows of the database. Reading, writing, rebuilding and
// renumbering all go through this one structure.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "store/blockdb/formats.h"

namespace zn {

struct SchemaTable {
    uint32_t id = 0;
    std::u16string name;
    std::vector<std::u16string> fields;
};

struct SchemaPartition {
    TableKey key{};
    bool listed = false;  // has a list of files on this storage
    std::vector<TableFileDesc> files;
};

struct SchemaImage {
    StoreFileHead head{.kind = kSchemaFile};
    bool open = false;
    ZNGUID mark{};  // only for build_schema; parse_schema leaves it empty (see read_mark)
    IdentityRecord identity;
    StorageRecord storage;
    AllocationRecord allocation;
    std::vector<SchemaTable> tables;
    std::vector<TableKey> pairs;  // the tables and channels that may be recorded
    std::vector<SchemaPartition> partitions;

    bool is_old() const { return head.version == kOldSchemaVersion; }
};

// Nothing when the bytes are no schema, end before they should, or do not fit their digest.
std::optional<SchemaImage> parse_schema(std::span<const uint8_t> bytes);
// The same from a source that fills each span with the next bytes, and says how many there were.
using SchemaSource = std::function<size_t(std::span<uint8_t>)>;
std::optional<SchemaImage> parse_schema(const SchemaSource& source, uint64_t size);
std::vector<uint8_t> build_schema(const SchemaImage& image);

// The schema of a storage without tables.
SchemaImage empty_schema(const IdentityRecord& identity, uint32_t storage_id, int64_t allotted,
                         uint32_t order);

}  // namespace zn
