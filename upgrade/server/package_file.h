// A package on its way from a client into the folder of an agent. It stands there under its name
// when it is whole, and not before.
#pragma once

#include <span>
#include <string>

#include "platform/files/replace.h"

namespace zn {

class PackageFile {
 public:
    // Refuses what the drive has no room for.
    PackageFile(const std::u16string& path, uint32_t size);

    bool is_open() const { return file_.fd() >= 0 && has_room_; }
    bool write(std::span<const uint8_t> bytes);
    bool finish() { return file_.put(true); }

 private:
    const bool has_room_;
    platform::FileBeside file_;
};

}  // namespace zn
