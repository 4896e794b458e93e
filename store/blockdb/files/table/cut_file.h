// Moves the time at which a table file's recording begins or ends. The records beyond that stay in
// the file. They are read no more, except back to the key frame that the first remaining picture
// needs.
#pragma once

#include <optional>
#include <string>

#include "store/blockdb/formats.h"

namespace zn {

// Both write the new edge into the file's header, and return the new descriptor. They return
// nothing when the file cannot be changed.
std::optional<TableFileDesc> cut_file_before(const std::u16string& path, TableFileDesc desc,
                                             utime time);
std::optional<TableFileDesc> cut_file_after(const std::u16string& path, TableFileDesc desc,
                                            utime time);

}  // namespace zn
