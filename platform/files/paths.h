// Paths: the suite says "C:\zorvane\setup", the system says "/home/me/.../c/zorvane/setup".
#pragma once

#include <string>
#include <string_view>

namespace platform {

// The absolute path that a path of the suite means, without "." and "..", and without a backslash
// at the end but for "C:\". "\a" is on drive C, and a relative path starts at the program folder.
// "" for what is no path.
std::u16string full_path(std::u16string_view path);

// Where it lies on this system, with a slash at the end only for a drive's own folder. The names
// are taken as they are; "" when there is no such drive.
std::string native_path(std::u16string_view path);
// The same, with names that exist found whatever their case.
std::string find_path(std::u16string_view path);
// Only the folders are looked for, and the name is taken as it is. For names that the suite makes
// itself, in folders of any size: to look for a name that is not there, find_path reads them whole.
std::string exact_path(std::u16string_view path);
// Corrects the case of a native path; false when it does not exist.
bool find_names(std::string& native);

// The suite's form of a native path, by the drive with the longest matching folder.
std::u16string suite_path(std::string_view native);

// Beside the sticks nobody may write: in their drive's own folder, the last one that came is meant.
std::u16string folder_to_write(const std::u16string& folder);

}  // namespace platform
