#include "install/setup/copying/placement.h"

#include <errno.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "install/common/paths.h"
#include "platform/files/file.h"

namespace zn {
namespace {

namespace fs = std::filesystem;

// Renames a file, or copies it when `to` is on another disk. The copy gets its name only when it is
// whole.
bool move_over(const std::string& from, const std::string& to) {
    if (rename(from.c_str(), to.c_str()) == 0) return true;
    if (errno != EXDEV) return false;
    const std::string beside = to + ".new";
    std::error_code error;
    fs::copy(from, beside, fs::copy_options::copy_symlinks, error);
    if (!error) fs::rename(beside, to, error);
    if (error) unlink(beside.c_str());
    return !error;
}

}  // namespace

Placement::~Placement() {
    for (auto step = way_back_.rbegin(); step != way_back_.rend(); ++step) (*step)();
}

// Keeps the file of this name, so that it can be put back. It stays in its place until it is
// replaced.
bool Placement::set_aside(const std::string& native) {
    struct stat old;
    if (lstat(native.c_str(), &old) != 0) {
        if (errno != ENOENT) return false;
        way_back_.push_back([=] { unlink(native.c_str()); });
        return true;
    }
    const std::string kept = kept_ + "/old" + std::to_string(way_back_.size());
    std::error_code error;
    if (S_ISLNK(old.st_mode)) {
        fs::copy_symlink(native, kept, error);
    } else if (!S_ISREG(old.st_mode)) {
        return false;
    } else if (link(native.c_str(), kept.c_str()) != 0) {  // another disk, or one without links
        fs::copy(native, kept, error);
    }
    if (error) return false;
    way_back_.push_back([=] { move_over(kept, native); });
    return true;
}

bool Placement::MakeFolders(const std::string& folder, const std::string& root) {
    for (size_t end = root.size(); folder.starts_with(root + '\\') && end < folder.size();) {
        end = std::min(folder.find('\\', end + 1), folder.size());
        const std::string native = NativePath(folder.substr(0, end));
        if (!fs::is_symlink(fs::symlink_status(native))) continue;
        if (!set_aside(native) || unlink(native.c_str()) != 0) return false;
    }
    const size_t before = made_.size();
    const bool done = MakeFolderTree(folder, &made_);
    for (size_t i = before; i < made_.size(); ++i) {
        way_back_.push_back([native = NativePath(made_[i])] { rmdir(native.c_str()); });
    }
    return done;
}

bool Placement::Put(const std::string& from, const std::string& to) {
    const std::string native = NativePath(to);
    const platform::FileClaim claim(native, platform::FileClaim::kReplace);
    return claim.granted() && set_aside(native) && move_over(from, native);
}

}  // namespace zn
