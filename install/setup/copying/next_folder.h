// Prepares the new target folder inside the work folder, from the new files and links to all that
// stays. Then the new folder and the old one change places. Most file systems do that in a single
// step, so that an installer that is killed leaves the one version or the other.
#pragma once

#include <filesystem>
#include <set>
#include <string>

namespace zn {

class NextFolder {
 public:
    // `target` has a drive letter, and `work_folder` is a native path. Two folders can change
    // places only on one disk, and what stays can be linked only where the file system has hard
    // links. Otherwise the files have to be put into the target itself, and TakePlace has nothing
    // to do.
    NextFolder(const std::string& target, const std::string& work_folder);

    // The path in this folder that stands for `path` in the target. Paths outside the target are
    // returned unchanged.
    std::string PlaceOf(const std::string& path);
    std::string TargetOf(const std::string& place) const;
    const std::string& root() const { return root_; }  // what stands for the target itself

    bool TakePlace();

 private:
    bool link_all();
    void take_late_changes();

    const std::string target_;
    const std::filesystem::path next_, old_;  // native
    std::string root_;
    std::set<std::filesystem::path> new_files_;
};

}  // namespace zn
