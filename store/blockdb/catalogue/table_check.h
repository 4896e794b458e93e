// What a schema lists against the table files that are there.
#pragma once

#include <string>

#include "store/blockdb/catalogue/schema_image.h"

namespace zn {

// Drops files that are gone. After a crash it also finds files that were made since the schema was
// saved, and the true end of those that were being recorded. With `repair` it puts their headers
// right and deletes files that never held a record; without, it writes nothing.
void check_table_files(const std::u16string& storage, SchemaImage& image, bool crashed,
                       bool repair);

}  // namespace zn
