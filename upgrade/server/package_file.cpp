#include "upgrade/server/package_file.h"

#include <fcntl.h>
#include <stdio.h>
#include <unistd.h>

#include "common/log/event_log.h"
#include "platform/disks/drives.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

// A package leaves the room that the log needs.
bool has_room(const std::string& path, uint32_t size) {
    const char16_t letter = platform::drive_of(path);
    const auto space = letter ? platform::drive_space(letter) : std::nullopt;
    return space && space->free > size + ZnLog::kLastRoom;
}

void set_length(int file, off_t length) {
    const bool done =
        ftruncate(file, length) == 0 && (length == 0 || posix_fallocate(file, 0, length) == 0);
    if (!done && ftruncate(file, 0) != 0) perror("The room for packages");
}

}  // namespace

PackageRoom::~PackageRoom() {
    if (file_ >= 0) close(file_);
}

// Reserves the room if it isn't reserved yet, and leaves `size` bytes of it to the package.
// Reserves nothing on a drive that is too full for it. Drives with recordings are not that full,
// because the recorder keeps more space free there.
void PackageRoom::GiveTo(const std::string& package, uint32_t size) {
    if (file_ < 0 && has_room(package, kLargestPackage))
        file_ = open(platform::folder_of(package).c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0600);
    if (file_ >= 0) set_length(file_, kLargestPackage - size);
}

void PackageRoom::TakeBack() {
    if (file_ >= 0) set_length(file_, kLargestPackage);
}

PackageFile::PackageFile(const std::u16string& path, uint32_t size, PackageRoom& room)
    : room_(room) {
    const std::string native = platform::find_path(path);
    room_.GiveTo(native, size);
    if (has_room(native, size)) file_.emplace(native);
}

PackageFile::~PackageFile() {
    file_.reset();
    if (!finished_) room_.TakeBack();
}

bool PackageFile::write(std::span<const uint8_t> bytes) {
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return platform::write_all(file_->fd(), text);
}

}  // namespace zn
