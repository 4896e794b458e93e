#include "platform/files/file.h"

#include <errno.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>

#include "platform/disks/drives.h"
#include "platform/disks/room/space.h"
#include "platform/files/entries.h"
#include "platform/files/paths.h"

namespace platform {
namespace {

// What somebody who has a file open does, and what he denies to others. Each mark is a shared lock
// on a byte far beyond the end of the file. The locks belong to the open file, so the system drops
// them when a program dies.
enum ShareMark : unsigned {
    kDeniesDelete = 1,
    kReads = 2,
    kWrites = 4,
    kDeniesWrite = 8,
    kDeniesRead = 16,
    kDeletes = 32,
};
constexpr int kMarks = 6;
constexpr off_t kMarkPlace = off_t{1} << 62;

// A program that opens a file with `flag` (or without it, where `set` is false) leaves `mark` on
// the file. It is refused while another one has left `against` there.
constexpr struct {
    FileFlags flag;
    bool set;
    unsigned mark, against;
} kShareRules[] = {{kFileRead, true, kReads, kDeniesRead},
                   {kFileWrite, true, kWrites, kDeniesWrite},
                   {kFileShareRead, false, kDeniesRead, kReads},
                   {kFileShareWrite, false, kDeniesWrite, kWrites},
                   {kFileShareDelete, false, kDeniesDelete, kDeletes}};

// Calls `run(lock)` for each group of neighbouring marks, until a call returns true.
template <class Run>
bool any_run(unsigned marks, short type, Run run) {
    for (int first = 0; first < kMarks; ++first) {
        if (!(marks >> first & 1)) continue;
        int end = first;
        while (marks >> end & 1) ++end;
        struct flock lock{};
        lock.l_type = type;
        lock.l_whence = SEEK_SET;
        lock.l_start = kMarkPlace + first;
        lock.l_len = end - first;
        if (run(lock)) return true;
        first = end;
    }
    return false;
}

void set_marks(int fd, unsigned marks, short type) {
    // Failures are ignored: on a file system without locks, everybody shares everything.
    any_run(marks, type, [fd](struct flock& lock) {
        fcntl(fd, F_OFD_SETLK, &lock);
        return false;
    });
}

bool has_marks(int fd, unsigned marks) {
    return any_run(marks, F_WRLCK, [fd](struct flock& lock) {
        return fcntl(fd, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
    });
}

// Leaves our marks first, and then looks for the marks of others, so that two who exclude each
// other never both get the file. Both may see each other and step back. Then each waits for a short
// time, mostly not the same, and tries again.
bool claim(int fd, unsigned marks, unsigned against) {
    for (int round = 0;; ++round) {
        set_marks(fd, marks, F_RDLCK);
        if (!has_marks(fd, against)) return true;
        set_marks(fd, marks, F_UNLCK);
        if (round == 4) return false;
        timespec now;
        clock_gettime(CLOCK_MONOTONIC, &now);
        usleep(now.tv_nsec % 200);
    }
}

bool claim_for(int fd, uint32_t flags) {
    unsigned marks = 0, against = 0;
    for (const auto& rule : kShareRules) {
        if (!(flags & rule.flag) == rule.set) continue;
        marks |= rule.mark;
        against |= rule.against;
    }
    return claim(fd, marks, against);
}

// Opens what is there, or makes it when the flags say so. The content is not touched yet.
int open_or_make(std::string& path, uint32_t flags) {
    const bool creates = flags & (kFileCreateNew | kFileCreateAlways);
    const bool must_be_new = creates && !(flags & kFileCreateAlways);
    // Marks are read locks, so the file is always opened for reading, too.
    const int mode = (flags & kFileWrite ? O_RDWR : O_RDONLY) |
                     (flags & kFileAppend ? O_APPEND : 0) | O_CLOEXEC | O_NONBLOCK | O_NOCTTY;
    int fd = open(path.c_str(), mode);
    const bool any_case = !(flags & kFileExactName);
    // Looks up to three times, because somebody may change the case of the name between the look
    // and the open.
    for (int looks = 0; looks < 3 && fd < 0 && errno == ENOENT && any_case; ++looks) {
        if (!find_names(path)) break;
        fd = open(path.c_str(), mode);
    }
    if (fd >= 0 && must_be_new) {
        close(fd);
        errno = EEXIST;
        return -1;
    }
    if (fd >= 0 || errno != ENOENT || !creates) return fd;
    fd = open(path.c_str(), mode | O_CREAT | (must_be_new ? O_EXCL : 0), 0600);
    if (fd >= 0) give_to_owner(path);
    return fd;
}

int refused(int fd, int error) {
    close(fd);
    errno = error;
    return -1;
}

int open_claimed(std::string& path, uint32_t flags) {
    for (int round = 0;; ++round) {
        const int fd = open_or_make(path, flags);
        if (fd < 0) return -1;
        const bool claimed = claim_for(fd, flags);
        struct stat info;
        if (fstat(fd, &info) != 0 || !S_ISREG(info.st_mode)) return refused(fd, EACCES);
        // The file was deleted or replaced since we opened it, so we open again. Not for ever,
        // because some file systems say this of every file.
        if (info.st_nlink == 0 && round < 100) {
            close(fd);
            continue;
        }
        // Checked here, because the system lets root write any file.
        if (flags & kFileWrite && !(info.st_mode & S_IWUSR)) return refused(fd, EACCES);
        return claimed ? fd : refused(fd, EBUSY);
    }
}

}  // namespace

std::unique_ptr<File> File::open(std::u16string_view path, uint32_t flags) {
    return open_native(flags & kFileExactName ? exact_path(path) : native_path(path), flags);
}

std::unique_ptr<File> File::open_native(std::string path, uint32_t flags) {
    if (path.empty()) return nullptr;
    if (flags & kFileCreateAlways) flags |= kFileWrite;
    const int fd = open_claimed(path, flags);
    if (fd < 0) return nullptr;
    std::unique_ptr<File> file(new File(fd, flags, drive_of(path)));
    const bool empties = flags & kFileCreateAlways && file->size() > 0;
    return empties && !file->resize(0) ? nullptr : std::move(file);
}

File::~File() { close(fd_); }

bool File::is_usable(uint32_t access) const { return flags_ & access && is_attached(drive_); }

size_t File::read_at(int64_t position, void* buffer, size_t size) {
    if (!is_usable(kFileRead)) return 0;
    size_t done = 0;
    while (done < size) {
        const ssize_t n =
            pread(fd_, static_cast<char*>(buffer) + done, size - done, position + done);
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) break;
        done += n;
    }
    return done;
}

static size_t write_span(int fd, int64_t position, const void* data, size_t size) {
    size_t done = 0;
    while (done < size) {
        const ssize_t n =
            pwrite(fd, static_cast<const char*>(data) + done, size - done, position + done);
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) break;
        done += n;
    }
    return done;
}

