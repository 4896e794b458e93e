// Writes a package that an agent receives. The file appears under its name only when it is whole.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "platform/files/replace.h"

namespace zn {

// Five times the size of our packages. This is also how much of its oldest recordings a full drive
// can lose to somebody who sends packages without having the signer's key.
constexpr uint32_t kLargestPackage = 128 << 20;

// Keeps the disk space of a deleted package reserved for the next package. On a full drive the
// oldest recordings are deleted to make room for a package, and whether it is good shows only at
// its end. So somebody who sends bad packages without end costs no more recordings than the first
// one did. The room is a file without a name, which disappears with its program.
class PackageRoom {
 public:
    PackageRoom() = default;
    ~PackageRoom();
    PackageRoom(const PackageRoom&) = delete;
    PackageRoom& operator=(const PackageRoom&) = delete;

    void GiveTo(const std::string& package, uint32_t size);
    void TakeBack();  // once the package is deleted

 private:
    int file_ = -1;
};

class PackageFile {
 public:
    // Opens no file when the drive has no room for it.
    PackageFile(const std::u16string& path, uint32_t size, PackageRoom& room);
    ~PackageFile();

    bool is_open() const { return file_ && file_->fd() >= 0; }
    bool write(std::span<const uint8_t> bytes);
    bool finish() { return finished_ = file_->put(true); }

 private:
    PackageRoom& room_;
    std::optional<platform::FileBeside> file_;
    bool finished_ = false;
};

}  // namespace zn
