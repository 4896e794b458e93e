#include "platform/disks/room/kept_room.h"

#include <fcntl.h>
#include <linux/btrfs.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>

#include "platform/disks/drives.h"
#include "platform/disks/mounts.h"
#include "platform/disks/room/shared_counts.h"

namespace platform {

// A text that is the same for all folders of a disk. The device number is not, since on Btrfs each
// folder may have its own.
static std::string disk_of(const std::string& folder) {
    const int fd = open((folder + '/').c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    struct stat info;
    btrfs_ioctl_fs_info_args btrfs{};
    std::string disk;
    if (fd >= 0 && ioctl(fd, BTRFS_IOC_FS_INFO, &btrfs) == 0) {
        disk.assign(std::begin(btrfs.fsid), std::end(btrfs.fsid));
    } else if (fd >= 0 && fstat(fd, &info) == 0) {
        disk = std::to_string(info.st_dev);
    }
    close(fd);
    return disk;
}

void keep_free(char16_t letter, uint64_t bytes) { shared_counts().kept_free[letter - 'A'] = bytes; }

uint64_t kept_free(const std::string& folder) {
    uint64_t most = 0;
    const auto table = drives();
    for (const Drive& drive : *table) {
        const uint64_t bytes = shared_counts().kept_free[drive.letter - 'A'];
        if (bytes > most && disk_of(folder) == disk_of(drive.folder)) most = bytes;
    }
    return most;
}

std::optional<uint64_t> room_for_copies(const std::string& folder) {
    struct statvfs disk;
    if (folder.empty() || statvfs(folder.c_str(), &disk) != 0) return {};
    const auto drive = find_drive(drive_of(folder));
    if (!drive) return {};
    // A drive may be a folder in which sticks are mounted. What lies there, but on no stick, is on
    // the system's disk.
    const bool holds_sticks = drive->place != drive->folder;
    if (holds_sticks && !mount_point_of(folder).starts_with(drive->folder + '/')) return {};
    uint64_t room = disk.f_bavail * disk.f_frsize;
    room -= std::min(room, kept_free(folder));
    if (!drive->limit) return room;
    const auto limited = drive_space(drive->letter);
    if (!limited) return {};
    // Recordings on this drive need their room within its limit.
    const uint64_t kept = shared_counts().kept_free[drive->letter - 'A'];
    return std::min(room, limited->free - std::min(limited->free, kept));
}

}  // namespace platform
