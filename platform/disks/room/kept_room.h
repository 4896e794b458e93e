// The room that recordings need on their disks, and what it leaves to everybody else.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace platform {

// A recorder makes room for whatever fills its disk, with its oldest recordings. So it says how
// much others leave free on the disk of a drive, from now on and also while it doesn't run; 0 ends
// that.
void keep_free(char16_t drive, uint64_t bytes);
// How much that is where a folder lies, by whatever letter or link it was found.
uint64_t kept_free(const std::string& native_folder);
// What copies may take there. Whoever writes much asks this, and never drive_space. None when the
// folder is gone.
std::optional<uint64_t> room_for_copies(const std::string& native_folder);

}  // namespace platform
