// Formats a drive, or takes it off the PC. Formatting deletes its files, and makes no new file
// system.
#pragma once

#include <functional>
#include <string>

namespace platform {

// Deletes all that lies on a drive that the drive table marks with "format", also what is open, and
// gives it the label. False when the mark is missing or something is left. Never deletes other
// drives, or the programs and what they share.
bool format_drive(char16_t letter, const std::u16string& label,
                  const std::function<void(int percent)>& progress);

// Takes a USB drive off once all that was written has reached it, and unmounts it where this user
// may. False for other drives, while a program of the suite has a file open there, and when the
// letter stands for all sticks and this stick can't be unmounted.
bool eject_drive(char16_t letter);

}  // namespace platform
