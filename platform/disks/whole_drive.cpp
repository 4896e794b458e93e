#include "platform/disks/whole_drive.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <vector>

#include "platform/disks/drives.h"
#include "platform/files/entries.h"
#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"

namespace platform {
namespace {

struct Content {
    std::vector<std::string> files;    // and links
    std::vector<std::string> folders;  // each behind what lies in it
};

void collect(const std::string& folder, char16_t letter, Content& content) {
    for (const std::string& name : names_in(folder)) {
        const std::string path = folder + '/' + name;
        if (drive_of(path) != letter) continue;
        if (!is_real_folder(path)) {
            content.files.push_back(path);
            continue;
        }
        collect(path, letter, content);
        content.folders.push_back(path);
    }
}

Content content_of(const Drive& drive) {
    Content content;
    collect(drive.folder, drive.letter, content);
    return content;
}

}  // namespace

bool format_drive(char16_t letter, const std::u16string& label,
                  const std::function<void(int percent)>& progress) {
    const auto drive = find_drive(letter);
    if (!drive || !drive->formattable || !drive_space(letter)) return false;
    if (native_path(kProgramFolder).starts_with(drive->folder + '/')) return false;

    const Content content = content_of(*drive);
    bool all = true;
    for (size_t i = 0; i < content.files.size(); ++i) {
        all &= remove_open_file(content.files[i]);
        progress(i * 100 / content.files.size());
    }
    for (const std::string& folder : content.folders) all &= remove_folder(folder);
    Drive labelled = *drive;
    labelled.label = label;
    if (!all || !set_drive(labelled)) return false;
    progress(100);
    return true;
}

bool eject_drive(char16_t letter) {
    const auto drive = find_drive(letter);
    const int folder =
        drive && drive->usb ? open((drive->folder + '/').c_str(), O_RDONLY | O_CLOEXEC) : -1;
    if (folder < 0) return false;
    const Content content = content_of(*drive);
    const bool idle = std::all_of(
        content.files.begin(), content.files.end(),
        [](const std::string& path) { return FileClaim(path, FileClaim::kRemoveDrive).granted(); });
    const bool written = idle && syncfs(folder) == 0;
    close(folder);
    return written && detach_drive(letter);
}

}  // namespace platform
