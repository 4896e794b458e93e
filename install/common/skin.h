// The look of the installer and the uninstaller, which lies in the folder "res" beside each.
#pragma once

#include <string>

namespace zn {

// False, and told, when it cannot be read.
bool LoadInstallSkin(const std::string& folder);

}  // namespace zn
