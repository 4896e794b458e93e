#include "platform/disks/space.h"

#include <dirent.h>
#include <fcntl.h>
#include <string.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <mutex>

#include "platform/disks/drives.h"
#include "platform/disks/shared_counts.h"

namespace platform {
namespace {

// The length of all files below a folder. Links are not followed, and folders that are drives of
// their own are not counted.
int64_t sum_below(int folder, const std::string& path) {
    DIR* names = fdopendir(folder);
    if (!names) return close(folder), 0;
    int64_t sum = 0;
    while (const dirent* entry = readdir(names)) {
        const std::string_view name = entry->d_name;
        if (name == "." || name == "..") continue;
        struct stat info;
        if (fstatat(folder, entry->d_name, &info, AT_SYMLINK_NOFOLLOW) != 0) continue;
        if (S_ISREG(info.st_mode)) sum += info.st_size;
        if (!S_ISDIR(info.st_mode)) continue;
        const std::string inner = path + '/' + entry->d_name;
        if (drive_of(inner) != drive_of(path)) continue;
        const int fd =
            openat(folder, entry->d_name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        if (fd >= 0) sum += sum_below(fd, inner);
    }
    closedir(names);
    return sum;
}

struct Count {
    std::mutex lock;  // guards the two below
    std::string folder;
    int64_t base = 0;  // what lay in the folder when nothing had changed yet
};

Count& count_of(char16_t letter) {
    static Count* counts = new Count[26];
    return counts[letter - 'A'];
}

// What lies on the drive now. A program that is killed between a change and its report leaves the
// figures of the running ones off by that change, until they start again; so do two that replace
// the same file at the same moment.
int64_t used_on(const Drive& drive) {
    const std::atomic<int64_t>& changed = shared_counts().changed_bytes[drive.letter - 'A'];
    Count& count = count_of(drive.letter);
    const std::lock_guard guard(count.lock);
    if (count.folder != drive.folder) {
        // Changes during the walk may be counted twice, never left out: rather too little room.
        const int64_t before = changed;
        const int fd = open((drive.folder + '/').c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        if (fd < 0) return 0;
        count.base = sum_below(fd, drive.folder) - before;
        count.folder = drive.folder;
    }
    return count.base + changed;
}

// A drive that was gone may come back with other files.
void forget_count(char16_t letter) {
    if (!letter) return;
    Count& count = count_of(letter);
    const std::lock_guard guard(count.lock);
    count.folder.clear();
}

}  // namespace

void count_change(char16_t drive, int64_t bytes) {
    shared_counts().changed_bytes[drive - 'A'].fetch_add(bytes, std::memory_order_relaxed);
}

bool has_room(char16_t letter, int64_t bytes) {
    if (bytes <= 0 || !is_limited(letter)) return true;
    const auto drive = find_drive(letter);
    return drive && used_on(*drive) + bytes <= static_cast<int64_t>(drive->limit);
}

std::optional<DriveSpace> drive_space(char16_t letter) {
    const auto drive = find_drive(letter);
    struct statvfs disk;
    if (!drive || statvfs((drive->folder + '/').c_str(), &disk) != 0) {
        forget_count(drive_letter(letter));
        return {};
    }
    DriveSpace space{disk.f_blocks * disk.f_frsize, disk.f_bavail * disk.f_frsize};
    if (drive->limit) {
        const int64_t left = static_cast<int64_t>(drive->limit) - used_on(*drive);
        space.total = std::min(space.total, drive->limit);
        space.free = std::min<uint64_t>(space.free, std::max<int64_t>(left, 0));
    }
    return space;
}

}  // namespace platform
