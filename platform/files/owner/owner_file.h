// The small text files in the root in which the PC's owner says what the machine has and allows.
//
// A slip of his pen costs nothing. What was understood of a file is kept as its last good copy, in
// the folder "last-good":
//
//     the file                                 what holds
//     ---------------------------------------  --------------------------------------------------
//     is missing, empty, unreadable, no text,  the copy
//     or ends within a line of the copy
//     has a line that is not understood        what the copy says of the same drive, camera or name
//     lacks a line of the copy                 nothing in its place: the owner has taken it out
//     is the copy without its last lines, and  the copy, until the owner has confirmed it with an
//     recordings may depend on them            empty line: it may as well have been cut there
//     has a line by which much may be lost     the rest of it, until the owner has confirmed it
//
// But a door that he had opened is shut until the file says again that it is open.
// The file itself stays as he left it, and what is wrong with it is told until he has mended it.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/files/owner/lines.h"

namespace platform {

struct OwnerLine {
    // What it speaks of: a drive's letter, a camera's number, a name. Empty when nobody can tell.
    std::string subject = "";
    // What is not understood, as its owner reads it in the event log: never a secret. Else empty.
    std::string wrong = "";
    // It lets others in. So it holds only while the file itself says it, never from the copy.
    bool opens_door = false;
};

struct OwnerFile {
    const char* name;
    const char* first_text;                           // of a new PC
    OwnerLine (*read_line)(const std::string& line);  // one that is neither empty nor a comment
    // Why a text whose lines are understood must not take the place of the copy; else empty.
    std::string (*why_not)(const std::string& text, const std::string& copy) = nullptr;
    // What holds of a line in the place of one of the copy, both understood. Where that is not the
    // line itself, `doubt` says why, and how to confirm it.
    std::string (*weigh)(const std::string& line, const std::string& before,
                         std::string& doubt) = nullptr;
    // Cameras would be missing, and nobody would notice, if it were cut at the end of a line.
    bool recording_needs_it = false;
};

std::string path_of(const OwnerFile& file);
// Whoever keeps what he has read looks again when this changes, too: another program may have seen
// more.
std::string last_good_copy(const OwnerFile& file);

// The text that holds. It may have lines that are not understood, of which the copy knows nothing.
// None when that is so of the whole file, or when it can't be read just now.
std::optional<std::string> read_owner_file(const OwnerFile& file);
// Hands over the words of each of its lines, but for empty ones and comments.
void read_owner_file(const OwnerFile& file,
                     const std::function<void(const std::vector<std::string>& words)>& take);

// Has a program change what holds: the file, unless the copy has taken its place, and the copy.
// False when that failed.
bool edit_owner_file(const OwnerFile& file,
                     const std::function<std::string(const std::string& text)>& change);

// What is wrong at this moment with those that this program has read, as sentences with file, line
// and remedy. They go to the error output, each once, unless the program has called this before.
std::vector<std::string> owner_file_faults();

}  // namespace platform
