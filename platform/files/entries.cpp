#include "platform/files/entries.h"

#include <dirent.h>
#include <errno.h>
#include <fcntl.h>
#include <stdio.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <tuple>

#include "platform/disks/drives.h"
#include "platform/disks/room/space.h"
#include "platform/files/file.h"
#include "platform/files/path_parts.h"
#include "platform/files/replace.h"

namespace platform {
namespace {

// A read-only file says so in its mode. The other attributes, and read-only for a folder (which can
// be written all the same), are letters in an extended attribute.
constexpr char kAttributeName[] = "user.zorvane.attributes";
struct {
    char letter;
    uint32_t bit;
} constexpr kKept[] = {{'r', kAttrReadOnly}, {'h', kAttrHidden}, {'s', kAttrSystem}};

uint32_t kept_attributes(const std::string& path) {
    char text[16];
    const ssize_t length = getxattr(path.c_str(), kAttributeName, text, sizeof text);
    uint32_t bits = 0;
    for (ssize_t i = 0; i < length; ++i) {
        for (const auto& kept : kKept) bits |= text[i] == kept.letter ? kept.bit : 0;
    }
    return bits;
}

void keep_attributes(const std::string& path, uint32_t bits) {
    std::string text;
    for (const auto& kept : kKept) {
        if (bits & kept.bit) text += kept.letter;
    }
    if (text.empty()) {
        removexattr(path.c_str(), kAttributeName);
    } else {
        setxattr(path.c_str(), kAttributeName, text.data(), text.size(), 0);
    }
}

struct stat named(const std::string& path) {
    struct stat info{};
    if (lstat(path.c_str(), &info) != 0) info = {};
    return info;
}

int64_t length_of(const struct stat& info) { return S_ISREG(info.st_mode) ? info.st_size : 0; }

bool fail(int error) {
    errno = error;
    return false;
}

bool may_replace(const std::string& path) {
    const auto old = entry_info(path);
    return !old || !(old->attributes & (kAttrReadOnly | kAttrFolder)) || fail(EACCES);
}

}  // namespace

std::optional<EntryInfo> entry_info(const std::string& path) {
    struct stat info;
    if (path.empty() || stat(path.c_str(), &info) != 0) return {};
    uint32_t bits = kept_attributes(path);
    if (S_ISDIR(info.st_mode)) return EntryInfo{bits | kAttrFolder, 0};
    bits &= ~kAttrReadOnly;
    if (!(info.st_mode & S_IWUSR)) bits |= kAttrReadOnly;
    return EntryInfo{bits, static_cast<uint64_t>(info.st_size)};
}

bool is_real_folder(const std::string& path) { return S_ISDIR(named(path).st_mode); }

bool set_attributes(const std::string& path, uint32_t attributes) {
    struct stat info;
    if (stat(path.c_str(), &info) != 0) return false;
    if (S_ISDIR(info.st_mode)) {
        keep_attributes(path, attributes);
        return true;
    }
    // Attributes can only be changed while the file may be written.
    const mode_t mode = info.st_mode & 07777;
    if (!(mode & S_IWUSR) && chmod(path.c_str(), mode | S_IWUSR) != 0) return false;
    keep_attributes(path, attributes & ~kAttrReadOnly);
    if (!(attributes & kAttrReadOnly)) return true;
    return chmod(path.c_str(), mode & ~(S_IWUSR | S_IWGRP | S_IWOTH)) == 0;
}

std::optional<std::vector<std::string>> read_folder(const std::string& folder) {
    DIR* names = folder.empty() ? nullptr : opendir((folder + '/').c_str());
    if (!names) return {};
    std::vector<std::string> all;
    const int error_before = errno;  // kept for callers who come here after an open has failed
    while (const dirent* entry = (errno = 0, readdir(names))) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..") all.emplace_back(name);
    }
    const bool whole = errno == 0;
    closedir(names);
    if (!whole) return {};
    errno = error_before;
    return all;
}

std::vector<std::string> names_in(const std::string& folder) {
    return read_folder(folder).value_or(std::vector<std::string>());
}

bool make_folder(const std::string& path) {
    if (mkdir(path.c_str(), 0700) != 0) return false;
    give_to_owner(path);
    return true;
}

// Changes nothing when the owner is right already, because programs that watch the folder would
// notice a change.
void give_to_owner(const std::string& path) {
    const int error = errno;
    struct stat folder;
    if (geteuid() == 0 && stat(folder_of(path).c_str(), &folder) == 0 && folder.st_uid != 0 &&
        named(path).st_uid != folder.st_uid) {
        std::ignore = lchown(path.c_str(), folder.st_uid, folder.st_gid);
    }
    errno = error;
}

