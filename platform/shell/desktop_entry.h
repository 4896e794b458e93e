// Entries of the desktop's menu, of the desktop itself, and of what it starts after a login.
#pragma once

#include <string>

namespace platform {

// All paths are native.
struct DesktopEntry {
    std::string name;
    std::string program;
    std::string icon;  // a picture
};

// The entry starts the program with ZORVANE_ROOT set to the root folder that this program uses,
// whatever the desktop's own environment says. False when the file cannot be written.
bool write_desktop_entry(const std::string& path, const DesktopEntry& entry);

}  // namespace platform
