#include "platform/disks/room/space.h"

#include <dirent.h>
#include <fcntl.h>
#include <signal.h>
#include <string.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <utility>

#include "platform/disks/drives.h"
#include "platform/disks/room/shared_counts.h"
#include "platform/kernel/make_thread.h"

namespace platform {
namespace {

// Adds up the lengths of all files below a folder, but for one whose length is known. Links are not
// followed, and folders that are drives of their own are not counted.
struct Sum {
    std::string known;
    std::function<bool()> goes_on;  // asked at each file
    int64_t bytes = 0;

    // False when it was not to go on.
    bool add(int folder, const std::string& path) {
        DIR* names = fdopendir(folder);
        if (!names) return close(folder), true;
        bool going = true;
        while (const dirent* entry = going ? readdir(names) : nullptr) {
            const std::string_view name = entry->d_name;
            if (name == "." || name == "..") continue;
            going = goes_on();
            struct stat info;
            if (!going || fstatat(folder, entry->d_name, &info, AT_SYMLINK_NOFOLLOW) != 0) continue;
            if (S_ISREG(info.st_mode)) bytes += info.st_size;
            if (!S_ISDIR(info.st_mode)) continue;
            const std::string inner = path + '/' + entry->d_name;
            if (inner == known || drive_of(inner) != drive_of(path)) continue;
            const int fd =
                openat(folder, entry->d_name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
            if (fd >= 0) going = add(fd, inner);
        }
        closedir(names);
        return going;
    }
};

// What this program knows of a drive. What lies there is `base` and what has changed.
struct Count {
    std::mutex lock;     // guards the rest
    std::string folder;  // of which it holds; "" when nothing is known
    uint64_t disk = 0;
    int64_t base = 0;
    bool is_exact = false;           // else it is as good as can be had at once
    std::atomic<uint32_t> turn = 0;  // whoever counts for an earlier one gives up

