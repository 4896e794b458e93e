// What a schema lists against the table files that are there.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "store/blockdb/catalogue/schema_image.h"
#include "store/blockdb/files/file_list.h"

namespace zn {

// Drops files that are gone, and finds those that the schema lacks: after a crash the ones that
// were made since it was saved, and the true end of those that were being recorded. With `repair`
// it puts their headers right and deletes files that never held a record; without, it writes
// nothing.
void check_table_files(const std::u16string& storage, SchemaImage& image, bool crashed,
                       bool repair);

// The same for the lists of a channel that is being recorded, with the names in its folder.
void check_file_lists(const std::u16string& storage, uint32_t channel,
                      const std::vector<std::string>& names,
                      const std::vector<std::shared_ptr<BDBFileList>>& lists);

// The time of the last record in each of a channel's tables, by the files alone. A table without
// records, or whose newest file cannot be read, is left out.
std::map<uint32_t, utime> find_table_ends(const std::u16string& storage, uint32_t channel);

}  // namespace zn
