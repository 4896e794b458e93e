// A package on its way from a client into the folder of an agent. It stands there under its name
// when it is whole, and not before.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "platform/files/replace.h"

namespace zn {

// Five times ours. Somebody without the key can cost a full drive so much of its oldest recordings.
constexpr uint32_t kLargestPackage = 128 << 20;

// On a full drive recordings make room for whatever comes, and whether a package is good shows at
// its end. So the room that one has taken is held for the next: who sends bad ones without end
// costs no more than the first. It is a file without a name, which goes with its program.
class PackageRoom {
 public:
    PackageRoom() = default;
    ~PackageRoom();
    PackageRoom(const PackageRoom&) = delete;
    PackageRoom& operator=(const PackageRoom&) = delete;

    void GiveTo(const std::string& package, uint32_t size);
    void TakeBack();  // once that is gone

 private:
    int file_ = -1;
};

class PackageFile {
 public:
    // Refuses what the drive has no room for.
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
