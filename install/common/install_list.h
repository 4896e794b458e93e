// What an installation has made, for the uninstaller: "flist.lst" in the target folder.
#pragma once

#include <string>
#include <string_view>

namespace zn {

class InstallList {
 public:
    // Begins an empty list, which Save() writes into this folder.
    void SetFolder(const std::string& folder);

    // `path` may also be a folder, with a backslash at its end. The uninstaller removes such a
    // folder like one from AddFolder.
    void AddFile(std::string_view path);
    void AddFolder(std::string_view path);
    // Adds the key itself when `value` is empty.
    void AddRegistry(std::string_view key, std::string_view value);

    // Writes the list, together with the lines of the old one, because the uninstaller must also
    // find an old version's files. Lines of files that are gone are left out. False when the list
    // could not be written; then the old one stays.
    bool Save() const;

 private:
    void add(const char* keyword, const std::string& what);

    std::string folder_, body_;
};

}  // namespace zn
