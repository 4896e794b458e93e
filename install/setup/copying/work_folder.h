// The folder in which an installation unpacks, and keeps the old files until the new ones are in
// place.
#pragma once

#include <string>

namespace zn {

class WorkFolder {
 public:
    // Makes the folder, after removing the work folders of installers that were killed. path() is
    // "" when it cannot be made.
    explicit WorkFolder(const std::string& base);
    // Removes it with all that is in it.
    ~WorkFolder();
    WorkFolder(const WorkFolder&) = delete;
    WorkFolder& operator=(const WorkFolder&) = delete;

    const std::string& path() const { return path_; }  // native

 private:
    std::string path_;
    int lock_ = -1;  // held while its installer lives
};

}  // namespace zn
