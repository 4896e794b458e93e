#include "platform/files/replace.h"

#include <errno.h>
#include <fcntl.h>
#include <stdio.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/files/entries.h"
#include "platform/files/file.h"
#include "platform/files/path_parts.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

constexpr std::string_view kBeside = ".zn-new-";

// False when, before we had the file's lock, another program removed the file or gave it its final
// name.
bool is_still(int fd, const std::string& path) {
    struct stat held, named;
    return fstat(fd, &held) == 0 && lstat(path.c_str(), &named) == 0 &&
           held.st_ino == named.st_ino && held.st_dev == named.st_dev;
}

}  // namespace

// The new file's temporary name is always the same, so that a file that a killed program left is
// used again. The file's lock tells whether somebody is writing it right now; then the next name is
// taken, and nobody ever waits.
FileBeside::FileBeside(const std::string& path) : path_(path) {
    if (path.empty()) return;
    constexpr size_t kRoom = 200;  // of the 255 bytes that a name may have
    const std::string_view known_by = cut_utf8(name_of(std::string_view(path)), kRoom);
    const std::string first = folder_of(path) + std::string(kBeside) + std::string(known_by);
    for (int number = 0, tries = 0; tries < 1000; ++tries) {
        beside_ = number ? first + '.' + std::to_string(number) : first;
        fd_ = open(beside_.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
        if (fd_ < 0) return;
        const bool busy = flock(fd_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
        if (!busy && is_still(fd_, beside_) && ftruncate(fd_, 0) == 0) {
            give_to_owner(beside_);
            return;
        }
        close(fd_);
        fd_ = -1;
        if (busy) ++number;
    }
}

FileBeside::~FileBeside() {
    if (fd_ < 0) return;
    if (!beside_.empty()) unlink(beside_.c_str());
    close(fd_);
}

bool FileBeside::put(bool replace) {
    return fsync(fd_) == 0 && put_unflushed(replace) && flush_folder_of(path_);
}

bool FileBeside::put_unflushed(bool replace) {
    const FileClaim claim(path_, FileClaim::kReplace);
    const bool done = replace ? claim.granted() && rename(beside_.c_str(), path_.c_str()) == 0
                              : rename_to_new(beside_, path_);
    if (done) beside_.clear();
    return done;
}

bool is_beside(std::string_view name) { return name.starts_with(kBeside); }

bool rename_to_new(const std::string& from, const std::string& to) {
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;
    // This file system cannot check and rename in one step.
    if (faccessat(AT_FDCWD, to.c_str(), F_OK, AT_SYMLINK_NOFOLLOW) == 0) {
        errno = EEXIST;
        return false;
    }
    return rename(from.c_str(), to.c_str()) == 0;
}

bool flush_folder_of(const std::string& path) {
    const int fd = open(folder_of(path).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (fd < 0) return false;
    // A file system that cannot flush a folder has nothing to flush.
    const bool flushed = fsync(fd) == 0 || errno == EINVAL;
    close(fd);
    return flushed;
}

bool flush_disk_of(const std::string& path) {
    const int fd = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    const bool flushed = fd >= 0 && syncfs(fd) == 0;
    close(fd);
    return flushed;
}

bool write_all(int fd, std::string_view content) {
    while (!content.empty()) {
        const ssize_t written = write(fd, content.data(), content.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        content.remove_prefix(written);
    }
    return true;
}

static bool put_content(const std::string& path, std::string_view content, bool replace) {
    FileBeside file(path);
    return file.fd() >= 0 && write_all(file.fd(), content) && file.put(replace);
}

bool replace_file(const std::string& path, std::string_view content) {
    return put_content(path, content, true);
}

bool replace_unflushed(const std::string& path, std::string_view content) {
    FileBeside file(path);
    return file.fd() >= 0 && write_all(file.fd(), content) && file.put_unflushed(true);
}

bool create_file(const std::string& path, std::string_view content) {
    // Mostly the file exists. To write a new one just to find that out may take a busy disk many
    // seconds.
    if (faccessat(AT_FDCWD, path.c_str(), F_OK, AT_SYMLINK_NOFOLLOW) == 0) {
        errno = EEXIST;
        return false;
    }
    return put_content(path, content, false);
}

}  // namespace platform
