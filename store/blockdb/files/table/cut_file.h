// Moves the edges of a table file's recording. The records stay; they are not read any more.
#pragma once

#include <optional>
#include <string>

#include "store/blockdb/formats.h"

namespace zn {

// The new descriptor, which the file's header says as well; nothing when the file cannot be
// changed.
std::optional<TableFileDesc> cut_file_before(const std::u16string& path, TableFileDesc desc,
                                             utime time);
std::optional<TableFileDesc> cut_file_after(const std::u16string& path, TableFileDesc desc,
                                            utime time);

}  // namespace zn
