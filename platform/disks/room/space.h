// How much lies on each drive with a limit. Each program that asks counts the drive's files itself,
// about once a second: so it doesn't matter who has made or deleted them. But while one program
// records to the drive and tells how much, the others take its figure.
#pragma once

#include <cstdint>
#include <string>

namespace platform {

// Whether a drive with a limit has room for `bytes` more. True for all other drives.
bool has_room(char16_t drive, int64_t bytes);
// Tells how much lies in a folder now. This is for the program that records there: after some
// months the folder has a million files, and counting them takes minutes on a cold disk. The figure
// is believed for ten minutes. The folder must lie directly in its drive's folder. Each drive has
// only one such figure: a figure for another folder replaces it.
void tell_length(const std::string& native_folder, int64_t bytes);
// Passes these figures to the other programs. A thread that records must not call it, because what
// programs share lies on the system's disk, which may hang.
void share_lengths();

}  // namespace platform
