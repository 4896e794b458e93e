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

// The folder that the desktop's settings name, in the user's language:
// XDG_DESKTOP_DIR="$HOME/Schreibtisch".
std::string named_by_desktop(const std::string& setting, const char* usual) {
    constexpr std::string_view kHome = "$HOME";
    const std::string begin = setting + "=\"";
    std::ifstream settings(config_home() + "/user-dirs.dirs");
    for (std::string line; std::getline(settings, line);) {
        if (!line.starts_with(begin)) continue;
        const std::string folder = line.substr(begin.size(), line.rfind('"') - begin.size());
        if (folder.starts_with('/')) return folder;
        if (folder.starts_with(kHome)) return home_folder() + folder.substr(kHome.size());
    }
    return home_folder() + usual;
}

}  // namespace

std::string user_name() {
    // Asked only once, because getpwuid() is not for two threads at a time.
    static const std::string& name = *[] {
        const passwd* const user = getpwuid(getuid());
        return new std::string(user ? user->pw_name : "");
    }();
    return name;
}

std::string home_folder() {
    const char* home = getenv("HOME");
    const passwd* user = home && *home ? nullptr : getpwuid(getuid());
    return user ? user->pw_dir : home ? home : "";
}

std::string data_home() { return chosen("XDG_DATA_HOME", "/.local/share"); }
std::string config_home() { return chosen("XDG_CONFIG_HOME", "/.config"); }

std::string menu_folder() { return data_home() + "/applications"; }
std::string startup_folder() { return config_home() + "/autostart"; }

std::string desktop_folder() { return named_by_desktop("XDG_DESKTOP_DIR", "/Desktop"); }
std::string videos_folder() { return named_by_desktop("XDG_VIDEOS_DIR", "/Videos"); }
std::string sticks_folder() { return "/media/" + user_name(); }

}  // namespace platform
