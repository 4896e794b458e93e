// Compares what a schema lists with the table files that are there.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "store/blockdb/catalogue/schema_image.h"
#include "store/blockdb/files/file_list.h"

namespace zn {

struct FileCheck {
    // After a crash, the schema lacks the files that were made since it was saved, and the true end
    // of files that were being recorded. With `repair`, the check corrects headers, and deletes
    // files that never held a record; otherwise it writes nothing.
    bool crashed, repair;
};

// Corrects the lists of a channel: takes out files that no longer exist, and adds files that are
// not listed. `names` are the names in the channel's folder.
//
// With both `crashed` and `repair`, recording waits for the check. To save time, the check then
// leaves deleted files on the lists if they were the oldest; FolderCheck takes them off later.
// Returns the size of the deleted files that it leaves on the lists.
int64_t check_file_lists(const std::u16string& storage, uint32_t channel,
                         const std::vector<std::string>& names,
                         const std::vector<std::shared_ptr<BDBFileList>>& lists, FileCheck check);
std::vector<std::string> names_of_channel(const std::u16string& storage, uint32_t channel);

// Whether a table file was deleted. A folder or a file that cannot be looked at now is not gone.
bool is_gone(const std::u16string& storage, const std::u16string& table_path);

// Checks a listed file again when its length is not the one in the list: the drive may have failed
// during an earlier check.
void check_file_length(const std::u16string& storage, BDBFileList& list, const TableFileDesc& file);

// Checks the file lists of a schema that nobody has open. It writes nothing.
void check_table_files(const std::u16string& storage, SchemaImage& image);

// The time of the last record in each of a channel's tables, by the files alone. A table without
// records, or whose newest file cannot be read, is left out.
std::map<uint32_t, utime> find_table_ends(const std::u16string& storage, uint32_t channel);

}  // namespace zn
