#include "platform/shell/user_folders.h"

#include <pwd.h>
#include <stdlib.h>
#include <unistd.h>

#include <fstream>

namespace platform {
namespace {

std::string chosen(const char* setting, const char* usual) {
    const char* folder = getenv(setting);
    return folder && *folder == '/' ? folder : home_folder() + usual;
}

}  // namespace

std::string home_folder() {
    const char* home = getenv("HOME");
    const passwd* user = home && *home ? nullptr : getpwuid(getuid());
    return user ? user->pw_dir : home ? home : "";
}

std::string data_home() { return chosen("XDG_DATA_HOME", "/.local/share"); }
std::string config_home() { return chosen("XDG_CONFIG_HOME", "/.config"); }

std::string menu_folder() { return data_home() + "/applications"; }
std::string startup_folder() { return config_home() + "/autostart"; }

// The desktop writes its name in the user's language: XDG_DESKTOP_DIR="$HOME/Schreibtisch".
std::string desktop_folder() {
    constexpr std::string_view kSetting = "XDG_DESKTOP_DIR=\"", kHome = "$HOME";
    std::ifstream settings(config_home() + "/user-dirs.dirs");
    for (std::string line; std::getline(settings, line);) {
        if (!line.starts_with(kSetting)) continue;
        const std::string folder = line.substr(kSetting.size(), line.rfind('"') - kSetting.size());
        if (folder.starts_with('/')) return folder;
        if (folder.starts_with(kHome)) return home_folder() + folder.substr(kHome.size());
    }
    return home_folder() + "/Desktop";
}

}  // namespace platform
