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

    // The path for a member; none when its name is empty, absolute or has a folder "..".
    std::optional<std::u16string> place_of(const std::string& name) const;
    // Whether a member may be unpacked to `place`. It may not when a name in it has a ":", which
    // the suite's paths can't express, or when a folder between this one and `place` is a link.
    bool is_usable(const std::u16string& place) const;

 private:
    std::u16string folder_;
};

// A file that gets its name only when it is complete. A damaged member, or a program that is
// killed, leaves the old file as it was.
class UnpackedFile {
 public:
    explicit UnpackedFile(const std::u16string& place);

    bool is_open() const { return file_.fd() >= 0; }
    bool write(const char* data, uint32_t size);
    // Puts the file in its place. Of `permissions` only the owner's count: nobody else gets any.
    bool finish(unsigned permissions);

 private:
    const std::string path_;  // native
    platform::FileBeside file_;
};

// Whether the path itself is a link.
bool is_link(const std::u16string& path);

}  // namespace zn