bool remove_file(const std::string& path) {
    const FileClaim claim(path, FileClaim::kDelete);
    return claim.granted() && unlink(path.c_str()) == 0;
}

bool remove_open_file(const std::string& path) {
    const int fd = open(path.c_str(), O_WRONLY | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK);
    // The name goes first, so that a crash leaves no empty file that counts as a whole recording.
    const bool removed = unlink(path.c_str()) == 0;
    struct stat info;
    if (removed && fd >= 0 && fstat(fd, &info) == 0 && S_ISREG(info.st_mode) && !info.st_nlink) {
        std::ignore = ftruncate(fd, 0);
    }
    if (fd >= 0) close(fd);
    return removed;
}

bool remove_folder(const std::string& path) {
    return (S_ISLNK(named(path).st_mode) ? unlink(path.c_str()) : rmdir(path.c_str())) == 0;
}

static bool copy_content(File& source, int64_t size, int target) {
    std::string block(std::min<int64_t>(size, 1 << 20), 0);
    for (int64_t done = 0; done < size; done += block.size()) {
        block.resize(std::min<int64_t>(block.size(), size - done));
        if (source.read_at(done, block.data(), block.size()) != block.size()) return fail(EIO);
        if (!write_all(target, block)) return false;
    }
    return true;
}

static bool copy(const std::string& from, const std::string& to, bool replace) {
    const auto source =
        File::open_native(from, kFileRead | kFileShareRead | kFileShareWrite | kFileShareDelete);
    const auto info = entry_info(from);
    if (!source || !info || !may_replace(to)) return false;
    const int64_t length = source->size();
    if (!has_room(drive_of(to), length - length_of(named(to)))) return fail(ENOSPC);

    FileBeside target(to);
    if (target.fd() < 0 || !copy_content(*source, length, target.fd())) return false;
    struct stat old{};  // of the file itself, also when `from` is a link to it
    if (stat(from.c_str(), &old) != 0) return false;
    const timespec times[] = {old.st_atim, old.st_mtim};
    futimens(target.fd(), times);
    // The new file stays writable until it is in its place, so that after a crash the next copy can
    // overwrite what is left of it.
    fchmod(target.fd(), 0600 | (old.st_mode & 0100));
    return target.put(replace) && (!info->attributes || set_attributes(to, info->attributes));
}

bool copy_file(const std::string& from, const std::string& to) { return copy(from, to, true); }

bool move_file(const std::string& from, const std::string& to) {
    if (from == to) return true;
    const FileClaim claim(from, FileClaim::kDelete);
    const struct stat info = named(from);
    if (S_ISDIR(info.st_mode)) return fail(EISDIR);
    if (!claim.granted()) return false;
    const char16_t source = drive_of(from), target = drive_of(to);
    if (source != target && !has_room(target, length_of(info))) return fail(ENOSPC);
    if (!rename_to_new(from, to)) {
        const bool other_disk = errno == EXDEV;
        return other_disk && copy(from, to, false) && unlink(from.c_str()) == 0;
    }
    return true;
}

static bool may_move_tree(const std::string& folder) {
    const auto names = read_folder(folder);
    if (!names) return false;
    for (const std::string& name : *names) {
        const std::string path = folder + '/' + name;
        const bool may = is_real_folder(path) ? may_move_tree(path)
                                              : FileClaim(path, FileClaim::kDelete).granted();
        if (!may) return false;
    }
    return true;
}

bool move_folder(const std::string& from, const std::string& to) {
    if (from == to) return true;
    if (drive_of(from) != drive_of(to)) return fail(EXDEV);
    return may_move_tree(from) && rename_to_new(from, to);
}

static bool put_content(const std::string& path, std::string_view content, bool replace,
                        const std::function<bool()>& is_right) {
    const int64_t length = content.size();
    if (!has_room(drive_of(path), length - length_of(named(path)))) return fail(ENOSPC);
    FileBeside file(path);
    return file.fd() >= 0 && write_all(file.fd(), content) && is_right() && file.put(replace);
}

bool replace_content(const std::string& path, std::string_view content,
                     const std::function<bool()>& is_right) {
    const auto old = entry_info(path);
    return may_replace(path) && put_content(path, content, true, is_right) &&
           (!old || !old->attributes || set_attributes(path, old->attributes));
}

bool create_content(const std::string& path, std::string_view content) {
    return put_content(path, content, false, [] { return true; });
}

}  // namespace platform
