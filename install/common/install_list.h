// What an installation has made, for the uninstaller: "flist.lst" in the target folder.
#pragma once

#include <string>
#include <string_view>

namespace zn {

class InstallList {
 public:
    // Empties the list; it will lie in this folder.
    void SetFolder(const std::string& folder);

    void AddFile(std::string_view path);  // a folder when it ends with a backslash
    void AddFolder(std::string_view path);
    // The key itself when the value has no name.
    void AddRegistry(std::string_view key, std::string_view value);

    // With the lines of the list that is there, but those of files that are gone: an old version's
    // files must not stay for ever. False when it could not be written; then the old one stays.
    bool Save() const;

 private:
    void add(const char* keyword, const std::string& what);

    std::string folder_, body_;
};

}  // namespace zn
