// Keeps room for recordings free on their disks, and tells everybody else how much is left.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace platform {

// Reserves room for recordings on the disk of a drive: the suite's other programs leave this much
// free when they write copies, also while the recorder does not run. 0 ends that. When something
// else fills the disk, the recorder gets room by deleting its oldest recordings.
void keep_free(char16_t drive, uint64_t bytes);
// How much must stay free on the disk of a folder, by whatever letter or link it was found.
uint64_t kept_free(const std::string& native_folder);
// How much copies may write to a folder. Code that writes much must ask this, and never
// drive_space(). Nothing when the folder is gone, or when it lies where sticks are mounted but on
// none of them, because copies there would go to the system's disk.
std::optional<uint64_t> room_for_copies(const std::string& native_folder);

}  // namespace platform
