// The front of a package: the launcher, the viewer, and all of the suite that the viewer needs on a
// PC that has none of it.
#pragma once

#include "client/media/backup/package/package_format.h"
#include "common/files/file_io.h"

namespace zn {

// Writes up to the first frame block, and notes both places in the tail. False when a write fails,
// or when a part of it is missing here: it would not start there.
bool write_package_head(FileIO& package, int viewer_choice, tagSfxTail& tail);
// The room that it takes, but for some bytes a file.
uint64_t package_head_size();

}  // namespace zn
