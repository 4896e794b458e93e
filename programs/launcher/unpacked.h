// Where a package's programs lie while its recording is watched. Beside the folder lies the program
// that removes it afterwards, and then itself:
//
//     /tmp/znsfxvwr_00000000/        the viewer and all that it needs
//     /tmp/zndelfile_00000000.exe
#pragma once

#include <cstdint>
#include <string>

namespace launcher {

// "a.b" becomes "a_00000000.b", or the next number that no file has. A dot counts in the last name
// only, and not as its first character.
std::string UniqueName(const std::string& path);

// In the first of $TMPDIR, /tmp and ~/.cache where programs may run and which has that much room: a
// new folder for its user alone. "" when there is none. It is locked as long as this program lives,
// or the one that it becomes.
std::string make_unpack_folder(uint64_t room);
// Those of viewers that were killed, with their removers.
void remove_abandoned_folders();

// In the folder: the path of its remover, as a length in bytes and UTF-16 text that ends with 0.
constexpr char kRemoverFile[] = "zndelfile.dat";

// The folder with all in it, without following links. Only one of the above; false for any other.
bool remove_unpack_folder(const std::string& folder);

}  // namespace launcher
