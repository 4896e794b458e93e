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

// The schema, else the first backup that holds.
std::optional<StoredSchema> read_schema(const std::u16string& storage);
// Whose it is, without reading the rest.
std::optional<ZNGUID> read_database_id(const std::u16string& storage);
// Whether a folder is a storage: it has a schema, or a backup to get it from.
bool has_schema(const std::u16string& storage);
// Not when `is_there` says in the end that another storage lies there now.
bool write_schema(
    const std::u16string& storage, const SchemaImage& image,
    const std::function<bool()>& is_there = [] { return true; });
// Marks the schema as open, in place: after years it is too large to be written before the first
// picture. Until it is written anew it has no digest. While this fails nothing may be recorded, or
// the next open would believe a list that is too old.
bool mark_schema_open(const std::u16string& storage, const ZNGUID& mark);
// What tells a storage from every other that may lie in its place: the mark of its last opening
// (StateRecord). So who still finds his own knows that nobody else has recorded there, either.
std::optional<ZNGUID> read_mark(const std::u16string& storage);

// Refreshes the backup that a damaged schema is replaced from; the other one is the recorder's own.
bool back_up_schema(const std::u16string& storage);
bool back_up_schema_for_recorder(const std::u16string& storage);
// Puts the first backup in the schema's place.
bool restore_schema(const std::u16string& storage);

// Tables for files that have no schema left: those of the recording database, without any files.
SchemaImage schema_for_found_files(const IdentityRecord& identity, uint32_t storage_id,
                                   int64_t allotted);

}  // namespace zn
