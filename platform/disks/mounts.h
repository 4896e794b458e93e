// Where disks are mounted, as the system lists it. The functions that take a folder follow links,
// and need the folder's disk for that: they may hang while a network drive does not answer. The
// others need no disk.
#pragma once

#include <string>
#include <vector>

namespace platform {

// True when a disk was mounted or unmounted since the last call.
bool mounts_changed();

// The folders at which disks are mounted, first those of CDs and DVDs, and both in the order in
// which they came. None when the system does not tell. A stick that can only be read counts like
// other sticks: who copies to it is told so, and his copy goes to no other stick.
std::vector<std::string> mount_points();

// The mount point of the disk on which the folder lies, whatever links lead there. If there is no
// such folder: of the disk on which it would lie if it was made now. "" when that can't be told.
std::string mount_point_of(const std::string& folder);
// Whether a disk is mounted just there, and not above it. A link to such a folder counts.
bool is_mount_point(const std::string& folder);

}  // namespace platform
