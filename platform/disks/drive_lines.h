// The drive table as text: one line a drive, and a comment that explains it.
#pragma once

#include <optional>
#include <string>

#include "platform/disks/drives.h"

namespace platform {

// What stands in the file of a new PC.
extern const char kNewDriveTable[];

inline char16_t upper_letter(char16_t letter) {
    return letter >= 'a' && letter <= 'z' ? letter - ('a' - 'A') : letter;
}

// The letter of a line that describes a drive, else 0.
char16_t drive_letter(const std::string& line);
std::optional<Drive> parse_drive(const std::string& line);
std::string drive_line(const Drive& drive);

}  // namespace platform
