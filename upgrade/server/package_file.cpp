#include "upgrade/server/package_file.h"

#include "platform/disks/drives.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

bool has_room(const std::u16string& path, uint32_t size) {
    const std::u16string full = platform::full_path(path);
    const auto space = full.empty() ? std::nullopt : platform::drive_space(full[0]);
    return space && space->free > size;
}

}  // namespace

PackageFile::PackageFile(const std::u16string& path, uint32_t size)
    : has_room_(has_room(path, size)), file_(platform::find_path(path)) {}

bool PackageFile::write(std::span<const uint8_t> bytes) {
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return platform::write_all(file_.fd(), text);
}

}  // namespace zn
