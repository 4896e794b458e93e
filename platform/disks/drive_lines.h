// The drive table as text: one line a drive, and a comment that explains it.
#pragma once

#include <functional>
#include <string>

#include "platform/disks/drives.h"
#include "platform/files/owner/owner_file.h"

namespace platform {

extern const OwnerFile kDriveFile;

// In the order of their letters. Of two lines for the same letter the later counts.
DriveTable parse_drives(const std::string& text);
std::string drive_line(const Drive& drive);

// The drive's line without its limit. But a limit that stands there twice stays, because the owner
// has confirmed it so. doubt_limit() writes the result into the last good copy of the drive table,
// so that an unconfirmed limit has no effect.
std::string without_doubtful_limit(const std::string& line);

// The text with `change(line)` in the place of the line that counts for a letter. `line` is "" when
// there is none yet; if `change` then returns "", no line is added. Other lines for the letter are
// removed.
std::string change_drive_line(const std::string& text, char16_t letter,
                              const std::function<std::string(const std::string&)>& change);

}  // namespace platform