    // What was told, and of which disk.
    std::string known;
    uint64_t known_disk = 0;
    int64_t known_base = 0;
    bool is_awaited = false;
    std::condition_variable changed;
};

Count& count_of(char16_t letter) {
    static Count* counts = new Count[26];
    return counts[letter - 'A'];
}

// Changes by this program that the shared counts do not have yet.
std::atomic<int64_t> unreported[26];
std::atomic<int> late_counts = 0;

int64_t changes_on(char16_t letter) {
    return shared_counts().changed_bytes[letter - 'A'] + unreported[letter - 'A'];
}

void report_changes() {
    static std::mutex reporting;
    const std::lock_guard guard(reporting);
    for (int drive = 0; drive < 26; drive++) {
        const int64_t bytes = unreported[drive];
        if (bytes == 0) continue;
        // This may take as long as the system's disk hangs. Until it is done, both stand.
        shared_counts().changed_bytes[drive] += bytes;
        unreported[drive] -= bytes;
    }
}

// Another one for another disk, or another folder of it.
uint64_t mark_of(const std::string& folder, const struct statvfs& disk) {
    return (disk.f_fsid ^ std::hash<std::string>()(folder)) | 1;
}

int open_folder(const std::string& folder) {
    return open((folder + '/').c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
}

// For the other programs, from the one that knows it best.
void share(char16_t letter, const Count& count) {
    SharedCounts::Length& shared = shared_counts().lengths[letter - 'A'];
    shared.disk = 0;  // nobody may take half of it
    shared.base = count.base;
    shared.keeper = getpid();
    shared.disk = count.disk;
}

// On a thread of its own, which nobody waits for: on a cold disk a million files take minutes, and
// one that hangs does not come back.
void count_in_peace(char16_t letter, Count& count, uint32_t turn, const std::string& folder) {
    Sum sum{.known = {}, .goes_on = [&] { return count.turn == turn; }};
    int64_t before;
    {
        std::unique_lock guard(count.lock);
        constexpr std::chrono::minutes kPatience(10);
        if (count.is_awaited)
            count.changed.wait_for(guard, kPatience, [&] { return count.turn != turn; });
        if (count.turn != turn) return;
        if (count.known_disk == count.disk) sum.known = count.known;
        // Changes during the walk may be counted twice: rather too little room.
        before = changes_on(letter);
    }
    const int fd = open_folder(folder);
    if (fd < 0 || !sum.add(fd, folder)) return;
    const std::lock_guard guard(count.lock);
    if (count.turn != turn) return;
    count.base = sum.bytes + (sum.known.empty() ? -before : count.known_base);
    count.is_exact = true;
    if (!sum.known.empty()) share(letter, count);
}

// The figure of the program that keeps it is believed. Else a few files are counted at once. For
// more, what was told holds, or the figure of the last run, until they are counted.
void begin_count(const Drive& drive, Count& count) {
    constexpr int kAtOnce = 1000;
    const SharedCounts::Length& shared = shared_counts().lengths[drive.letter - 'A'];
    const int fd = open_folder(drive.folder);
    struct statvfs disk;
    if (fd < 0 || fstatvfs(fd, &disk) != 0) return void(close(fd));
    count.folder = drive.folder;
    count.disk = mark_of(drive.folder, disk);
    const uint32_t turn = ++count.turn;
    count.changed.notify_all();
    // Since the PC has restarted, the keeper's number may be any program's. So whoever keeps it
    // himself always counts.
    const bool is_told = count.known_disk == count.disk, is_shared = shared.disk == count.disk;
    const pid_t keeper = shared.keeper;
    const bool is_kept = is_shared && keeper != getpid() && kill(keeper, 0) == 0;
    const int64_t before = changes_on(drive.letter);
    Sum sum{.known = {}, .goes_on = [left = kAtOnce]() mutable { return left-- > 0; }};
    if (is_kept || (is_shared && count.is_awaited)) {
        close(fd);
        count.is_exact = false;
    } else {
        count.is_exact = sum.add(fd, drive.folder);
    }
    count.base = sum.bytes - before;
    if (count.is_exact) {
        if (is_told) share(drive.letter, count);
        return;
    }
    // Without a keeper rather too little until it is counted: else recordings make room for files
    // that are gone.
    if (is_shared) count.base = shared.base;
    if (is_told && !is_kept) count.base = count.known_base;
    if (is_kept && !is_told && !count.is_awaited) return;
    std::thread counting;
    const auto work = [letter = drive.letter, &count, turn, folder = drive.folder] {
        count_in_peace(letter, count, turn, folder);
    };
    if (make_thread(counting, work)) {
        counting.detach();
    } else {
        count.folder.clear();  // the next question tries again
    }
}

// What lies on the drive now. A program that is killed between a change and its report leaves the
// figures of the running ones off by that change, until they start again; so do two that replace
// the same file at the same moment.
int64_t used_on(const Drive& drive) {
    Count& count = count_of(drive.letter);
    const std::lock_guard guard(count.lock);
    if (count.folder != drive.folder) begin_count(drive, count);
    return std::max<int64_t>(count.base + changes_on(drive.letter), 0);
}

// A drive that was gone, or has another disk, may come with other files.
void forget_count(char16_t letter, uint64_t unless_disk = 0) {
    if (!letter) return;
    Count& count = count_of(letter);
    const std::lock_guard guard(count.lock);
    if (count.disk == unless_disk) return;
    count.folder.clear();
    ++count.turn;
    count.changed.notify_all();
}

}  // namespace

void count_change(char16_t drive, int64_t bytes) {
    unreported[drive - 'A'] += bytes;
    if (late_counts == 0) report_changes();
}

LateCounts::LateCounts() { ++late_counts; }
LateCounts::~LateCounts() {
    --late_counts;
    report_changes();
}
void LateCounts::Report() { report_changes(); }

bool has_room(char16_t letter, int64_t bytes) {
    if (bytes <= 0 || !is_limited(letter)) return true;
    const auto drive = find_drive(letter);
    return drive && used_on(*drive) + bytes <= static_cast<int64_t>(drive->limit);
}

void await_length(char16_t letter) {
    Count& count = count_of(letter);
    const std::lock_guard guard(count.lock);
    count.is_awaited = true;
}

void tell_length(const std::string& folder, int64_t bytes) {
    const auto drive = find_drive(drive_of(folder));
    struct statvfs disk;
    if (!drive || !drive->limit || statvfs((drive->folder + '/').c_str(), &disk) != 0) return;
    const uint64_t mark = mark_of(drive->folder, disk);
    Count& count = count_of(drive->letter);
    const std::lock_guard guard(count.lock);
    count.is_awaited = false;
    const bool is_here = count.folder == drive->folder && count.disk == mark;
    const bool is_told = is_here && count.known == folder && count.known_disk == mark;
    const int64_t before = std::exchange(count.known_base, bytes - changes_on(drive->letter));
    count.known = folder;
    count.known_disk = mark;
    // What lies beside the folder stays in the sum: without it, a full drive would seem empty.
    if (is_told) count.base += count.known_base - before;
    if (is_here && count.is_exact) {
        // Since then somebody may have deleted files by hand, or brought them.
        const int64_t known = count.base;
        begin_count(*drive, count);
        if (!count.is_exact) count.base = known;  // until they are counted
    } else if (!is_told) {
        count.folder.clear();
    }
}

std::optional<DriveSpace> drive_space(char16_t letter) {
    const auto drive = find_drive(letter);
    struct statvfs disk;
    if (!drive || statvfs((drive->place + '/').c_str(), &disk) != 0) {
        forget_count(drive_letter(letter));
        return {};
    }
    DriveSpace space{disk.f_blocks * disk.f_frsize, disk.f_bavail * disk.f_frsize};
    if (drive->limit) {
        forget_count(drive->letter, mark_of(drive->folder, disk));
        const int64_t left = static_cast<int64_t>(drive->limit) - used_on(*drive);
        space.total = std::min(space.total, drive->limit);
        space.free = std::min<uint64_t>(space.free, std::max<int64_t>(left, 0));
    }
    return space;
}

}  // namespace platform
