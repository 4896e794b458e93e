#include "install/setup/copying/next_folder.h"

#include <fcntl.h>
#include <stdio.h>
#include <sys/stat.h>
#include <unistd.h>

#include "install/common/paths.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

namespace fs = std::filesystem;

fs::path real_place(const std::string& path) {
    std::error_code error;
    const fs::path native = NativePath(path), real = fs::canonical(native, error);
    return error ? native : real;
}

bool is_folder(const fs::path& path) {
    std::error_code error;
    return fs::is_directory(fs::symlink_status(path, error));
}

bool is_same_file(const fs::path& a, const fs::path& b) {
    struct stat one, other;
    return lstat(a.c_str(), &one) == 0 && lstat(b.c_str(), &other) == 0 &&
           one.st_ino == other.st_ino;
}

// Folders can change places only on one disk. The target need not be there yet.
bool is_on_disk_of(const std::string& folder, fs::path target) {
    struct stat one, other;
    while (stat(target.c_str(), &other) != 0) {
        if (!target.has_relative_path()) return false;
        target = target.parent_path();
    }
    return stat(folder.c_str(), &one) == 0 && one.st_dev == other.st_dev;
}

// Whether the work folder lies in the target, which would then be linked into itself.
bool holds(const fs::path& target, const std::string& work_folder) {
    std::error_code error;
    return fs::canonical(work_folder, error).string().starts_with(target.string() + '/');
}

std::string with_prefix(const std::string& path, const std::string& from, const std::string& to) {
    return path == from || path.starts_with(from + '\\') ? to + path.substr(from.size()) : path;
}

}  // namespace

NextFolder::NextFolder(const std::string& target, const std::string& work_folder)
    : target_(target),
      next_(work_folder + "/next"),
      old_(real_place(target)),
      root_(platform::to_utf8(platform::suite_path(next_.string()))) {
    if (is_on_disk_of(work_folder, old_) && !holds(old_, work_folder) && link_all()) return;
    std::error_code ignored;
    fs::remove_all(next_, ignored);
    root_ = target_;
}

bool NextFolder::link_all() {
    std::error_code error;
    if (!is_folder(old_)) return fs::create_directory(next_, error);
    fs::create_directory(next_, old_, error);
    for (fs::recursive_directory_iterator entry(old_, error), end; !error && entry != end;
         entry.increment(error)) {
        const fs::path place = next_ / entry->path().lexically_relative(old_);
        if (is_folder(*entry)) {
            fs::create_directory(place, *entry, error);
        } else if (link(entry->path().c_str(), place.c_str()) != 0 && errno != ENOENT) {
            return false;
        }
    }
    return !error;
}

std::string NextFolder::PlaceOf(const std::string& path) {
    const std::string place = with_prefix(path, target_, root_);
    new_files_.insert(NativePath(place));
    return place;
}

std::string NextFolder::TargetOf(const std::string& place) const {
    return with_prefix(place, root_, target_);
}

bool NextFolder::TakePlace() {
    if (root_ == target_) return true;
    if (!is_folder(old_)) return rename(next_.c_str(), old_.c_str()) == 0;
    if (renameat2(AT_FDCWD, next_.c_str(), AT_FDCWD, old_.c_str(), RENAME_EXCHANGE) != 0) {
        // Not every file system can exchange two folders. The old folder, which holds the settings,
        // is moved beside its place and not into the work folder: if the installer is killed now,
        // the next installer deletes the work folder.
        const fs::path aside = fs::path(old_) += next_.parent_path().filename();
        if (rename(old_.c_str(), aside.c_str()) != 0) return false;
        if (rename(next_.c_str(), old_.c_str()) != 0)
            return rename(aside.c_str(), old_.c_str()), false;
        rename(aside.c_str(), next_.c_str());
    }
    take_late_changes();
    return true;
}

// Moves the files that programs have saved in the old folder since link_all() into the new folder.
// The two have just changed places: the old folder is now at next_, and the new one at old_.
//
// Programs save by putting a new file into the place of the old one, so the link in the new folder
// still leads to what was there before. A file that was saved again in the new folder is newer, and
// stays.
void NextFolder::take_late_changes() {
    std::error_code error, missing;
    for (fs::recursive_directory_iterator entry(next_, error), end; !error && entry != end;
         entry.increment(error)) {
        const fs::path now = old_ / entry->path().lexically_relative(next_);
        if (!is_folder(*entry) && !new_files_.contains(*entry) && !is_same_file(*entry, now) &&
            fs::last_write_time(now, missing) <= entry->last_write_time(missing)) {
            fs::create_directories(now.parent_path(), missing);
            rename(entry->path().c_str(), now.c_str());
        }
    }
}

}  // namespace zn
