// Paths: the suite says "C:\zorvane\setup", the system says "/home/me/.../c/zorvane/setup".
#pragma once

#include <string>
#include <string_view>

namespace platform {

// The absolute path that a path of the suite means, without "." and "..", and without a backslash
// at the end except in "C:\". "\a" is on drive C, and a relative path starts at the program folder.
// "" for what is no path.
std::u16string full_path(std::u16string_view path);

// The native path of a path of the suite, with a slash at the end only for a drive's own folder.
// The names are taken as they are; "" when there is no such drive.
std::string native_path(std::u16string_view path);
// The same, but corrects the case of the names that exist.
std::string find_path(std::u16string_view path);
// Like find_path(), but takes the last name as it is. For names that the suite makes itself, in
// folders of any size: when a name does not exist, find_path() reads the whole folder.
std::string exact_path(std::u16string_view path);
// Corrects the case of a native path; false when it does not exist.
bool find_names(std::string& native);

// The suite's form of a native path, by the drive with the longest matching folder.
std::u16string suite_path(std::string_view native);

// Where to write files that somebody wants in `folder`. That is `folder` itself, unless it is the
// top folder of the drive that holds all USB sticks. Nobody may write there, only on the sticks,
// whose folders lie in it. So this returns the folder of the stick that came last.
std::u16string folder_to_write(const std::u16string& folder);

}  // namespace platform
