// Where disks are mounted, as the system lists it. Only the functions that take a folder ask its
// disk, because they follow links: a network drive that does not answer may hold them up, but not
// the others.
#pragma once

#include <string>
#include <vector>

namespace platform {

// True when a disk was mounted or unmounted since the last call.
bool mounts_changed();

// The folders at which disks are mounted; none when the system does not tell.
std::vector<std::string> mount_points();

// The mount point of the disk on which the folder lies, whatever links lead there. If there is no
// such folder: of the disk on which it would lie if it was made now. "" when that can't be told.
std::string mount_point_of(const std::string& folder);
// Whether a disk is mounted just there, and not above it. A link to such a folder counts.
bool is_mount_point(const std::string& folder);

}  // namespace platform
