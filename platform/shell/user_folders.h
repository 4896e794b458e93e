// Where the user keeps what belongs to him, and where his desktop looks. Native paths; the folders
// need not be there yet.
#pragma once

#include <string>

namespace platform {

std::string user_name();
std::string home_folder();
std::string data_home();    // "/home/ann/.local/share"
std::string config_home();  // "/home/ann/.config"

std::string menu_folder();     // entries in it stand in the desktop's menu
std::string startup_folder();  // and those in it are started after each login
std::string desktop_folder();
std::string videos_folder();
std::string sticks_folder();  // in which the desktop mounts his sticks, each at a folder of its own

}  // namespace platform
