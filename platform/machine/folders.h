// Folders for what the suite's programs keep for themselves. They lie in the suite's root folder,
// where other software has no files, so emptying them harms no other software.
#pragma once

#include <string>

namespace platform {

// Each function makes its folder when it is missing.
std::u16string temp_folder();      // "C:\temp"
std::u16string app_data_folder();  // "C:\appdata"

}  // namespace platform
