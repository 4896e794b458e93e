// Versions that have failed on this PC. Whoever has a copy of one could otherwise stop the
// recording with it again and again. They are known by what their packages hold, under whatever
// name and number. A failure counts for a day, and only for the version that was installed then.
#pragma once

#include <string>

namespace zn {

// Of an unpacked package, without the file that says its number. "" when it cannot be read.
std::u16string content_of_package(const std::u16string& folder);

bool has_failed_here(const std::u16string& content);
// Before the recording is stopped for it: a version may also end this program or the PC. False when
// that cannot be written.
bool note_attempt(const std::u16string& content);

}  // namespace zn
