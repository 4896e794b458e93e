// Formats a drive, or takes it off the PC. Formatting deletes its files, and makes no new file
// system.
#pragma once

#include <functional>
#include <string>

namespace platform {

// Deletes all that lies on a drive that the drive table marks with "format", also what is open, and
// gives it the label. Other drives whose folders lie in this one's folder are left alone. False
// when the mark is missing, when the programs lie on the drive, or when something is left.
bool format_drive(char16_t letter, const std::u16string& label,
                  const std::function<void(int percent)>& progress);

// Takes a USB drive off once all that was written has reached it. Unmounts it, or marks it as "off"
// in the drive table when it can't be unmounted: this user may lack the right, or the drive is only
// a folder on its disk. The letter that all sticks share is never marked, because the other sticks
// need it. With that letter, this unmounts the stick that came last, and returns false if that
// fails. For a folder on a stick it does the same with that stick. Also false for a drive that is
// not on USB, and while a program of the suite has a file open there.
bool eject_drive(char16_t letter);

}  // namespace platform
