// The PC's folders for what programs keep for themselves. They lie inside the root, so emptying
// them harms nobody else.
#pragma once

#include <string>

namespace platform {

// Paths of the suite without a backslash at the end. The folder is made when it is missing.
std::u16string temp_folder();      // "C:\temp"
std::u16string app_data_folder();  // "C:\appdata"

}  // namespace platform
