// The front of a package: the launcher, the viewer, and all of the suite that the viewer needs on a
// PC that has none of it.
#pragma once

#include "client/media/backup/package/package_format.h"
#include "common/files/file_io.h"

namespace zn {

// Writes up to the first frame block, and notes both places in the tail. False when a write fails,
// or when a part of it is missing on this PC, because the viewer would not start on the other.
bool write_package_head(FileIO& package, int viewer_choice, tagSfxTail& tail);
// The bytes that it takes, without the few that go before each file.
uint64_t package_head_size();

}  // namespace zn
