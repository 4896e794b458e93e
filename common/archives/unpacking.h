// The folder into which an archive is unpacked, and a file on its way there.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/files/replace.h"

namespace zn {

class UnpackFolder {
 public:
    explicit UnpackFolder(std::u16string folder);

    // Where a member belongs; none for a name that is empty, absolute or leads out of the folder.
    std::optional<std::u16string> place_of(const std::string& name) const;
    // Whether a path of the suite can name the place, and no folder on the way, below this one, is
    // a link.
    bool is_usable(const std::u16string& place) const;

 private:
    std::u16string folder_;
};

// Written under another name: a damaged member, or a program that is killed, leaves the old file.
class UnpackedFile {
 public:
    explicit UnpackedFile(const std::u16string& place);

    bool is_open() const { return file_.fd() >= 0; }
    bool write(const char* data, uint32_t size);
    // Puts it in its place, for its owner alone, with those of the permissions that an owner has.
    bool finish(unsigned permissions);

 private:
    const std::string path_;  // native
    platform::FileBeside file_;
};

// Whether the path itself is a link.
bool is_link(const std::u16string& path);

}  // namespace zn
