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

// Turns "E: fixed e limit=300G" into "E: fixed e". But if the owner has written the limit twice to
// confirm it ("limit=300G limit=300G"), the line stays as it is.
std::string without_doubtful_limit(const std::string& line);

// The text with `change(line)` in the place of the line that counts for a letter. `line` is "" when
// there is none yet; if `change` then returns "", no line is added. Other lines for the letter are
// removed. But one below it that is not understood stays, for its owner to correct.
std::string change_drive_line(const std::string& text, char16_t letter,
                              const std::function<std::string(const std::string&)>& change);

}  // namespace platform
