// The schema file of a storage on the disk, and its backups.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "store/blockdb/catalogue/schema_image.h"

namespace zn {

struct StoredSchema {
    SchemaImage image;
    bool intact = true;  // false when it came from a backup, which may be older than the files
};

// Reads the schema, or the first valid backup of it.
std::optional<StoredSchema> read_schema(const std::u16string& storage);
// Reads the id of the storage's database, and nothing else.
std::optional<ZNGUID> read_database_id(const std::u16string& storage);
// Whether a folder is a storage: it has a schema, or a backup to get it from.
bool has_schema(const std::u16string& storage);
// Calls `is_there` just before the new schema replaces the old one. When it returns false, another
// storage lies at the path by now, and its schema stays as it is.
bool write_schema(
    const std::u16string& storage, const SchemaImage& image,
    const std::function<bool()>& is_there = [] { return true; });
// Marks the schema as open, in place, because after years it is too large to be rewritten before
// the first picture. It has no digest until the next save. When this fails, nothing may be
// recorded: after a crash, the next open would trust the schema's list of files, which lacks the
// new ones.
bool mark_schema_open(const std::u16string& storage, const ZNGUID& mark);
// Reads the mark of the storage's last opening (StateRecord). It tells this storage from any other
// that may lie in its place. A recorder that still finds its own mark also knows that nobody else
// has recorded there.
std::optional<ZNGUID> read_mark(const std::u16string& storage);

// Refreshes the backup from which a damaged schema is replaced.
bool back_up_schema(const std::u16string& storage);
// Refreshes another backup, which read_schema uses only when the first one can't be read either.
bool back_up_schema_for_recorder(const std::u16string& storage);
// Replaces the schema by the backup that back_up_schema made.
bool restore_schema(const std::u16string& storage);

// A schema for a new storage, or for one that has lost its own: with the tables of the recording
// database, and without files.
SchemaImage schema_for_found_files(const IdentityRecord& identity, uint32_t storage_id,
                                   int64_t allotted);

}  // namespace zn
