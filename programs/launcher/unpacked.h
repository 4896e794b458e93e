// Where a package's programs lie while its recording is watched. Beside the folder lies the program
// that removes it afterwards, and then itself:
//
//     /tmp/znsfxvwr_00000000/        the viewer and all that it needs
//     /tmp/zndelfile_00000000.exe
#pragma once

#include <cstdint>
#include <string>

namespace launcher {

// For a full path: "/tmp/a.b" becomes "/tmp/a_00000000.b", or gets the next number that no file
// has. Only a dot in the file's own name begins an ending, and not if it is the first character.
std::string UniqueName(const std::string& path);

// Makes a folder for this user alone, in the first of $TMPDIR, /tmp and ~/.cache that has that much
// room and where programs may run. Returns "" when there is none. The folder stays locked as long
// as this process lives, even after it has become the viewer.
std::string make_unpack_folder(uint64_t room);
// Removes the folders of viewers that were killed, and their removers.
void remove_abandoned_folders();

// This file in the folder holds the path of its remover, as a length in bytes and UTF-16 text that
// ends with 0.
constexpr char kRemoverFile[] = "zndelfile.dat";

// Removes the folder and all in it, without following links. False for a folder that
// make_unpack_folder has not made.
bool remove_unpack_folder(const std::string& folder);

}  // namespace launcher