size_t File::write_at(int64_t position, const void* data, size_t size) {
    int64_t end;
    if (!is_usable(kFileWrite) || position < 0) return 0;
    if (__builtin_add_overflow(position, size, &end)) return 0;
    const bool appends = flags_ & kFileAppend;
    if (end <= seen_length_ && !appends) return write_span(fd_, position, data, size);

    const std::lock_guard guard(growth_);
    const int64_t length = this->size();
    if (!has_room(drive_, appends ? size : end - length)) return errno = ENOSPC, 0;
    const size_t written = write_span(fd_, position, data, size);
    if (written) seen_length_ = std::max<int64_t>(length, position + written);
    return written;
}

int64_t File::size() const {
    struct stat info;
    return fstat(fd_, &info) == 0 ? info.st_size : -1;
}

static bool reserve(int fd, int64_t from, int64_t to) {
    while (fallocate(fd, 0, from, to - from) != 0) {
        if (errno == EINTR) continue;
        if (errno == EOPNOTSUPP) return ftruncate(fd, to) == 0;
        // On a full disk, some file systems leave the file with all the space that they still
        // found.
        const int error = errno;
        if (ftruncate(fd, from) == 0) errno = error;
        return false;
    }
    return true;
}

bool File::resize(int64_t size) {
    if (!is_usable(kFileWrite) || size < 0) return false;
    const std::lock_guard guard(growth_);
    const int64_t length = this->size();
    if (length < 0 || !has_room(drive_, size - length)) return false;
    const bool done = size > length ? reserve(fd_, length, size) : ftruncate(fd_, size) == 0;
    if (done) seen_length_ = size;
    return done;
}

bool File::flush() { return fdatasync(fd_) == 0; }
void File::begin_flush() { sync_file_range(fd_, 0, 0, SYNC_FILE_RANGE_WRITE); }

// Puts something dead in the place of the open file, whose number stays taken: threads that still
// use it must not write into a file that is opened next.
void File::abandon() {
    const int nothing = ::open("/", O_PATH | O_CLOEXEC);
    if (nothing < 0) return;
    dup3(nothing, fd_, O_CLOEXEC);
    close(nothing);
}

FileClaim::FileClaim(const std::string& path, Purpose purpose) {
    static constexpr struct {
        unsigned mark, against;
    } kMarksOf[] = {
        {kDeletes | kDeniesDelete, kDeniesDelete}, {kDeniesWrite, kWrites}, {0, kReads | kWrites}};
    for (int round = 0; round < 100; ++round) {
        fd_ = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK | O_NOFOLLOW);
        // Refuses a claim to delete a file that doesn't exist. Otherwise another program might make
        // the file before the caller deletes it, and lose what it writes.
        granted_ = fd_ < 0 ? purpose != kDelete || errno != ENOENT
                           : claim(fd_, kMarksOf[purpose].mark, kMarksOf[purpose].against);
        struct stat info;
        if (fd_ < 0 || fstat(fd_, &info) != 0 || info.st_nlink > 0) break;
        close(fd_);  // deleted or replaced since then: see open_claimed()
        fd_ = -1;
    }
    if (!granted_ && fd_ >= 0) errno = EBUSY;
}

FileClaim::~FileClaim() {
    if (fd_ >= 0) close(fd_);
}

}  // namespace platform
