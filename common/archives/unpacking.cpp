#include "common/archives/unpacking.h"

#include <sys/stat.h>

#include <algorithm>

#include "common/files/fs.h"
#include "platform/files/entries.h"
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
    if (path.empty() || path[0] == '\\' || path.find(u':') != path.npos) return {};
    const std::u16string inner = u'\\' + path + u'\\';
    if (inner.find(u"\\..\\") != inner.npos) return {};
    return folder_ + inner.substr(0, inner.size() - 1);
}

bool UnpackFolder::is_own(const std::u16string& place) const {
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

UnpackedFile::UnpackedFile(const std::u16string& place)
    : place_(place), part_(place + u".zn-part") {
    fs_mak_dir(place.substr(0, place.rfind(u'\\')).c_str());
    fs_del_file(part_.c_str());  // of an unpacking that was killed
    file_.Open(part_.c_str(), kFileWrite | kFileCreateNew);
}

UnpackedFile::~UnpackedFile() {
    if (!file_.IsOpen()) return;
    file_.Close();
    fs_del_file(part_.c_str());
}

bool UnpackedFile::finish(unsigned permissions) {
    const bool written = file_.Flush();
    file_.Close();
    const std::string part = platform::find_path(part_);
    if (written && chmod(part.c_str(), (permissions & 0700) | 0400) == 0 &&
        platform::move_file_over(part, platform::find_path(place_))) {
        return true;
    }
    fs_del_file(part_.c_str());
    return false;
}

}  // namespace zn
