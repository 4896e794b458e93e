#include "platform/disks/room/space.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

#include "platform/disks/drives.h"
#include "platform/disks/room/shared_counts.h"
#include "platform/files/path_parts.h"
#include "platform/kernel/make_thread.h"

namespace platform {
namespace {

using Clock = std::chrono::steady_clock;  // the same one for all programs

// The bytes that were counted on a drive. The folder whose length is known from tell_length() is
// left out.
struct Sum {
    int64_t bytes = 0;
    bool has_known = false;  // whether that folder exists

    int64_t with(int64_t known_bytes) const { return bytes + (has_known ? known_bytes : 0); }
};

// The repeated count of a drive's files. It begins anew when the disk, the limit or the told folder
// changes.
struct Look {
    std::string folder, known;
    uint64_t disk;   // a mark of the disk on which the folder lies
    uint64_t limit;  // the drive's; an owner who changes it may have deleted files, too
    Sum sum;         // the result of the last count
    bool is_open = false;
    Clock::time_point began = {}, ended = {};
};

// What this program knows of one drive: the count, and the folder whose length it was told.
struct Count {
    std::shared_ptr<Look> look;
    std::string known;
    int64_t known_bytes = 0;
    Clock::time_point told = {};
};

struct Counts {
    std::mutex lock;  // guards the rest; nobody who has it waits for a disk
    std::condition_variable looked;
    Count on[26];
};

Counts& counts() {
    static Counts& all = *new Counts;
    return all;
}

bool is_believed(Clock::time_point told) {
    constexpr std::chrono::minutes kSoLong(10);
    const auto age = Clock::now() - told;  // below 0 if told before the PC's last start
    return told != Clock::time_point() && age >= age.zero() && age < kSoLong;
}

// Adds up the lengths of the files below a folder, until nobody wants to know any more. Leaves out
// the folder whose length was told (`known`), folders that are drives of their own, and what links
// lead to.
void add_up(int folder, const std::string& path, const std::shared_ptr<Look>& look, Sum& sum) {
    DIR* names = fdopendir(folder);
    if (!names) return void(close(folder));
    while (const dirent* entry = look.use_count() > 1 ? readdir(names) : nullptr) {
        const std::string_view name = entry->d_name;
        struct stat info;
        if (name == "." || name == "..") continue;
        if (fstatat(folder, entry->d_name, &info, AT_SYMLINK_NOFOLLOW) != 0) continue;
        if (S_ISREG(info.st_mode)) sum.bytes += info.st_size;
        if (!S_ISDIR(info.st_mode)) continue;
        const std::string inner = path + '/' + entry->d_name;
        sum.has_known |= inner == look->known;
        if (inner == look->known || drive_of(inner) != drive_of(path)) continue;
        const int fd =
            openat(folder, entry->d_name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        if (fd >= 0) add_up(fd, inner, look, sum);
    }
    closedir(names);
}

void share(char16_t letter, uint64_t disk, int64_t bytes, Clock::time_point told) {
    SharedCounts::Length& shared = shared_counts().lengths[letter - 'A'];
    shared.disk = 0;  // so that nobody uses the figures before both are new
    shared.bytes = bytes;
    shared.told = told.time_since_epoch().count();
    shared.disk = disk;
}

// Counts on a thread of its own: on a cold disk a million files take minutes, and a call to a disk
// that hangs does not come back.
void look_again(char16_t letter, const std::shared_ptr<Look>& look) {
    const auto work = [=] {
        const int fd = open((look->folder + '/').c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        Sum sum;
        if (fd >= 0) add_up(fd, look->folder, look, sum);
        if (look.use_count() == 1) return;
        if (look->known.empty()) share(letter, look->disk, sum.bytes, {});
        const std::lock_guard guard(counts().lock);
        if (fd >= 0) look->sum = sum;
        look->is_open = false;
        look->ended = Clock::now();
        counts().looked.notify_all();
    };
    std::thread looking;
    look->began = Clock::now();
    look->is_open = make_thread(looking, work);
    if (look->is_open) looking.detach();
}

// Whether to count again: when the last count is more than a second old, or when the drive may have
// filled up since. We assume that at most 1 GB is written in a second, so `left` bytes last for at
// least `left` nanoseconds. A program that records there needs the disk for its recordings, so it
// counts for only a small part of the time.
bool is_due(const Look& look, int64_t left) {
    constexpr int kPart = 20;
    const Clock::duration age = Clock::now() - look.ended, took = look.ended - look.began;
    return !look.is_open && (age > std::chrono::seconds(1) || age.count() > left) &&
           (look.known.empty() || age > kPart * took);
}

int64_t used_on(const Drive& drive, uint64_t disk, std::chrono::milliseconds patience) {
    const SharedCounts::Length& shared = shared_counts().lengths[drive.letter - 'A'];
    const bool is_shared = shared.disk == disk;
    std::unique_lock guard(counts().lock);
    Count& count = counts().on[drive.letter - 'A'];
    const std::string known = is_believed(count.told) ? count.known : "";
    if (known.empty() && is_shared && is_believed(Clock::time_point(Clock::duration(shared.told))))
        return shared.bytes;
    if (!count.look || count.look->disk != disk || count.look->limit != drive.limit ||
        count.look->known != known) {
        // This figure is used until the first count has ended. For the recorder, it is the length
        // of its own recordings alone. The other files that were counted last may be gone by now,
        // and the recorder must not delete recordings to make room for them. For all other
        // programs, it is what was shared last, so that copies do not fill the drive.
        const Sum first{known.empty() && is_shared ? shared.bytes.load() : 0, !known.empty()};
        count.look = std::make_shared<Look>(Look{drive.folder, known, disk, drive.limit, first});
    }
    const std::shared_ptr<Look> look = count.look;
    if (is_due(*look, drive.limit - look->sum.with(count.known_bytes)))
        look_again(drive.letter, look);
    counts().looked.wait_until(guard, look->began + patience, [&] { return !look->is_open; });
    return look->sum.with(count.known_bytes);
}

}  // namespace

bool has_room(char16_t letter, int64_t bytes) {
    if (bytes <= 0 || !is_limited(letter)) return true;
    const auto space = drive_space(letter);
    return space && std::cmp_less_equal(bytes, space->free);
}

void tell_length(const std::string& folder, int64_t bytes) {
    const auto drive = find_drive(drive_of(folder));
    if (!drive || !drive->limit || folder_above(folder) != drive->folder) return;
    const std::lock_guard guard(counts().lock);
    Count& count = counts().on[drive->letter - 'A'];
    count.known = folder;
    count.known_bytes = bytes;
    count.told = Clock::now();
}

void share_lengths() {
    const auto table = drives();
    for (const Drive& drive : *table) {
        std::unique_lock guard(counts().lock);
        const Count& count = counts().on[drive.letter - 'A'];
        if (!count.look || count.look->known.empty() || !is_believed(count.told)) continue;
        // Until the files beside the known folder are counted, the figure that was shared before is
        // nearer to the truth.
        if (count.look->ended == Clock::time_point()) continue;
        const int64_t used = count.look->sum.with(count.known_bytes);
        const uint64_t disk = count.look->disk;
        const Clock::time_point told = count.told;
        guard.unlock();
        share(drive.letter, disk, used, told);
    }
}

std::optional<DriveSpace> drive_space(char16_t letter, std::chrono::milliseconds patience) {
    const auto drive = find_drive(letter);
    struct statvfs disk;
    if (!drive || statvfs((drive->place + '/').c_str(), &disk) != 0) {
        // The drive may come back with other files.
        const std::lock_guard guard(counts().lock);
        if (drive_letter(letter)) counts().on[drive_letter(letter) - 'A'].look.reset();
        return {};
    }
    DriveSpace space{disk.f_blocks * disk.f_frsize, disk.f_bavail * disk.f_frsize};
    if (drive->limit) {
        const uint64_t mark = (disk.f_fsid ^ std::hash<std::string>()(drive->folder)) | 1;
        const int64_t left = drive->limit - used_on(*drive, mark, patience);
        space.total = std::min(space.total, drive->limit);
        space.free = std::min<uint64_t>(space.free, std::max<int64_t>(left, 0));
    }
    return space;
}

}  // namespace platform
