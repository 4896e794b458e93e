// The front of a package: the launcher, the viewer, and all of the suite that the viewer needs on a
// PC that has none of it.
#pragma once

#include "client/media/backup/package/package_format.h"
#include "common/files/file_io.h"

namespace zn {

// Writes all that comes before the first frame block, and notes in the tail where the file table
// and that block begin. False when a write fails, or when this PC lacks a file that the viewer
// needs.
bool write_package_head(FileIO& package, int viewer_choice, tagSfxTail& tail);
// The size of the viewer's folder, which is nearly all of the front.
uint64_t package_head_size();

}  // namespace zn
