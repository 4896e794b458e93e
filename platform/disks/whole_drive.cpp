#include "platform/disks/whole_drive.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <set>
#include <vector>

#include "platform/disks/drive_lines.h"
#include "platform/disks/drives.h"
#include "platform/disks/mounts.h"
#include "platform/disks/room/shared_counts.h"
#include "platform/files/entries.h"
#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/starting/tool.h"
#include "platform/shell/user_folders.h"

namespace platform {
namespace {

struct Content {
    std::vector<std::string> files;    // and links
    std::vector<std::string> folders;  // each after what lies in it
    bool whole = true;                 // every folder could be read
};

// False when something in the folder is spared, so that the folder must stay.
bool collect(const std::string& folder, const std::set<std::string>& spared, Content& content) {
    const auto names = read_folder(folder);
    if (!names) return content.whole = false;
    bool all = true;
    for (const std::string& name : *names) {
        const std::string path = folder + '/' + name;
        if (spared.contains(path)) {
            all = false;
        } else if (!is_real_folder(path)) {
            content.files.push_back(path);
        } else if (collect(path, spared, content)) {
            content.folders.push_back(path);
        } else {
            all = false;
        }
    }
    return all;
}

// The real path of the folder `inner` below `outer`, whatever links lead to the two: "." for the
// same folder, and nothing when `inner` lies elsewhere.
std::optional<std::string> path_inside(const std::string& inner, const std::string& outer) {
    std::error_code error;
    const auto in = std::filesystem::canonical(inner + '/', error);
    const auto out = std::filesystem::canonical(outer + '/', error);
    const auto path = in.lexically_relative(out);
    if (path.empty() || *path.begin() == "..") return {};
    return path.string();
}

// Whether formatting might delete the programs or another drive's files. collect() spares only the
// folder that the drive table names for another drive. That isn't enough if this folder is a link
// to one on this drive, or is this whole drive: a USB stick may have a letter of its own beside the
// one that all sticks share. When the suite was installed elsewhere, the usual program folder holds
// links to it.
bool holds_others(const Drive& drive) {
    const auto table = drives();
    return path_inside(native_path(kProgramFolder), drive.place) ||
           path_inside(built_folder(), drive.place) ||
           std::any_of(table->begin(), table->end(), [&](const Drive& other) {
               const auto path = path_inside(other.folder, drive.place);
               return other.letter != drive.letter && path &&
                      other.folder != drive.place + '/' + *path;
           });
}

Content content_of(const Drive& drive) {
    Content content;
    // Reads the table itself, because drives() leaves out drives that were ejected or that hang.
    // Their folders may lie on this drive, and are spared, too.
    const std::optional<std::string> table = read_owner_file(kDriveFile);
    content.whole = table.has_value();
    // In "lost+found", some file systems keep what a repair finds. Only the system can remove it.
    std::set<std::string> spared = {drive.place + "/lost+found"};
    // The drive's folder may be a link, while another drive's line names the real place.
    std::error_code error;
    const std::string place = std::filesystem::canonical(drive.place + '/', error).string() + '/';
    for (const Drive& other : parse_drives(table.value_or(""))) {
        spared.insert(other.folder);
        if (other.folder.starts_with(place))
            spared.insert(drive.place + '/' + other.folder.substr(place.size()));
    }
    collect(drive.place, spared, content);
    return content;
}

}  // namespace

bool format_drive(char16_t letter, const std::u16string& label,
                  const std::function<void(int percent)>& progress) {
    const auto drive = find_drive(letter);
    if (!drive || !drive->formattable || !drive_space(letter) || holds_others(*drive)) {
        return false;
    }

    const Content content = content_of(*drive);
    if (!content.whole) return false;
    bool all = true;
    for (size_t i = 0; i < content.files.size(); ++i) {
        all &= remove_open_file(content.files[i]);
        progress(i * 100 / content.files.size());
    }
    for (const std::string& folder : content.folders) all &= remove_folder(folder);
    const auto now = find_drive(letter);  // somebody may have changed it meanwhile
    if (!all || !now) return false;
    Drive labelled = *now;
    labelled.label = label;
    if (!set_drive(labelled)) return false;
    progress(100);
    return true;
}

bool eject_drive(char16_t letter) {
    const auto drive = find_drive(letter);
    const int folder =
        drive && drive->usb ? open((drive->place + '/').c_str(), O_RDONLY | O_CLOEXEC) : -1;
    if (folder < 0) return false;
    const Content content = content_of(*drive);
    // Folders that this user may not read don't matter: his programs have nothing open there.
    const bool idle = std::all_of(
        content.files.begin(), content.files.end(),
        [](const std::string& path) { return FileClaim(path, FileClaim::kRemoveDrive).granted(); });
    const bool written = idle && syncfs(folder) == 0;
    close(folder);
    // The drive may be a folder on a stick. Then the stick is unmounted.
    const std::string mount_point = mount_point_of(drive->place);
    const bool is_on_stick = mount_point.starts_with(sticks_folder() + '/');
    const std::string disk = is_on_stick ? mount_point : drive->place;
    // A logged-in user may unmount what his desktop has mounted for him.
    const bool is_mounted = written && is_mount_point(disk);
    if (is_mounted) run_tool({"umount", disk}, false);
    // The letter that all sticks share is not detached, because the other sticks need it. Nor is a
    // folder on a stick, because it would not come back with its stick.
    const bool has_own_disk = disk == drive->folder;
    if (!is_mounted || is_mount_point(disk)) return written && has_own_disk && detach_drive(letter);
    // The stick is unmounted now, and the letter may stand for another stick. This makes all
    // programs look at the drives at once.
    ++shared_counts().table_edits;
    return true;
}

}  // namespace platform
