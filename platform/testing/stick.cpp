#include "platform/testing/stick.h"

#include <sched.h>
#include <sys/mount.h>

#include <filesystem>

#include "platform/disks/drives.h"
#include "platform/shell/user_folders.h"

namespace zntest {

std::string mount_stick() {
    const std::string sticks = platform::sticks_folder(), stick = sticks + "/ONE";
    const auto mount_at = [](const std::string& folder) {
        return std::filesystem::create_directories(folder),
               mount("none", folder.c_str(), "tmpfs", 0, nullptr) == 0;
    };
    const bool mounted = unshare(CLONE_NEWNS) == 0 &&
                         mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                         mount_at("/media") && mount_at(stick);
    if (!mounted) return "";
    platform::set_drive(
        {u'U', platform::DriveKind::kRemovable, false, false, u"Sticks", sticks, 0});
    return stick;
}

}  // namespace zntest
