// Puts the unpacked files into their places, all or none: a recorder whose files are of two
// versions may not start.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace zn {

class Placement {
 public:
    // Old files are kept in this native folder.
    explicit Placement(const std::string& kept) : kept_(kept) {}
    // Puts everything back as it was, unless Keep() was called.
    ~Placement();
    Placement(const Placement&) = delete;
    Placement& operator=(const Placement&) = delete;

    // Makes a folder and all above it. Replaces a link below `root` (see platform::link_programs)
    // by a folder, so that nothing is installed into the folder to which the link leads.
    bool MakeFolders(const std::string& folder, const std::string& root);
    // Moves a file from a native path to one with a drive letter. Running programs go on with the
    // old file.
    bool Put(const std::string& from, const std::string& to);
    void Keep() { way_back_.clear(); }

    const std::vector<std::string>& made_folders() const { return made_; }

 private:
    bool set_aside(const std::string& native);

    const std::string kept_;
    std::vector<std::function<void()>> way_back_;
    std::vector<std::string> made_;
};

}  // namespace zn
