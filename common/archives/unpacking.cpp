#include "common/archives/unpacking.h"

#include <sys/stat.h>

#include <algorithm>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/disks/room/space.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"

namespace zn {

UnpackFolder::UnpackFolder(std::u16string folder) : folder_(std::move(folder)) {
    if (folder_.ends_with(u'\\')) folder_.pop_back();
}

std::optional<std::u16string> UnpackFolder::place_of(const std::string& name) const {
    std::u16string path = platform::to_utf16(name);
    std::replace(path.begin(), path.end(), u'/', u'\\');
    while (path.ends_with(u'\\')) path.pop_back();
    if (path.empty() || path[0] == '\\' || path.compare(1, 2, u":\\") == 0) return {};
    const std::u16string inner = u'\\' + path + u'\\';
    if (inner.find(u"\\..\\") != inner.npos) return {};
    return folder_ + inner.substr(0, inner.size() - 1);
}

bool UnpackFolder::is_usable(const std::u16string& place) const {
    if (place.find(u':', folder_.size()) != place.npos) return false;
    for (size_t end = place.find(u'\\', folder_.size() + 1); end != place.npos;
         end = place.find(u'\\', end + 1)) {
        if (is_link(place.substr(0, end))) return false;
    }
    return true;
}

bool is_link(const std::u16string& path) {
    struct stat info;
    return lstat(platform::find_path(path).c_str(), &info) == 0 && S_ISLNK(info.st_mode);
}

static std::string make_way_to(const std::u16string& place) {
    fs_mak_dir(platform::folder_of(place).c_str());
    return platform::find_path(place);
}

UnpackedFile::UnpackedFile(const std::u16string& place) : path_(make_way_to(place)), file_(path_) {}

bool UnpackedFile::write(const char* data, uint32_t size) {
    return platform::has_room(platform::drive_of(path_), size) &&
           platform::write_all(file_.fd(), {data, size});
}

bool UnpackedFile::finish(unsigned permissions) {
    // Even a read-only file stays writable until it has its name. If the program is killed before
    // that, the file is left under its temporary name, and the next unpacking writes into it.
    const mode_t mode = (permissions & 0700) | 0400;
    if (fchmod(file_.fd(), mode | 0600) != 0 || !file_.put(true)) return false;
    return fchmod(file_.fd(), mode) == 0;
}

}  // namespace zn
