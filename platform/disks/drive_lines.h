// The drive table as text: one line a drive, and a comment that explains it.
#pragma once

#include <functional>
#include <string>

#include "platform/disks/drives.h"
#include "platform/files/owner/owner_file.h"

namespace platform {

extern const OwnerFile kDriveFile;

// In the order of their letters. Of two lines for one the later counts.
DriveTable parse_drives(const std::string& text);
std::string drive_line(const Drive& drive);

// As a line of the last good copy: one in the table that still has the limit must then say it
// twice.
std::string without_doubtful_limit(const std::string& line);

// The text with `change(line)` in place of the line that counts for a letter; that is "" when there
// is none yet, and then "" adds none. Other lines of the letter go.
std::string change_drive_line(const std::string& text, char16_t letter,
                              const std::function<std::string(const std::string&)>& change);

}  // namespace platform
