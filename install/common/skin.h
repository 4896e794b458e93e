// The look of the installer and the uninstaller, which lies in the folder "res" beside each.
#pragma once

#include <string>

namespace zn {

// Loads the look from the folder "res" in `folder`. When that fails, says so and returns false.
bool LoadInstallSkin(const std::string& folder);

}  // namespace zn
