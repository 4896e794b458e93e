// The small text files in the root in which the PC's owner says what the machine has and allows.
//
// A typing error in them must not cost a recording. What was understood of a file is kept as its
// last good copy, in the folder "last-good":
//
//     the file                                 what holds
//     ---------------------------------------  --------------------------------------------------
//     is missing, empty, binary, unreadable,   the copy
//     or cut off in the middle of a line
//     has a line that is not understood        what the copy says of the same drive, camera or name
//     lacks a line of the copy                 nothing in its place: the owner has taken it out
//     is the copy without its last lines, and  the copy, because the file may have been cut off by
//     recordings may depend on them            accident. An owner who deleted these lines himself
//                                              confirms that with an empty line at the end
//     has a line by which much may be lost     the copy's line, or the safe part of the new one,
//                                              until the owner has confirmed the new one
//
// But a line that lets others in holds only while the file itself says it, never from the copy. The
// file itself stays as its owner left it, and what is wrong with it is told until he has mended it.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/files/owner/lines.h"

namespace platform {

struct OwnerLine {
    // What the line is about: a drive's letter, a camera's number, a name. Empty when nobody can
    // tell.
    std::string subject = "";
    // What is not understood, as its owner reads it in the event log: never a secret. Otherwise
    // empty.
    std::string wrong = "";
    // The line lets others in, so it holds only while the file itself says it, never from the copy.
    bool opens_door = false;
};

struct OwnerFile {
    const char* name;
    const char* first_text;                           // of a new PC
    OwnerLine (*read_line)(const std::string& line);  // one that is neither empty nor a comment
    // Why `text` as a whole must not take the place of the copy, even if each of its lines is
    // understood; otherwise empty.
    std::string (*why_not)(const std::string& text, const std::string& copy) = nullptr;
    // Compares a line with the copy's line about the same subject, both understood, and returns
    // what holds: `line`, or `before`, or only the safe part of `line`. Unless all of `line` holds,
    // `doubt` says why, and how to confirm it.
    std::string (*weigh)(const std::string& line, const std::string& before,
                         std::string& doubt) = nullptr;
    // If this file were cut at the end of a line, cameras would be missing and nobody would notice.
    bool recording_needs_it = false;
};

std::string path_of(const OwnerFile& file);
// The path of the copy. A program that keeps what it has read must read again when the file
// changes, and also when the copy does: while the file is damaged, programs may make their changes
// in the copy alone.
std::string last_good_copy(const OwnerFile& file);

// The text that holds. It may contain lines that are not understood, for example a new line with a
// typing error. Nothing when the whole file is damaged and has no copy, or can't be read just now.
std::optional<std::string> read_owner_file(const OwnerFile& file);
// Calls `take` with the words of each line that is neither empty nor a comment.
void read_owner_file(const OwnerFile& file,
                     const std::function<void(const std::vector<std::string>& words)>& take);

// Makes a program's change in the file and in its copy. A damaged file may stay unchanged, because
// the copy holds until the owner has mended the file. False when the change can't be written.
bool edit_owner_file(const OwnerFile& file,
                     const std::function<std::string(const std::string& text)>& change);

// What is wrong now with the files that this program has read, as sentences with file, line and
// remedy. Until the program first calls this, each of them is printed once to the error output.
std::vector<std::string> owner_file_faults();

}  // namespace platform
