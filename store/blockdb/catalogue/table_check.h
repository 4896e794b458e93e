// What a schema lists against the table files that are there.
#pragma once

#include <string>

#include "store/blockdb/catalogue/schema_image.h"

namespace zn {

// Drops files that are gone, and finds those that the schema lacks: after a crash the ones that
// were made since it was saved, and the true end of those that were being recorded. With `repair`
// it puts their headers right and deletes files that never held a record; without, it writes
// nothing.
void check_table_files(const std::u16string& storage, SchemaImage& image, bool crashed,
                       bool repair);

}  // namespace zn
