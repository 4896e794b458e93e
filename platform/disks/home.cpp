#include "platform/disks/home.h"

#include <functional>
#include <string>

#include "platform/disks/drive_lines.h"
#include "platform/disks/drives.h"
#include "platform/disks/mounts.h"
#include "platform/disks/room/shared_counts.h"
#include "platform/files/entries.h"
#include "platform/files/root.h"

namespace platform {

static uint64_t mark_of(const std::string& path) { return std::hash<std::string>()(path) | 1; }

// The mark of the disk that is mounted at `mount_point`: a hash of that path. For the disk with
// the root folder it is always the hash of "", because another PC may mount this disk elsewhere.
static uint64_t mark_of_disk(const std::string& mount_point) {
    return mark_of(mount_point == mount_point_of(root_folder()) ? "" : mount_point);
}

void remember_home(char16_t letter) {
    const auto drive = find_drive(letter);
    const std::string mount_point = drive ? mount_point_of(drive->folder + '/') : "";
    if (mount_point.empty()) return;
    SharedCounts::Home& home = shared_counts().homes[drive->letter - 'A'];
    home.folder = mark_of(drive->folder);
    home.mount_point = mark_of_disk(mount_point);
}

bool is_home(char16_t letter) {
    const auto drive = find_drive(letter);
    const std::string mount_point = drive ? mount_point_of(drive->folder + '/') : "";
    if (mount_point.empty()) return false;
    if (is_mount_point(drive->folder + '/')) return true;
    const SharedCounts::Home& home = shared_counts().homes[drive->letter - 'A'];
    if (home.folder == mark_of(drive->folder)) return home.mount_point == mark_of_disk(mount_point);
    // If a folder is remembered, the owner has since given the drive a new one. The new folder has
    // to exist: while it is missing, its disk is perhaps not mounted yet.
    return home.folder != 0 && entry_info(drive->folder + '/').has_value();
}

char16_t letter_now(char16_t letter) {
    if (has_drive_line(letter)) return letter;
    const uint64_t folder = shared_counts().homes[letter - 'A'].folder;
    for (const Drive& drive : parse_drives(read_owner_file(kDriveFile).value_or(""))) {
        if (mark_of(drive.folder) == folder) return is_for_recordings(drive) ? drive.letter : 0;
    }
    return letter;
}

}  // namespace platform
