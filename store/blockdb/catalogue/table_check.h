// What a schema lists against the table files that are there.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "store/blockdb/catalogue/schema_image.h"
#include "store/blockdb/files/file_list.h"

namespace zn {

// Drops files that are gone from the lists of a channel, and finds those that they lack: after a
// crash the ones that were made since the schema was saved, and the true end of those that were
// being recorded. With `repair` it puts their headers right and deletes files that never held a
// record; without, it writes nothing. `names` are those in the channel's folder. After a crash, the
// oldest that are gone stay listed until the next look: how long they were.
struct FileCheck {
    bool crashed, repair;
};
int64_t check_file_lists(const std::u16string& storage, uint32_t channel,
                         const std::vector<std::string>& names,
                         const std::vector<std::shared_ptr<BDBFileList>>& lists, FileCheck check);
std::vector<std::string> names_of_channel(const std::u16string& storage, uint32_t channel);

// A folder or a file that cannot be looked at now is not gone.
bool is_gone(const std::u16string& storage, const std::u16string& table_path);

// Looks into a file of a list again when its length is not the one that the list says: an earlier
// look may have been at a failing drive.
void check_file_length(const std::u16string& storage, BDBFileList& list, const TableFileDesc& file);

// The same for a schema that nobody has open. It writes nothing.
void check_table_files(const std::u16string& storage, SchemaImage& image);

// The time of the last record in each of a channel's tables, by the files alone. A table without
// records, or whose newest file cannot be read, is left out.
std::map<uint32_t, utime> find_table_ends(const std::u16string& storage, uint32_t channel);

}  // namespace zn
