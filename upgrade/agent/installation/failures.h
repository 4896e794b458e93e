// Remembers the versions that have failed on this PC. Otherwise anybody with a copy of such a
// package could stop the recording with it again and again. A package is recognised by its content,
// whatever its name and version number. A failure counts for a day, or until another version is
// installed.
#pragma once

#include <string>

namespace zn {

// The digest of an unpacked package, without the file that holds its version number. "" when it
// cannot be read.
std::u16string content_of_package(const std::u16string& folder);

bool has_failed_here(const std::u16string& content);
// Notes a failure before the recording is stopped for the installation, because the new version may
// also end this program or the PC. False when the note cannot be written.
bool note_attempt(const std::u16string& content);

}  // namespace zn
